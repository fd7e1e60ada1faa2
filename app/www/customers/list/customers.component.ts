/*
 * Keeps a paged list of customers, the filters it is asked with and the row that is selected.
 * Search text, kind and platforms are signals joined into one query, and an effect hands each new
 * query to the list, which fetches through the customer service. Adding and editing go through a
 * dialog, deleting straight to the service; what comes of them is worked into the rows that are
 * loaded, and only an addition that ends without a customer asks for the list again.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  computed,
  effect,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { Customer } from '../../customer-book/customer';
import { CustomerListQuery, CustomerService } from '../../customer-book/customer.service';
import { CustomerAddModalComponent } from '../../customer-book/edit/customer-add-modal.component';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { NearEndDirective } from '../../shell/lists/near-end.directive';
import { PagedList } from '../../shell/lists/paged-list';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { NoAnswerComponent } from '../../shell/widgets/no-answer.component';
import { SearchFieldComponent } from '../../shell/widgets/search-field.component';
import { Dialogs } from '../../shell/window/dialogs';
import { CustomerCardComponent } from '../customer-card.component';
import { kindLabel } from '../customer-kind';
import { RelativeTimeDirective } from '../relative-time.directive';
import { CustomerRowComponent } from './customer-row.component';
import { PlatformFilterComponent } from './platform-filter.component';

const PAGE = 20;
/**
 * Counted from the last keystroke: 'ali' typed quickly is one search, not three.
 */
const TYPING_MS = 400;

/** The customer book: everybody in it, and a card of the one who is chosen. */
@Component({
  selector: 'app-customers',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppNumberPipe,
    CustomerCardComponent,
    CustomerRowComponent,
    EmptyStateComponent,
    LineIconComponent,
    NearEndDirective,
    NoAnswerComponent,
    PlatformFilterComponent,
    RelativeTimeDirective,
    RouterLink,
    SearchFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './customers.component.html',
  styleUrls: ['./customers.component.css', './customer-row.css', '../facts.css'],
})
export class CustomersComponent {
  protected readonly book = inject(CustomerService);
  private readonly dialogs = inject(Dialogs);
  private readonly card = viewChild('card', { read: ElementRef<HTMLElement> });

  protected readonly kindLabel = kindLabel;

  /**
   * Follows each keystroke, while search, which the query reads, waits for the pause.
   */
  protected readonly typed = signal('');
  private readonly search = signal('');
  protected readonly kind = signal<'all' | 'cariUser'>('all');
  protected readonly platforms = signal<readonly string[]>([]);
  /**
   * A new object for each changed filter, which is what sets off the effect. Typing a space after
   * 'ali' trims to the same search, so nothing is asked.
   */
  private readonly query = computed<CustomerListQuery>(() => ({
    search: this.search(),
    customer_type: this.kind(),
    platforms: this.platforms(),
    limit: PAGE,
  }));

  protected readonly list = new PagedList<CustomerListQuery, Customer>(
    (query, skip) => this.book.findCustomers(query, skip),
    ({ _id }) => _id,
  );
  private readonly selectedId = signal('');
  /**
   * An id that no loaded row has, as after a deletion or another search, falls back to the first
   * row; without rows this is undefined.
   */
  protected readonly selected = computed(() => {
    const rows = this.list.rows();
    return rows.find(({ _id }) => _id === this.selectedId()) ?? rows[0];
  });
  protected readonly deletingId = signal('');
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    // A pause still running would otherwise set search after the page is gone.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
    // The list doesn't depend on the counts, so a failure here is only logged.
    this.book.fetchCustomerStats().catch((error: unknown) => console.warn('Customers not counted:', error));
    effect(() => {
      const query = this.query();
      // Signals that ask reads must not set off this effect again; only a new query may.
      untracked(() => void this.list.ask(query));
    });
  }

  protected type(text: string): void {
    this.typed.set(text);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.search.set(text.trim()), TYPING_MS);
  }

  /** On small screens the card stands below the list. */
  protected select({ _id }: Customer): void {
    this.selectedId.set(_id);
    this.card()?.nativeElement.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  }

  protected async add(): Promise<void> {
    const added = await this.dialogs.open(CustomerAddModalComponent, {});
    // Whoever could not be told whether they were saved looks for them in the list.
    if (!added?.customer) return this.list.again();
    this.list.putFirst(added.customer);
    this.selectedId.set(added.customer._id);
  }

  protected async edit({ _id }: Customer): Promise<void> {
    // The list may be old, and need not hold everything.
    const customer = await this.book.fetchSingleCustomer(_id).catch(() => null);
    // After a failed fetch customer is null and no dialog opens; a dialog closed without a
    // customer leaves the row as it was.
    const changed = customer && (await this.dialogs.open(CustomerAddModalComponent, { customer }))?.customer;
    // Laid over the row, so fields missing from the answer keep their listed value.
    if (changed) this.list.update(_id, (row) => ({ ...row, ...changed }));
  }

  protected async delete(customer: Customer): Promise<void> {
    // The id is also the lock: while one customer is being deleted, a tap on another's button does
    // nothing.
    if (this.deletingId()) return;
    this.deletingId.set(customer._id);
    if (await this.book.deleteCustomer(customer)) this.list.update(customer._id);
    this.deletingId.set('');
  }
}
