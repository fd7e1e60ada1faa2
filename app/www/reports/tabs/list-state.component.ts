import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';

/** Stands in a table that has no rows: they are on their way, did not come, or there are none. */
@Component({
  selector: 'app-list-state',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [EmptyStateComponent, TranslatePipe],
  template: `
    @if (failure()) {
      <app-empty-state kind="cloud" [title]="failure() | translate">
        <button type="button" class="btn btn-primary" (click)="again.emit()">
          {{ 'REPORTS.PAGE.RETRY' | translate }}
        </button>
      </app-empty-state>
    } @else if (loading()) {
      <p class="sr-only" role="status">{{ loading() | translate }}</p>
      @for (line of lines; track line) {
        <div class="line"><span class="skeleton"></span><span class="skeleton"></span></div>
      }
    } @else {
      <app-empty-state kind="receipt" [title]="empty() | translate"><ng-content /></app-empty-state>
    }
  `,
  styles: `
    :host {
      display: block;
    }

    .line {
      display: flex;
      justify-content: space-between;
      align-items: center;
      height: 3.25rem;
      padding-inline: 1.25rem;

      &:not(:first-of-type) {
        border-top: var(--border) solid var(--color-line);
      }
    }

    .skeleton {
      width: 35%;
      height: 1rem;

      &:last-child {
        width: 15%;
      }
    }
  `,
})
export class ListStateComponent {
  /** The key of what went wrong; '' when nothing did. */
  readonly failure = input('');
  /** The key of what is awaited; '' when nothing is. */
  readonly loading = input('');
  /** The key of the sentence for no rows. */
  readonly empty = input('');
  readonly again = output<void>();

  protected readonly lines = [1, 2, 3, 4, 5, 6];
}
