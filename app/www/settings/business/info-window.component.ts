/*
 * Edits the title, tax number and address in a draft and saves only those that differ from the
 * values at opening. Typing changes `draft` alone; `save` trims it, compares it with `before` and
 * hands the difference to `BusinessEditing`. The boolean that `save` returns tells the form window
 * how it went.
 */
import { ChangeDetectionStrategy, Component, inject, input, output, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { changedFields } from '../../core/records/same-record';
import { Toasts } from '../../core/toasts/toasts';
import { FormWindowComponent } from '../../shell/settings/form-window.component';
import { BusinessEditing } from './business-editing';
import { BusinessInfo, readInfo } from './business-fields';

/** What stands on receipts and invoices. */
@Component({
  selector: 'app-info-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormWindowComponent, TranslatePipe],
  template: `
    <app-form-window
      [title]="'SETTINGS.RESTAURANT_PAGE.INFO_TITLE' | translate"
      [note]="'SETTINGS.RESTAURANT_PAGE.INFO_NOTE' | translate"
      [save]="save"
      (closed)="closed.emit()"
    >
      <label class="field">
        <span class="field-label">{{ 'SETTINGS.RESTAURANT.TITLE_LABEL' | translate }}</span>
        <input
          #unvan
          class="input min-h-14"
          autocomplete="organization"
          [attr.data-autofocus]="first() === 'unvan' || null"
          [value]="draft().unvan"
          (input)="type({ unvan: unvan.value })"
        />
      </label>
      <label class="field">
        <span class="field-label">{{ 'SETTINGS.RESTAURANT.TAX_NUMBER' | translate }}</span>
        <input
          #taxNumber
          class="input figures min-h-14"
          inputmode="numeric"
          autocomplete="off"
          [attr.data-autofocus]="first() === 'vergi_no' || null"
          [value]="draft().vergi_no"
          (input)="type({ vergi_no: taxNumber.value })"
        />
      </label>
      <label class="field">
        <span class="field-label">{{ 'SETTINGS.RESTAURANT.ADDRESS' | translate }}</span>
        <textarea
          #address
          class="input"
          rows="3"
          autocomplete="street-address"
          [attr.data-autofocus]="first() === 'address' || null"
          [value]="draft().address"
          (input)="type({ address: address.value })"
        ></textarea>
      </label>
    </app-form-window>
  `,
})
export class InfoWindowComponent {
  /**
   * Must stay above `before`, whose initialiser already reads it: fields are set in the order in
   * which they are written.
   */
  private readonly editing = inject(BusinessEditing);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** The field whose row was tapped. */
  readonly first = input.required<keyof BusinessInfo>();
  readonly closed = output<void>();

  /** As it was when the window opened: whatever another owner has changed since is not sent back. */
  private readonly before = readInfo(this.editing.rest());
  protected readonly draft = signal(this.before);

  protected type(change: Partial<BusinessInfo>): void {
    // Makes a new object each time. The draft starts as the very object in `before`, so changing
    // it in place would hide every difference from `save`.
    this.draft.update((draft) => ({ ...draft, ...change }));
  }

  protected readonly save = async (): Promise<boolean> => {
    // Trimmed only on saving; trimming in `type` would take away the space between two words while
    // it is being typed.
    const typed = Object.entries(this.draft()).map(([field, text]) => [field, text.trim()]);
    // With only the address edited, this holds `address` alone. A field that was emptied differs
    // too, and is sent as an empty text.
    const changed = changedFields(this.before, Object.fromEntries(typed) as BusinessInfo);
    // Nothing to save counts as success, without a request or a toast.
    if (!Object.keys(changed).length) return true;
    const isSaved = await this.editing.saveInfo(changed);
    // Only success is announced here, because `saveInfo` has already explained a failure.
    if (isSaved) this.toasts.success(this.translations.text('SETTINGS.RESTAURANT_PAGE.INFO_SAVED'));
    return isSaved;
  };
}
