/*
 * Reads the debts of a customer page by page and lays over them what has been collected since.
 * Customer, account switch and days form one query, and a change in it asks the list anew. The
 * rows then pass the day filter and take their paid state from the collected debts of
 * CustomerGelirs. That same record withdraws a debt from payment and lets the parent know that
 * less is owed.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { Customer } from '../../customer-book/customer';
import { CustomerGelir } from '../../customer-book/customer-gelir';
import { CustomerGelirs, GelirQuery } from '../../customer-book/customer-gelirs';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { NearEndDirective } from '../../shell/lists/near-end.directive';
import { PagedList } from '../../shell/lists/paged-list';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { NoAnswerComponent } from '../../shell/widgets/no-answer.component';
import { CollectWindowComponent } from './collect-window.component';
import { DayRangeFilterComponent } from './day-range-filter.component';
import { DebtItemsWindowComponent } from './debt-items-window.component';

const PAGE = 10;

/** What a customer had here, and what is still owed for it. */
@Component({
  selector: 'app-customer-debts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppDatePipe,
    CollectWindowComponent,
    DayRangeFilterComponent,
    DebtItemsWindowComponent,
    EmptyStateComponent,
    LineIconComponent,
    NearEndDirective,
    NoAnswerComponent,
    TranslatePipe,
  ],
  templateUrl: './customer-debts.component.html',
  styleUrl: './customer-debts.component.css',
  host: { class: 'card' },
})
export class CustomerDebtsComponent {
  private readonly gelirs = inject(CustomerGelirs);

  readonly customer = input.required<Customer>();
  /** A debt was collected: the customer owes less. */
  readonly collected = output<void>();

  private readonly rows = viewChild.required<ElementRef<HTMLElement>>('rows');

  protected readonly onlyAccount = signal(false);
  protected readonly range = signal('');
  /**
   * Kept apart so that a new customer object with the same id leaves the query alone; otherwise
   * each refresh of the customer would start the list over.
   */
  private readonly customerId = computed(() => this.customer()._id);
  private readonly query = computed<GelirQuery & { customerId: string }>(() => {
    // An empty range gives an empty start and an undefined end, and isInRange() then lets every
    // row through.
    const [date_from, date_to] = this.range().split('/');
    return { customerId: this.customerId(), cari_only: this.onlyAccount(), date_from, date_to };
  });
  protected readonly list = new PagedList<GelirQuery & { customerId: string }, CustomerGelir>(
    async ({ customerId, ...query }, skip) => {
      // A full page of 10 means that more may follow. If the debts are an exact multiple of 10,
      // one more request comes back empty and ends the list.
      const rows = await this.gelirs.fetchCustomerGelirs(customerId, { ...query, skip, limit: PAGE });
      return { rows, hasMore: rows.length >= PAGE };
    },
    ({ _id }) => _id,
  );
  protected readonly debts = computed(() =>
    this.list
      .rows()
      .filter((row) => this.isInRange(row))
      .map((row) => this.asKnownNow(row)),
  );
  /**
   * Counts on the rows as the server gave them: in debts() the collected ones are already marked
   * as paid and would not be found.
   */
  private readonly collectedSince = computed(
    () => this.list.rows().filter(({ _id, is_paid }) => !is_paid && this.gelirs.collected().has(_id)).length,
  );

  protected readonly shown = signal<CustomerGelir | null>(null);
  protected readonly paying = signal<CustomerGelir | null>(null);
  /** Null again once an earlier try, or another till, has collected it: nobody shall ask for the money twice. */
  protected readonly toPay = computed(() => {
    const debt = this.paying();
    return debt && !this.gelirs.collected().has(debt._id) ? debt : null;
  });

  constructor() {
    effect(() => {
      // The query alone shall start this effect. What ask() reads of the list stays untracked, or
      // the list could set it off again.
      const query = this.query();
      untracked(() => void this.list.ask(query));
    });
    let before = 0;
    effect(() => {
      const count = this.collectedSince();
      // Only a rise is news. When a reload brings the rows as paid, the count falls, say from 2 to
      // 0, and the next collection is again a rise from 0 to 1.
      if (count > before) untracked(() => this.collected.emit());
      before = count;
    });
    // Where a page fills no screen, nobody can scroll to the next one.
    afterRenderEffect(() => {
      // Read only to be tracked: sizes are no signals, so without this new rows would not lead to
      // a new measurement.
      this.debts();
      const { scrollHeight, clientHeight } = this.rows().nativeElement;
      // A list that is not displayed measures 0 by 0 and would pass for short, loading page after
      // page unseen.
      const isShort = clientHeight > 0 && scrollHeight <= clientHeight;
      // After a failure it stops, or a server that does not answer would be asked without end.
      if (isShort && this.list.hasMore() && !this.list.failure()) untracked(() => void this.list.more());
    });
  }

  /** The server may begin its days at another hour than this till. */
  private isInRange({ closed_at }: CustomerGelir): boolean {
    const { date_from, date_to } = this.query();
    // This locale writes the local day as YYYY-MM-DD, so comparing the strings compares the days.
    // Both ends belong to the range.
    const day = new Date(closed_at).toLocaleDateString('sv-SE');
    return !date_from || !date_to || (day >= date_from && day <= date_to);
  }

  /** It may have been collected since the list was read, perhaps long after the window was closed. */
  private asKnownNow(row: CustomerGelir): CustomerGelir {
    // The row is copied and not changed, so the list keeps it as unpaid and collectedSince still
    // counts it. A row the server calls paid keeps its own time.
    const paid_at = this.gelirs.collected().get(row._id);
    return paid_at && !row.is_paid ? { ...row, is_paid: true, paid_at } : row;
  }
}
