/*
 * Shows a button that asks the owner for another code and stays disabled while a request runs or
 * seconds remain. The owner counts down and passes the seconds in; nothing here keeps time.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { remainingTime } from './countdown';

/** Offers another code, once the server would send one. */
@Component({
  selector: 'app-resend-line',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    {{ 'ONBOARDING.VERIFY.NO_CODE' | translate }}
    <button type="button" class="link" [disabled]="busy() || seconds() > 0" (click)="resend.emit()">
      {{ 'ONBOARDING.VERIFY.RESEND' | translate }}
      @if (time(); as time) {
        <span class="figures">&nbsp;({{ time }})</span>
      }
    </button>
  `,
  styleUrl: '../frame/form.css',
  host: { class: 'text-muted block text-center' },
})
export class ResendLineComponent {
  readonly seconds = input.required<number>();
  readonly busy = input(false);
  readonly resend = output<void>();

  /**
   * 45 gives 0:45. At zero the text is empty, which the template's condition takes as false, so
   * the brackets disappear instead of showing 0:00.
   */
  protected readonly time = computed(() => (this.seconds() > 0 ? remainingTime(this.seconds()) : ''));
}
