import { ChangeDetectionStrategy, Component, booleanAttribute, input } from '@angular/core';

/**
 * The head of a window: a title between what is marked `start` and `end`, and what is marked `below` under
 * the bar:
 *
 *   <app-window-header [title]="…" [sheet]="layout.isSheet()" [centered]="layout.isSheet()">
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
    '[class.window-header--sheet]': 'sheet()',
    '[class.window-header--start]': '!centered()',
    '[class.window-header--divider]': 'divider()',
  },
})
export class WindowHeaderComponent {
  readonly title = input('');
  /** Leaves room for the grab handle of a sheet. */
  readonly sheet = input(false, { transform: booleanAttribute });
  readonly centered = input(true, { transform: booleanAttribute });
  readonly divider = input(true, { transform: booleanAttribute });
}
