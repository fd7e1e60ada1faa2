/*
 * Puts the face, the name, the telephone and one more line of a customer above whatever the caller
 * places inside. The texts are computed from the one customer input, and the template writes a
 * dash for what is missing.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { textOf } from '../core/records/server-record';
import { Customer, customerName } from '../customer-book/customer';
import { CustomerFaceComponent } from './customer-face.component';

/** Who it is and how to reach this customer, above whatever stands inside. */
@Component({
  selector: 'app-customer-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CustomerFaceComponent],
  template: `
    <div class="flex items-center gap-4">
      <app-customer-face class="text-2xl" [customer]="customer()" />
      <div class="min-w-0 wrap-anywhere">
        <h2 class="text-xl leading-tight font-bold">{{ name() }}</h2>
        <p class="figures">{{ customer().tel || '-' }}</p>
        <p class="text-muted text-sm">{{ place() || '-' }}</p>
      </div>
    </div>
    <ng-content />
  `,
  host: { class: 'card flex flex-col gap-4 p-4' },
})
export class CustomerCardComponent {
  readonly customer = input.required<Customer>();

  protected readonly name = computed(() => customerName(this.customer()));
  /**
   * Customers on account show their mail, and the address only where no mail is found. The others
   * show the address even if they have a mail.
   */
  protected readonly place = computed(() => {
    const { customerType, mail, address } = this.customer();
    return (customerType === 'cariUser' && textOf(mail)) || textOf(address);
  });
}
