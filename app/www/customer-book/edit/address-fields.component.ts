/*
 * Edits a list of delivery addresses that the parent owns. Adding, deleting and typing each put a
 * new array into the model, which passes it on to the parent. Lines have no identity but their
 * position, so the index from the template is what the setter works with. Deleting is disabled
 * while a single line is left, and blank lines may stay in the list: newRecordOf drops them.
 */
import { ChangeDetectionStrategy, Component, model } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { CustomerAddress, emptyAddress } from './customer-form';

/** Where a customer has things delivered. */
@Component({
  selector: 'app-address-fields',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TextFieldComponent, TranslatePipe],
  template: `
    @for (address of addresses(); track $index) {
      <fieldset class="border-line not-first:border-t not-first:pt-4">
        <div class="mb-2 flex items-center justify-between gap-2">
          <legend class="contents font-semibold">
            #{{ $index + 1 }} {{ 'CUSTOMERS.ADD_MODAL.ADDRESS_RECORD' | translate }}
          </legend>
          <button
            type="button"
            class="btn btn-quiet text-error -my-1"
            [disabled]="addresses().length < 2"
            (click)="addresses.set(addresses().toSpliced($index, 1))"
          >
            {{ 'COMMON.DELETE' | translate }}
          </button>
        </div>
        <div class="fields">
          <label class="field wide">
            <span class="field-label">{{ 'CUSTOMERS.ADD_MODAL.FULL_ADDRESS' | translate }}</span>
            <textarea
              #street
              class="input"
              rows="2"
              [placeholder]="'CUSTOMERS.ADD_MODAL.FULL_ADDRESS_PLACEHOLDER' | translate"
              [value]="address.adres"
              (input)="set($index, 'adres', street.value)"
            ></textarea>
          </label>
          @for (field of fields; track field.name) {
            <app-text-field
              [class.wide]="field.name === 'tarif'"
              [label]="field.text | translate"
              [placeholder]="field.example | translate"
              [value]="address[field.name]"
              (valueChange)="set($index, field.name, $event)"
            />
          }
        </div>
      </fieldset>
    }
    <button
      type="button"
      class="btn btn-tint self-start"
      (click)="addresses.set([...addresses(), emptyAddress])"
    >
      <app-line-icon name="plus" class="size-5" />
      {{ 'CUSTOMERS.ADD_MODAL.NEW_ADDRESS' | translate }}
    </button>
  `,
  styleUrl: './fields.css',
})
export class AddressFieldsComponent {
  /**
   * The arrays and their lines are treated as read-only, because the parent may still hold the
   * former list for comparison.
   */
  readonly addresses = model.required<readonly CustomerAddress[]>();

  /**
   * A template reaches only members of its class, hence this field. The same object is added for
   * each new line, which works because lines are replaced and not written to.
   */
  protected readonly emptyAddress = emptyAddress;
  /**
   * The street itself is not in this list, as it has a textarea of its own above these. "as const"
   * keeps the names usable as keys of CustomerAddress.
   */
  protected readonly fields = [
    {
      name: 'tarif',
      text: 'CUSTOMERS.ADD_MODAL.ADDRESS_NOTE',
      example: 'CUSTOMERS.ADD_MODAL.ADDRESS_NOTE_PLACEHOLDER',
    },
    {
      name: 'bolge',
      text: 'CUSTOMERS.ADD_MODAL.REGION',
      example: 'CUSTOMERS.ADD_MODAL.REGION_PLACEHOLDER',
    },
    { name: 'city', text: 'CUSTOMERS.ADD_MODAL.CITY', example: 'CUSTOMERS.ADD_MODAL.CITY_PLACEHOLDER' },
  ] as const;

  /**
   * Replaces one line and leaves the others as the same objects. With two blank lines, set(1,
   * 'city', 'İzmir') gives a copy with the city at index 1, while the shared blank at index 0
   * stays blank. The index must exist: with() throws a RangeError beyond the list.
   */
  protected set(at: number, field: keyof CustomerAddress, text: string): void {
    this.addresses.update((lines) => lines.with(at, { ...lines[at]!, [field]: text }));
  }
}
