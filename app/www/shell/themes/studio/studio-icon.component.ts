/*
 * Draws the icons of the theme studio from a table of SVG path data. The name picks an entry, and
 * the template puts its lines and its dots into two paths.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { box, circle, dot } from '../../drawings/outlines';

const cells = [6, 12, 18].flatMap((x) => [6, 12, 18].map((y) => dot(x, y)));
/**
 * Two relative arcs that close an oval 14 wide and end where they began. It needs a move before
 * it, and "hsl" goes on from the same point to draw the sides and the bottom.
 */
const drum = 'a7 3 0 0 1 14 0a7 3 0 0 1-14 0';

/** What only the theme studio needs, drawn like the line icons. */
const icons: Record<string, { lines: string; dots?: string }> = {
  dice: { lines: box(4, 4, 16, 16, 3), dots: [9, 15].flatMap((x) => [dot(x, 9), dot(x, 15)]).join('') },
  'to-left': { lines: 'M4 5v14M20 12H8M12.5 7.5L8 12l4.5 4.5' },
  'to-right': { lines: 'M20 5v14M4 12h12M11.5 7.5L16 12l-4.5 4.5' },
  paint: {
    lines:
      'M12 3a9 9 0 0 0 0 18c1.3 0 2-.9 2-1.9 0-1.2-1-1.6-1-2.8 0-1 .8-1.8 1.8-1.8H17a4 4 0 0 0 4-4C21 6.2 17 3 12 3z',
    dots: dot(7.5, 12) + dot(9.5, 7.8) + dot(14.5, 7.8),
  },
  shapes: { lines: 'M12 3l4.5 7h-9z' + circle(7.5, 17, 3.5) + box(14, 14, 6, 6) },
  palette: { lines: '', dots: cells.join('') },
  oklch: { lines: 'M3 19l6-11 4 7 2.5-4L21 19z' },
  hsl: { lines: `M5 6${drum}v12a7 3 0 0 0 14 0V6` },
  cube: { lines: 'M12 3l8 4.5v9L12 21l-8-4.5v-9zM4 7.5l8 4.5 8-4.5M12 12v9' },
  reached: { lines: circle(12, 12, 9) + 'M8 12.5l2.7 2.7L16 9.7' },
  missed: { lines: circle(12, 12, 9) + 'M9 9l6 6M15 9l-6 6' },
};

/**
 * Dots have a path of their own for the thicker stroke; without dots, Angular leaves out its `d`.
 * The icon is hidden from screen readers, so the button around it needs a label.
 */
@Component({
  selector: 'app-studio-icon',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg viewBox="0 0 24 24">
      <path [attr.d]="icon().lines" />
      <path [attr.d]="icon().dots" style="stroke-width: 2.4" />
    </svg>
  `,
  styleUrl: '../../drawings/line-icon.component.css',
  host: { 'aria-hidden': 'true' },
})
export class StudioIconComponent {
  /**
   * Must be a key of `icons`, as the template reads `lines` from the entry without a check.
   */
  readonly name = input.required<string>();
  protected readonly icon = computed(() => icons[this.name()]);
}
