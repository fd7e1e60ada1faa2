/*
 * Edits the corners, sizes, border, effects and name of the theme in the studio. Sliders work with
 * positions in the step lists below: reading turns a stored value into a position, and writing
 * turns the position back into a value. No value is kept here; each is read from the studio's
 * current theme, so a change to a built-in theme shows up again from the copy that the studio
 * makes of it.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LineIconComponent } from '../../drawings/line-icon.component';
import { GroupHeadComponent } from './group-head.component';
import { ThemeStudioService } from './theme-studio.service';

/**
 * Values are matched as text, so a step must be spelled exactly as themes store it.
 */
const THEME_RADIUS_STEPS = ['0rem', '0.25rem', '0.5rem', '1rem', '2rem'];
/**
 * Half a pixel apart at 16 pixels to the rem: 3.0, 3.5, 4.0, 4.5 and 5.0. The order is that of the
 * slider, and position 2 is also the fallback in sizeIndex.
 */
const THEME_SIZE_STEPS = ['0.1875rem', '0.21875rem', '0.25rem', '0.28125rem', '0.3125rem'];
const THEME_BORDER_STEPS = ['0.5px', '1px', '1.5px', '2px'];

/** The name of the current theme, its corners, sizes and effects. */
@Component({
  selector: 'app-theme-shape',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [GroupHeadComponent, LineIconComponent, TranslatePipe],
  templateUrl: './theme-shape.component.html',
  styleUrl: './theme-shape.component.css',
})
export class ThemeShapeComponent {
  protected readonly studio = inject(ThemeStudioService);

  /**
   * Samples are paired with the steps by position, so "0.5rem" gets 8; a step added to the list
   * needs a sample at the same place.
   */
  protected readonly corners = THEME_RADIUS_STEPS.map((value, at) => ({
    value,
    sample: [0, 4, 8, 14, 22][at],
  }));
  protected readonly radiusRows = [
    { name: '--radius-box', title: 'THEME_EDITOR.RADIUS_BOX', about: 'THEME_EDITOR.RADIUS_BOX_DESC' },
    { name: '--radius-field', title: 'THEME_EDITOR.RADIUS_FIELD', about: 'THEME_EDITOR.RADIUS_FIELD_DESC' },
    {
      name: '--radius-selector',
      title: 'THEME_EDITOR.RADIUS_SELECTOR',
      about: 'THEME_EDITOR.RADIUS_SELECTOR_DESC',
    },
  ];
  protected readonly sizeRows = [
    { name: '--size-field', title: 'THEME_EDITOR.SIZE_FIELD', about: 'THEME_EDITOR.RADIUS_FIELD_DESC' },
    {
      name: '--size-selector',
      title: 'THEME_EDITOR.SIZE_SELECTOR',
      about: 'THEME_EDITOR.RADIUS_SELECTOR_DESC',
    },
  ];
  protected readonly effectRows = [
    { name: '--depth', title: 'THEME_EDITOR.DEPTH', about: 'THEME_EDITOR.DEPTH_DESC' },
    { name: '--noise', title: 'THEME_EDITOR.NOISE', about: 'THEME_EDITOR.NOISE_DESC' },
  ];
  /**
   * The last valid position, 4 for the five sizes; a position beyond it would have no step to
   * write.
   */
  protected readonly lastSize = THEME_SIZE_STEPS.length - 1;
  protected readonly lastBorder = THEME_BORDER_STEPS.length - 1;

  protected value(name: string): string {
    return this.studio.current().vars[name];
  }

  /**
   * "0.28125rem" stands at 3; a value outside the list, such as "0.26rem", stands at the middle
   * step, 2.
   */
  protected sizeIndex(name: string): number {
    return stepOf(THEME_SIZE_STEPS, this.value(name), 2);
  }

  /**
   * Tells the size of the step where the slider stands, not the stored value itself: "0.26rem"
   * reads as "4.0 px".
   */
  protected sizePx(name: string): string {
    return inPixels(THEME_SIZE_STEPS[this.sizeIndex(name)]);
  }

  /**
   * The slider has to deliver whole numbers from 0 to lastSize, since its number is used directly
   * as an index.
   */
  protected setSize(name: string, slider: HTMLInputElement): void {
    this.studio.setVar(name, THEME_SIZE_STEPS[slider.valueAsNumber]);
  }

  /**
   * A border outside the list stands at position 1, which is "1px".
   */
  protected borderIndex(): number {
    return stepOf(THEME_BORDER_STEPS, this.value('--border'), 1);
  }

  protected setBorder(slider: HTMLInputElement): void {
    this.studio.setVar('--border', THEME_BORDER_STEPS[slider.valueAsNumber]);
  }

  /**
   * Only the exact text "1" counts as on, so any other value, "0.5" for example, turns to "1"
   * first.
   */
  protected toggleVar(name: string): void {
    this.studio.setVar(name, this.value(name) === '1' ? '0' : '1');
  }

  /**
   * The studio cuts the text and ignores an empty or unchanged name, so the field can differ from
   * what was taken.
   */
  protected setName(field: HTMLInputElement): void {
    this.studio.setName(field.value);
    // A name that was not taken leaves the old one standing.
    field.value = this.studio.current().name;
  }
}

/** Where a slider stands; a value between the steps, from elsewhere, stands at `otherwise`. */
function stepOf(steps: readonly string[], value: string, otherwise: number): number {
  const at = steps.indexOf(value);
  return at < 0 ? otherwise : at;
}

/** "0.25rem" as "4.0 px". */
const inPixels = (size: string): string => `${(parseFloat(size) * 16).toFixed(1)} px`;
