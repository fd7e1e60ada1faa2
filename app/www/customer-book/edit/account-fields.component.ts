/*
 * Edits the account part of a customer form that the parent owns and binds. Values go down from
 * the form signal into the inputs, and each edit comes back through one setter that replaces the
 * whole form object, which the two-way model hands to the parent. Nothing is checked or saved
 * here; the stars only show what requiredFields asks for at the moment. E-mail lines are addressed
 * by their index, and the last remaining one can't be deleted, so there is a line to write in.
 */
import { ChangeDetectionStrategy, Component, computed, model } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ChoiceFieldComponent } from '../../shell/widgets/choice-field.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { CustomerForm, requiredFields } from './customer-form';

/** What a customer who buys on account fills in: who pays, where bills and messages go. */
@Component({
  selector: 'app-account-fields',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChoiceFieldComponent, IconButtonComponent, LineIconComponent, TextFieldComponent, TranslatePipe],
  template: `
    <app-choice-field
      [label]="('CUSTOMERS.ADD_MODAL.CUSTOMER_TYPE' | translate) + ' *'"
      [choices]="kinds"
      [value]="form().musteri_tipi"
      (valueChange)="set('musteri_tipi', $event)"
    />
    <div class="field" role="group" [attr.aria-label]="'CUSTOMERS.ADD_MODAL.EMAILS' | translate">
      <span class="field-label">{{ 'CUSTOMERS.ADD_MODAL.EMAILS' | translate }}</span>
      @for (mail of form().mails; track $index) {
        <div class="flex items-center gap-2">
          <span class="text-muted figures w-6">#{{ $index + 1 }}</span>
          <input
            #line
            type="text"
            inputmode="email"
            autocapitalize="none"
            spellcheck="false"
            class="input min-h-14"
            autocomplete="off"
            [attr.aria-label]="('CUSTOMERS.ADD_MODAL.EMAILS' | translate) + ' #' + ($index + 1)"
            [value]="mail"
            (input)="set('mails', form().mails.with($index, line.value))"
          />
          <app-icon-button
            icon="trash"
            [label]="('COMMON.DELETE' | translate) + ' #' + ($index + 1)"
            [disabled]="form().mails.length < 2"
            (pressed)="set('mails', form().mails.toSpliced($index, 1))"
          />
        </div>
      }
      <button type="button" class="btn btn-tint self-start" (click)="set('mails', [...form().mails, ''])">
        <app-line-icon name="plus" class="size-5" />
        {{ 'COMMON.ADD' | translate }}
      </button>
    </div>
    <div class="fields">
      @for (field of fields; track field.name) {
        <app-text-field
          [class.wide]="field.isWide"
          [label]="(field.text | translate) + (required().includes(field.name) ? ' *' : '')"
          [value]="form()[field.name]"
          (valueChange)="set(field.name, $event)"
        />
      }
    </div>
    <label class="field">
      <span class="field-label">{{ 'CUSTOMERS.ADD_MODAL.NOTE' | translate }}</span>
      <textarea
        #note
        class="input"
        rows="3"
        [value]="form().note"
        (input)="set('note', note.value)"
      ></textarea>
    </label>
    <div class="flex flex-wrap gap-x-6">
      @for (flag of flags; track flag.name) {
        <label class="flex min-h-11 cursor-pointer items-center gap-3">
          <input
            #box
            type="checkbox"
            class="check"
            [checked]="form()[flag.name]"
            (change)="set(flag.name, box.checked)"
          />
          {{ flag.text | translate }}
        </label>
      }
    </div>
  `,
  styleUrl: './fields.css',
})
export class AccountFieldsComponent {
  /**
   * Must be bound by the parent: a required model throws when it is read without a value.
   */
  readonly form = model.required<CustomerForm>();

  /**
   * Follows the form, so the stars move when the kind is switched: on an account, "tuzel" marks
   * company, tax number and tax office besides country, city and district. With "gercek" it also
   * holds ad and soyad, which have no input in this component.
   */
  protected readonly required = computed<readonly string[]>(() => requiredFields(this.form()));
  /**
   * The values go into musteri_tipi as they are. They must stay the two that formOf accepts, since
   * it reads any other kind as not chosen.
   */
  protected readonly kinds = [
    { value: 'gercek', text: 'CUSTOMERS.ADD_MODAL.CUSTOMER_TYPE_REAL' },
    { value: 'tuzel', text: 'CUSTOMERS.ADD_MODAL.CUSTOMER_TYPE_LEGAL' },
  ];
  /**
   * Each name must be a text field of CustomerForm, as the template both reads and writes the form
   * by it. "as const" keeps the names as literals; widened to string they would no longer fit the
   * setter's keys.
   */
  protected readonly fields = [
    { name: 'sirket', text: 'CUSTOMERS.ADD_MODAL.COMPANY', isWide: false },
    { name: 'musteri_vkn', text: 'CUSTOMERS.ADD_MODAL.VKN', isWide: false },
    { name: 'vergi_dairesi', text: 'CUSTOMERS.ADD_MODAL.TAX_OFFICE', isWide: true },
    { name: 'ulke', text: 'CUSTOMERS.ADD_MODAL.COUNTRY', isWide: false },
    { name: 'il', text: 'CUSTOMERS.ADD_MODAL.CITY', isWide: false },
    { name: 'ilce', text: 'CUSTOMERS.ADD_MODAL.DISTRICT', isWide: true },
  ] as const;
  /**
   * The same pattern for the fields that hold true or false, which the checkboxes need.
   */
  protected readonly flags = [
    { name: 'is_active', text: 'CUSTOMERS.ADD_MODAL.ACTIVE' },
    { name: 'send_sms', text: 'CUSTOMERS.ADD_MODAL.SEND_SMS' },
    { name: 'send_mail', text: 'CUSTOMERS.ADD_MODAL.SEND_MAIL' },
  ] as const;

  /**
   * Copies the form instead of changing it in place: a signal compares by identity, so a changed
   * old object would neither redraw the stars nor reach the parent. The type parameter ties the
   * value to its field, so a list can't land in a text field.
   */
  protected set<Field extends keyof CustomerForm>(field: Field, value: CustomerForm[Field]): void {
    this.form.update((form) => ({ ...form, [field]: value }));
  }
}
