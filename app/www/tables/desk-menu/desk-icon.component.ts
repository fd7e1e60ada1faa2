/*
 * Draws a desk's state or action as a small SVG in the current text colour. A table gives each
 * name two path strings, one filled at a quarter of the opacity and one stroked, and the component
 * looks its name up there and binds both.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { lineIcons } from '../../shell/drawings/line-icons';
import { box, circle } from '../../shell/drawings/outlines';

/**
 * Serves twice, as the tinted body and as the start of the outline. Strings of path data can be
 * joined like this because each part begins with an absolute move of its own.
 */
const dome = 'M4 17a8 8 0 0 1 16 0z';
const clipboard = box(5, 5, 14, 16, 2);
const lockBody = box(5, 11, 14, 10, 2);

/** What a desk is and what can be done with it, to be told apart from across the room: `body` is tinted. */
export const deskIcons = {
  held: { body: lockBody, lines: lineIcons.lock.lines },
  ordered: { body: dome, lines: dome + 'M2 20h20' + circle(12, 7, 2) },
  printed: { body: clipboard, lines: clipboard + 'M9 5V3h6v2M9 13l2.2 2.2L15.5 11' },
  unlock: { body: '', lines: lockBody + 'M8 11V7a4 4 0 0 1 7.7-1.5' },
  busy: { body: '', lines: 'M12 3a9 9 0 1 1-9 9' },
  done: { body: circle(12, 12, 9), lines: circle(12, 12, 9) + 'M8 12.5l2.7 2.7L16 9.5' },
};

export type DeskIconName = keyof typeof deskIcons;

@Component({
  selector: 'app-desk-icon',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg viewBox="0 0 24 24">
      <path fill="currentColor" fill-opacity="0.25" [attr.d]="icon().body" />
      <path
        fill="none"
        stroke="currentColor"
        stroke-width="1.8"
        stroke-linecap="round"
        stroke-linejoin="round"
        [attr.d]="icon().lines"
      />
    </svg>
  `,
  host: { class: 'block size-6 shrink-0', 'aria-hidden': 'true' },
})
export class DeskIconComponent {
  /**
   * The type is taken from the keys of the table, so the lookup cannot miss for a name that
   * compiles.
   */
  readonly name = input.required<DeskIconName>();

  protected readonly icon = computed(() => deskIcons[this.name()]);
}
