import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** Settings that belong together, as rows of one card. */
@Component({
  selector: 'app-settings-group',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (title()) {
      <h2 class="flex items-baseline justify-between gap-4 px-1 text-xl leading-tight font-bold">
        {{ title() }}
        @if (count()) {
          <span class="text-muted figures text-base font-semibold">{{ count() }}</span>
        }
      </h2>
    }
    <div class="card divide-line divide-y overflow-hidden"><ng-content /></div>
    @if (note()) {
      <p class="text-muted px-1 text-sm">{{ note() }}</p>
    }
  `,
  host: { class: 'flex flex-col gap-3' },
})
export class SettingsGroupComponent {
  readonly title = input('');
  /** Stands at the end of the title, such as "2 / 5". */
  readonly count = input('');
  /** Below the card, for what concerns all of it. */
  readonly note = input('');
}
