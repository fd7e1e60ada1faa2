/*
 * Offers the swatches of a style and a colour picker, and hands on what is chosen. The row keeps
 * no choice of its own: the check mark, the custom colour and the warning all follow from the two
 * inputs, so a choice becomes visible only when the parent passes it back as the value. Swatches
 * and picker go out through the same output.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import {
  CustomerDisplayStyle,
  displayAccentVars,
  displayStyleOf,
  isLowContrastAccent,
} from '../../core/settings/customer-display-style';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { SettingsRowComponent } from '../../shell/settings/settings-row.component';

/** The colour that stands out on the display: one of four that suit its style, or any other. */
@Component({
  selector: 'app-accent-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, SettingsRowComponent, TranslatePipe],
  template: `
    @let title = 'SETTINGS.CUSTOMER_DISPLAY.ACCENT_TITLE' | translate;
    @let custom = 'SETTINGS.CUSTOMER_DISPLAY.ACCENT_CUSTOM' | translate;
    <app-settings-row [title]="title" [text]="'SETTINGS.CUSTOMER_DISPLAY.ACCENT_DESC' | translate">
      <span class="flex gap-2" role="radiogroup" [attr.aria-label]="title">
        @for (color of swatches(); track color) {
          <button
            type="button"
            role="radio"
            class="swatch"
            [attr.aria-checked]="color === value()"
            [attr.aria-label]="color"
            [style.background]="color"
            [style.color]="inkOn(color)"
            (click)="valueChange.emit(color)"
          >
            @if (color === value()) {
              <app-line-icon name="check" />
            }
          </button>
        }
        <label
          class="swatch custom"
          [title]="custom"
          [style.background]="isCustom() ? value() : null"
          [style.color]="isCustom() ? inkOn(value()) : null"
        >
          <input
            #picker
            type="color"
            [value]="sixDigits()"
            [attr.aria-label]="custom"
            (change)="valueChange.emit(picker.value)"
          />
          <app-line-icon [name]="isCustom() ? 'check' : 'plus'" />
        </label>
      </span>
    </app-settings-row>
    @if (isFaint()) {
      <p class="flex gap-3 px-4 pb-3 text-sm font-semibold" role="status">
        <app-line-icon name="info" class="size-5" />
        {{ 'SETTINGS.CUSTOMER_DISPLAY.ACCENT_LOW' | translate }}
      </p>
    }
  `,
  styles: `
    :host {
      display: block;
    }

    .swatch {
      position: relative;
      display: grid;
      place-items: center;
      width: 2.75rem;
      height: 2.75rem;
      border: 1px solid color-mix(in oklab, var(--color-base-content) 25%, transparent);
      border-radius: 50%;
      cursor: pointer;

      &:active {
        scale: 0.95;
      }

      &:has(:focus-visible) {
        outline: 3px solid var(--color-primary);
        outline-offset: 2px;
      }
    }

    .custom {
      background: conic-gradient(in hsl longer hue, #e05d5d, #e05d5d);
      color: #fff;
    }

    input {
      position: absolute;
      inset: 0;
      width: 100%;
      height: 100%;
      opacity: 0;
      cursor: pointer;
    }
  `,
})
export class AccentRowComponent {
  /**
   * The swatches, the warning and the ink all depend on it, so another style can turn a swatch
   * into a custom colour while the value stays the same.
   */
  readonly look = input.required<CustomerDisplayStyle>();
  /** In lower case; never empty. */
  readonly value = input.required<string>();
  /**
   * Also tells a click on the swatch that is already chosen, so the receiver has to cope with a
   * colour that changes nothing. The picker tells its colour on "change", when the choice is made,
   * and not at each step on the way there.
   */
  readonly valueChange = output<string>();

  protected readonly swatches = computed(() => displayStyleOf(this.look()).swatches);
  /**
   * Compared as text, not as colours: a swatch matches only if it is written exactly like the
   * value. In other letters or in the short form the same colour would get its check mark on the
   * picker instead.
   */
  protected readonly isCustom = computed(() => !this.swatches().includes(this.value()));
  /**
   * Only shows a note below the row; a faint colour can still be chosen and stays chosen.
   */
  protected readonly isFaint = computed(() => isLowContrastAccent(this.look(), this.value()));
  /** A colour picker knows no "#abc". */
  protected readonly sixDigits = computed(() =>
    this.value().length === 4 ? this.value().replace(/[\da-f]/g, '$&$&') : this.value(),
  );

  /**
   * The template asks this for each swatch, and for the picker once the colour is a custom one.
   */
  protected inkOn(color: string): string {
    // Taken from the variables of the display itself, so the check mark has the same ink that the
    // style pairs with this accent, and no second rule for contrast has to be kept here.
    return displayAccentVars(this.look(), color)['--a-ink'];
  }
}
