/*
 * Takes latitude and longitude as typed text and saves them together as one field. `place` starts
 * from the stored record and keeps the raw text of both inputs; only `save` turns it into numbers,
 * through `locationFrom`. A place that cannot be read is refused here, before `BusinessEditing`
 * sends anything.
 */
import { ChangeDetectionStrategy, Component, inject, output, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { FormWindowComponent } from '../../shell/settings/form-window.component';
import { BusinessEditing } from './business-editing';
import { locationFrom, readLocation } from './business-fields';
import { MapDrawingComponent } from './map-drawing.component';

/** Where the business is, as a map application says it. */
@Component({
  selector: 'app-location-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormWindowComponent, MapDrawingComponent, TranslatePipe],
  template: `
    <app-form-window
      [title]="'SETTINGS.RESTAURANT_PAGE.LOCATION_TITLE' | translate"
      [note]="'SETTINGS.RESTAURANT_PAGE.LOCATION_NOTE' | translate"
      [save]="save"
      (closed)="closed.emit()"
    >
      <app-map-drawing class="rounded-field h-28 overflow-hidden" />
      <div class="grid grid-cols-2 gap-4">
        <label class="field">
          <span class="field-label">{{ 'SETTINGS.RESTAURANT.LATITUDE' | translate }}</span>
          <input
            #latitude
            class="input figures min-h-14"
            data-autofocus
            inputmode="decimal"
            autocomplete="off"
            [value]="place()[0]"
            (input)="place.set([latitude.value, place()[1]])"
          />
        </label>
        <label class="field">
          <span class="field-label">{{ 'SETTINGS.RESTAURANT.LONGITUDE' | translate }}</span>
          <input
            #longitude
            class="input figures min-h-14"
            inputmode="decimal"
            autocomplete="off"
            [value]="place()[1]"
            (input)="place.set([place()[0], longitude.value])"
          />
        </label>
      </div>
    </app-form-window>
  `,
})
export class LocationWindowComponent {
  /**
   * Has to stand above `place`, which reads the record while the fields are being set.
   */
  private readonly editing = inject(BusinessEditing);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  readonly closed = output<void>();

  /**
   * Read once, so a later change of the record does not overwrite the typing. A business stored at
   * 0, 0 opens with two empty inputs.
   */
  protected readonly place = signal(readLocation(this.editing.rest()) ?? ['', '']);

  protected readonly save = async (): Promise<boolean> => {
    // The cast gives the spread its two arguments; each `set` in the template writes exactly two
    // texts.
    const location = locationFrom(...(this.place() as [string, string]));
    // "41,5" and "29" become 41.5 and 29 and go on; a latitude of "91" ends here with a message,
    // and false reports that nothing was saved.
    if (!location) {
      this.toasts.error(this.text('LOCATION_INVALID'));
      return false;
    }
    // Both numbers travel in one array, so one coordinate is never saved without the other.
    const isSaved = await this.editing.saveInfo({ location });
    if (isSaved) this.toasts.success(this.text('INFO_SAVED'));
    return isSaved;
  };

  private text(key: string): string {
    return this.translations.text(`SETTINGS.RESTAURANT_PAGE.${key}`);
  }
}
