import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Customer } from '../../customer-book/customer';

/** What a customer had here, and what is still owed for it. */
@Component({
  selector: 'app-customer-debts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: '',
})
export class CustomerDebtsComponent {
  readonly customer = input.required<Customer>();
  /** A debt was collected: the customer owes less. */
  readonly collected = output<void>();
}
