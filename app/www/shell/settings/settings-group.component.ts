import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  inject,
  input,
} from '@angular/core';
import { SettingsSections } from './settings-sections';

/** Settings that belong together, as rows of one card. With a title it is a section of its page. */
@Component({
  selector: 'app-settings-group',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (title()) {
      <div>
        <h2 class="flex items-baseline justify-between gap-4 text-xl leading-tight font-bold">
          {{ title() }}
          @if (count()) {
            <span class="text-muted figures text-base font-semibold">{{ count() }}</span>
          }
        </h2>
        @if (text()) {
          <p class="text-muted mt-0.5">{{ text() }}</p>
        }
      </div>
    }
    <div class="card divide-line divide-y overflow-hidden"><ng-content /></div>
    @if (note()) {
      <p class="text-muted text-sm">{{ note() }}</p>
    }
  `,
  host: { class: 'flex scroll-mt-24 flex-col gap-3' },
})
export class SettingsGroupComponent {
  readonly title = input('');
  /** Stands at the end of the title, such as "2 / 5". */
  readonly count = input('');
  /** Below the title. */
  readonly text = input('');
  /** Below the card, for what concerns all of it. */
  readonly note = input('');

  constructor() {
    // A window of settings has groups too, but no list of them.
    const sections = inject(SettingsSections, { optional: true });
    const destroyed = inject(DestroyRef);
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Its place among the others shows once it stands in the page.
    afterNextRender(() => {
      if (sections) destroyed.onDestroy(sections.add({ title: this.title, element }));
    });
  }
}
