/*
 * Fills the small empty state with the `plug` kind, the network error text and a button. It asks
 * for nothing itself: a click emits `again`, and the parent has to load the list and take this
 * component away.
 */
import { ChangeDetectionStrategy, Component, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { EmptyStateComponent } from './empty-state.component';

/** Stands where a list did not come, and offers to ask for it again. */
@Component({
  selector: 'app-no-answer',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [EmptyStateComponent, TranslatePipe],
  template: `
    <app-empty-state kind="plug" size="sm" [title]="'ERRORS.NETWORK' | translate">
      <button type="button" class="btn btn-primary" (click)="again.emit()">
        {{ 'COMMON.REFRESH' | translate }}
      </button>
    </app-empty-state>
  `,
  host: { class: 'block' },
})
export class NoAnswerComponent {
  readonly again = output<void>();
}
