import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { Customer, customerName } from '../customer-book/customer';

/** Stands for a customer: the first letter of the name. Its size is the host's font size, times 2.5. */
@Component({
  selector: 'app-customer-face',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: '{{ letter() }}',
  styles: `
    :host {
      display: grid;
      flex-shrink: 0;
      place-items: center;
      width: 2.5em;
      height: 2.5em;
      border-radius: 50%;
      background: var(--color-base-300);
      font-weight: 700;
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class CustomerFaceComponent {
  readonly customer = input.required<Customer>();

  protected readonly letter = computed(
    () => /\p{L}/u.exec(customerName(this.customer()))?.[0].toLocaleUpperCase('tr') ?? '?',
  );
}
