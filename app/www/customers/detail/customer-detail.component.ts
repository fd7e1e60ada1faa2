/*
 * Loads the customer whose id comes in and lets it be shown, changed and deleted. The customer
 * signal feeds the form, the addresses and the account mark; loading and saving write to it, and
 * the rest follows. The id may change while a request is under way, so both keep the id they began
 * with and show their result only if it is still the current one.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
} from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { Customer, customerName } from '../../customer-book/customer';
import { CustomerService } from '../../customer-book/customer.service';
import { AccountFieldsComponent } from '../../customer-book/edit/account-fields.component';
import { AddressFieldsComponent } from '../../customer-book/edit/address-fields.component';
import { addressesOf, changedRecordOf, formOf } from '../../customer-book/edit/customer-form';
import { homeCountry } from '../../customer-book/edit/home-country';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { CustomerCardComponent } from '../customer-card.component';
import { kindLabel } from '../customer-kind';
import { CustomerDebtsComponent } from '../debts/customer-debts.component';
import { RelativeTimeDirective } from '../relative-time.directive';
import { CustomerSectionComponent, SaveChanges } from './customer-section.component';

/** One customer: who it is, where things go, and what was ordered and is owed. */
@Component({
  selector: 'app-customer-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AccountFieldsComponent,
    AddressFieldsComponent,
    AppCurrencyPipe,
    AppNumberPipe,
    CustomerCardComponent,
    CustomerDebtsComponent,
    CustomerSectionComponent,
    EmptyStateComponent,
    LineIconComponent,
    RelativeTimeDirective,
    RouterLink,
    TextFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './customer-detail.component.html',
  styleUrls: ['./customer-detail.component.css', '../facts.css'],
})
export class CustomerDetailComponent {
  private readonly book = inject(CustomerService);
  private readonly router = inject(Router);

  /** Stands in the address. */
  readonly id = input.required<string>();

  protected readonly customer = signal<Customer | null>(null);
  /**
   * True from the start, so that the null above is not taken for a customer who was not found
   * before loading has even begun.
   */
  protected readonly isLoading = signal(true);
  protected readonly isDeleting = signal(false);
  protected readonly tab = signal<'info' | 'orders'>('info');
  /** From then on they stay: a collection may be under way there. */
  protected readonly hasSeenOrders = signal(false);

  protected readonly isOnAccount = computed(() => this.customer()?.customerType === 'cariUser');
  private readonly country = homeCountry();
  /**
   * An empty object stands in until a customer is there, so formOf() gets a record in either case.
   */
  protected readonly known = computed(() => formOf(this.customer() ?? {}, undefined, this.country()));
  protected readonly addresses = computed(() => addressesOf(this.customer() ?? {}));
  protected readonly nameOf = customerName;
  protected readonly kindLabel = kindLabel;

  constructor() {
    effect(() => {
      // Read only to be tracked: the router can keep this component and merely hand it another id,
      // and the constructor does not run again for that.
      this.id();
      untracked(() => {
        // Emptied before loading, or a failed request would keep the previous customer on the page
        // of the new one.
        this.customer.set(null);
        void this.load();
      });
    });
  }

  protected async load(): Promise<void> {
    const id = this.id();
    this.isLoading.set(true);
    // A failure becomes null like an unknown customer, so the caller that does not wait for load()
    // leaves no unhandled rejection.
    const found = await this.book.fetchSingleCustomer(id, { silent: true }).catch(() => null);
    // A newer load() is under way for the other id. The loading mark belongs to that one, so it is
    // not touched here either.
    if (id !== this.id()) return;
    // What was known is better than nothing.
    this.customer.update((known) => found ?? known);
    this.isLoading.set(false);
  }

  protected show(tab: 'info' | 'orders'): void {
    this.tab.set(tab);
    if (tab === 'orders') this.hasSeenOrders.set(true);
  }

  /**
   * An arrow function, so that it keeps its component when it is handed on as a value. The answer
   * says whether the change was stored.
   */
  protected readonly save: SaveChanges = async (opened, form) => {
    const id = this.id();
    try {
      // Works on the record that updateCustomer() passes in, not on the one shown here, and gets
      // the form both as opened and as it is now.
      const saved = await this.book.updateCustomer(id, (newest) => changedRecordOf(newest, opened, form));
      if (id === this.id()) this.customer.set(saved);
      return true;
    } catch {
      return false; // The person has read why, and what was typed stays.
    }
  };

  protected async delete(customer: Customer): Promise<void> {
    this.isDeleting.set(true);
    // Replaces the entry in the history, so that going back does not lead to a deleted customer.
    // If the deletion did not happen, the page stays and the button is released.
    if (await this.book.deleteCustomer(customer))
      await this.router.navigateByUrl('/customers', { replaceUrl: true });
    this.isDeleting.set(false);
  }
}
