/*
 * Keeps a tax number as bare digits in a two-way model and derives the tag beside the input from
 * it. Each input event is cleaned, written back to the element and then handed to the parent.
 */
import { ChangeDetectionStrategy, Component, computed, input, model } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { digitsOf } from '../../shell/phone-input/phone-mask';
import { taxNumberKind } from './tax-number';

/** Takes the number of a company or a person, and says which of both it is. */
@Component({
  selector: 'app-tax-number-field',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    <label class="field-label" for="tax-number">{{ 'ORDERS_V2.INVOICE_MODAL.NUMBER' | translate }}</label>
    <div class="relative">
      <input
        #field
        id="tax-number"
        class="input figures"
        inputmode="numeric"
        autocomplete="off"
        [attr.data-autofocus]="autofocus() ? '' : null"
        [value]="value()"
        (input)="type(field)"
      />
      @if (kind(); as kind) {
        <span class="tag" role="status">{{
          (kind === 'tuzel' ? 'ORDERS_V2.INVOICE_MODAL.KIND_COMPANY' : 'ORDERS_V2.INVOICE_MODAL.KIND_PERSON')
            | translate
        }}</span>
      }
    </div>
  `,
  styles: `
    .input {
      min-height: 3.5rem;
      padding-inline-end: 7rem;
      font-size: 1.25rem;
      font-weight: 600;
    }

    .tag {
      position: absolute;
      inset-block: 0;
      right: 0.875rem;
      height: 1.75rem;
      margin-block: auto;
    }
  `,
  host: { class: 'field' },
})
export class TaxNumberFieldComponent {
  readonly value = model.required<string>();
  readonly autofocus = input(false);

  /**
   * Goes by length alone: ten digits show a company, so a person's number does too until its
   * eleventh digit; any other length shows no tag.
   */
  protected readonly kind = computed(() => taxNumberKind(this.value()));

  /** Numbers are pasted in groups, too. */
  protected type(field: HTMLInputElement): void {
    const number = digitsOf(field.value).slice(0, 11);
    // Typing a letter leaves the number unchanged, so the binding would not touch the element and
    // the letter would stay visible.
    field.value = number;
    this.value.set(number);
  }
}
