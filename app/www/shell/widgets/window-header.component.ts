import { ChangeDetectionStrategy, Component, booleanAttribute, inject, input } from '@angular/core';
import { LayoutService } from '../layout/layout.service';

/**
 * The head of a window: a title between what is marked `start` and `end`, and what is marked `below` under
 * the bar:
 *
 *   <app-window-header [title]="…">
 *     <button start …>…</button>
 *     <button end …>…</button>
 *   </app-window-header>
 */
@Component({
  selector: 'app-window-header',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="bar">
      <div class="side"><ng-content select="[start]" /></div>
      <div class="centre">
        @if (title()) {
          <h2>{{ title() }}</h2>
        }
        <ng-content />
      </div>
      <div class="side end"><ng-content select="[end]" /></div>
    </div>
    <ng-content select="[below]" />
  `,
  styleUrl: './window-header.component.css',
  host: {
    class: 'window-header',
    '[class.window-header--sheet]': 'isSheet()',
    '[class.window-header--start]': '!(centered() ?? isSheet())',
    '[class.window-header--divider]': 'divider()',
  },
})
export class WindowHeaderComponent {
  /** A sheet has a grab handle above its header. */
  protected readonly isSheet = inject(LayoutService).isSheet;

  readonly title = input('');
  /** Unless it says so, a title is centred on a sheet only. */
  readonly centered = input<boolean | undefined, unknown>(undefined, { transform: booleanAttribute });
  readonly divider = input(true, { transform: booleanAttribute });
}
