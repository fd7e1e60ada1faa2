import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { PagedList } from '../../shell/lists/paged-list';

/** Below the rows of a list: more are on their way, or did not come. */
@Component({
  selector: 'app-list-end',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    @if (list().failure()) {
      <p role="alert">{{ failure() | translate }}</p>
      <button type="button" class="btn" (click)="list().more()">
        {{ 'REPORTS.PAGE.RETRY' | translate }}
      </button>
    } @else if (list().isLoading()) {
      <span class="spinner"></span>
    }
  `,
  host: { class: 'flex flex-wrap items-center justify-center gap-3 p-3 empty:hidden' },
})
export class ListEndComponent<Q, T> {
  readonly list = input.required<PagedList<Q, T>>();
  /** The key of what to say when a page did not come. */
  readonly failure = input.required<string>();
}
