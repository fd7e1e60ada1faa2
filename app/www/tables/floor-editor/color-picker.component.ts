/*
 * Offers the colours as radio buttons and reports a choice, but keeps no state of its own. What is
 * checked follows from value, so whoever listens to chosen has to hand the new colour back in.
 */
import { ChangeDetectionStrategy, Component, booleanAttribute, computed, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { FLOOR_COLORS, FLOOR_THEME_COLORS, FloorColor, floorColorVar } from '../floor/floor-colors';

/** The key of a colour's name. */
export const colorLabelKey = (color: FloorColor | null): string =>
  `FLOOR_PLAN.COLORS.${color?.toUpperCase() ?? 'NONE'}`;

/** The colours that a thing on the plan can have. One of the theme, from an older plan, can be kept but not chosen. */
@Component({
  selector: 'app-color-picker',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    @for (color of colors(); track color) {
      @let name = labelOf(color) | translate;
      <input
        type="radio"
        name="floor-color"
        [class.none]="!color"
        [style.--swatch]="color && colorOf(color)"
        [attr.aria-label]="name"
        [title]="name"
        [checked]="color === value()"
        (change)="chosen.emit(color ?? '')"
      />
    }
  `,
  styleUrl: './color-picker.component.css',
  host: { role: 'radiogroup' },
})
export class ColorPickerComponent {
  readonly value = input.required<FloorColor | null>();
  readonly mayBeNone = input(false, { transform: booleanAttribute });
  /**
   * No colour goes out as an empty text, since the list holds null for it.
   */
  readonly chosen = output<string>();

  /**
   * Null comes first, then the usual colours, then at most the one theme colour that is the
   * present value. Without that last one, an element that still has a theme colour would show no
   * button as checked.
   */
  protected readonly colors = computed(() => {
    const ofTheme = FLOOR_THEME_COLORS.filter((color) => color === this.value());
    return [...(this.mayBeNone() ? [null] : []), ...FLOOR_COLORS, ...ofTheme];
  });
  protected readonly labelOf = colorLabelKey;
  protected readonly colorOf = floorColorVar;
}
