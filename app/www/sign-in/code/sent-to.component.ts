/*
 * Puts the required address in bold between two translated halves of a sentence, so that each
 * language can place its words before or after it.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';

/** Says where the code went. */
@Component({
  selector: 'app-sent-to',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `{{ 'ONBOARDING.VERIFY.SENT_TO_BEFORE' | translate
    }}<b class="text-base-content font-semibold">{{ email() }}</b
    >{{ 'ONBOARDING.VERIFY.SENT_TO_AFTER' | translate }}`,
})
export class SentToComponent {
  readonly email = input.required<string>();
}
