/*
 * Shows a settings row with a grid of buttons below it, one for each choice, with a small drawing
 * above the text where one is asked for. A tap emits the new value and begins the waiting state
 * that the row displays. The component never sets the value itself: the pressed look and the check
 * mark follow the input, so they move only when the parent passes the new value down.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { BackgroundPattern, SaloonOccupancyStyle } from '../../core/settings/setting-choices';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { RowChoice } from '../../shell/settings/choice-row.component';
import { SettingsRow, SettingsRowComponent } from '../../shell/settings/settings-row.component';
import { waiting } from '../../shell/settings/waiting';
import { Saloon } from '../../tables/saloons/saloon';
import { backgroundPattern } from '../../tables/screen/background-pattern';
import { SaloonSummaryComponent } from '../../tables/screen/saloon-summary.component';

/** One of a few looks, each drawn as the tables screen will show it. */
@Component({
  selector: 'app-picture-choice',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, SaloonSummaryComponent, SettingsRowComponent, TranslatePipe],
  template: `
    <app-settings-row [title]="title()" [text]="text()" [waits]="waiting.isOn()" />
    <div
      class="grid grid-cols-[repeat(auto-fill,minmax(8.5rem,1fr))] gap-2 px-4 pb-4"
      role="group"
      [attr.aria-label]="title()"
    >
      @for (choice of choices(); track choice.value) {
        @let isChosen = choice.value === value();
        <button type="button" [attr.aria-pressed]="isChosen" (click)="choose(choice.value)">
          @switch (drawing()) {
            @case ('pattern') {
              <span class="pattern" [style.--pattern]="pattern(choice.value)"></span>
            }
            @case ('room') {
              <span class="room" aria-hidden="true">
                <app-saloon-summary [saloon]="room()" [occupancyStyle]="occupancy(choice.value)" />
              </span>
            }
          }
          <span class="flex min-h-11 items-center gap-2 px-3 py-2">
            <span class="min-w-0 flex-1 wrap-anywhere">{{ choice.text | translate }}</span>
            @if (isChosen) {
              <app-line-icon name="check" class="size-5" />
            }
          </span>
        </button>
      }
    </div>
  `,
  styles: `
    button {
      display: flex;
      flex-direction: column;
      justify-content: end;
      overflow: hidden;
      border: max(1px, var(--border)) solid var(--color-line);
      border-radius: var(--radius-field);
      font-weight: 600;
      line-height: 1.25;
      text-align: start;
      transition: transform var(--motion-fast) var(--motion-ease);

      &:active {
        transform: scale(0.98);
      }

      &[aria-pressed='true'] {
        border-color: var(--color-primary);
        background: var(--color-primary-tint);
        color: var(--color-primary-text);
      }
    }

    .pattern,
    .room {
      height: 4.5rem;
      border-bottom: 1px solid var(--color-line);
      background: var(--color-base-200);
      color: var(--color-base-content);
    }

    .pattern::before {
      content: '';
      display: block;
      height: 100%;
      background: currentColor;
      opacity: 0.45;
      mask: var(--pattern) 0 0 / 9rem;
    }

    .room {
      display: grid;
      place-items: center;
    }

    app-saloon-summary {
      position: relative;
      min-height: 2.75rem;
      padding: 0 0.875rem;
      overflow: hidden;
      border-radius: calc(var(--radius-field) * 0.75);
      background: var(--color-base-100);
    }
  `,
  host: { class: 'block' },
})
export class PictureChoiceComponent extends SettingsRow {
  private readonly translations = inject(Translations);

  /**
   * Left out, it matches no case in the template, and the buttons carry text alone, as for the
   * choice of sector.
   */
  readonly drawing = input<'pattern' | 'room'>();
  readonly choices = input.required<readonly RowChoice<string>[]>();
  readonly value = input.required<string>();
  /** Another value than that of now. */
  readonly valueChange = output<string>();

  /**
   * Takes the value signal itself, not its content. Field initialisers run from top to bottom, so
   * this has to stay below the declaration of value.
   */
  protected readonly waiting = waiting(this.value);
  /**
   * An invented room for the preview, with 3 of 8 tables taken, so that both taken and free ones
   * have something to show. Its name comes from the translations, not from the business.
   */
  protected readonly room = computed<Saloon>(() => ({
    _id: '',
    name: this.translations.text('SETTINGS.PREFERENCES.APPEARANCE.OCCUPANCY.SAMPLE'),
    type: '',
    desk_count: 8,
    busy_desk_count: 3,
  }));
  /**
   * The cast isn't checked at run time, so with this drawing the choices must hold only names of
   * background patterns. The result lands in a CSS variable that serves as a mask: the pattern
   * gives the form, repeated every 9rem, and the text colour gives the colour.
   */
  protected readonly pattern = (name: string) => backgroundPattern(name as BackgroundPattern);
  /**
   * Also a bare cast: with the room drawing, each choice has to be an occupancy style that the
   * summary knows.
   */
  protected readonly occupancy = (style: string) => style as SaloonOccupancyStyle;

  protected choose(value: string): void {
    // A tap on the present choice has nothing to save, so it neither emits nor begins to wait.
    if (value === this.value()) return;
    this.valueChange.emit(value);
    this.waiting.begin();
  }
}
