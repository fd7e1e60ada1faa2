/*
 * Holds the form of one customer while it is edited and sends it to the customer book. The inputs
 * give an opened form, the editable form starts as that, and saving checks for missing fields
 * before it sends. A new customer is written whole; for a known one the opened form serves as the
 * base line that tells which fields were edited. When the book has answered, the result is emitted
 * first and then the wish to close.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { KeyboardDoneComponent } from '../../shell/widgets/keyboard-done.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { Customer } from '../customer';
import { CustomerService } from '../customer.service';
import { AccountFieldsComponent } from './account-fields.component';
import { AddressFieldsComponent } from './address-fields.component';
import {
  CustomerForm,
  changedRecordOf,
  formOf,
  newRecordOf,
  requiredFields,
  whatIsMissing,
} from './customer-form';
import { homeCountry } from './home-country';

/** Adds somebody to the customer book, or changes who stands there. */
@Component({
  selector: 'app-customer-add-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AccountFieldsComponent,
    AddressFieldsComponent,
    BusyButtonComponent,
    CloseButtonComponent,
    KeyboardDoneComponent,
    SwitchRowComponent,
    TextFieldComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './customer-add-modal.component.html',
  styleUrl: './fields.css',
})
export class CustomerAddModalComponent {
  private readonly book = inject(CustomerService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** The one to change, as the book has it now. */
  readonly customer = input<Customer>();
  /** For somebody who shall buy on account at once. */
  readonly cariOnly = input<boolean>();
  /** `customer` is null when the server has not said whom it has added. */
  readonly confirmed = output<{ customer: Customer | null }>();
  readonly closed = output<void>();

  private readonly country = homeCountry();
  /**
   * The type chosen by cariOnly counts only for a record without an _id; a known customer keeps
   * the type on record. The country fills in where the record has none.
   */
  private readonly opened = computed(() =>
    formOf(this.customer() ?? {}, this.cariOnly() ? 'cariUser' : 'callerUser', this.country()),
  );
  /**
   * Can be written like a signal, but starts over whenever opened yields a new form. A change of
   * the customer input while somebody is typing therefore discards what was typed.
   */
  protected readonly form = linkedSignal(this.opened);
  protected readonly isOnAccount = computed(() => this.form().customerType === 'cariUser');
  protected readonly required = computed<readonly string[]>(() => requiredFields(this.form()));
  protected readonly missing = computed(() => whatIsMissing(this.form()));
  protected readonly isSaving = signal(false);

  protected set<Field extends keyof CustomerForm>(field: Field, value: CustomerForm[Field]): void {
    this.form.update((form) => ({ ...form, [field]: value }));
  }

  /**
   * A missing field ends in a toast and sends nothing. The busy flag is set before the first
   * await, so a second press returns early. After success it stays set, as the window is about to
   * close; only a failure frees the button again.
   */
  protected async save(): Promise<void> {
    const missing = this.missing();
    if (missing) return void this.toasts.error(this.translations.text(missing));
    if (this.isSaving()) return;
    this.isSaving.set(true);
    try {
      this.confirmed.emit({ customer: await this.send(this.form()) });
      this.closed.emit();
    } catch {
      // The person has read why, and can correct it.
      this.isSaving.set(false);
    }
  }

  /**
   * newRecordOf leaves the customer type out of the record, so it goes along as the second
   * argument.
   */
  private send(form: CustomerForm): Promise<Customer | null> {
    const customer = this.customer();
    if (!customer) return this.book.newCustomer(newRecordOf(form), this.isOnAccount());
    // The callback gets the newest record, and only differences between opened and form are laid
    // over it. A note that another till wrote meanwhile survives if it wasn't edited here.
    return this.book.updateCustomer(customer._id, (newest) => changedRecordOf(newest, this.opened(), form));
  }
}
