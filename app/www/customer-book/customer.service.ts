import { Injectable, computed, inject, signal } from '@angular/core';
import { Translations } from '../core/languages/translations';
import { amountOf, listOf, recordOf, textOf } from '../core/records/server-record';
import { environment } from '../core/requests/environment';
import { FailureToasts } from '../core/requests/failure-toasts';
import { ServerCalls, silently } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { Toasts } from '../core/toasts/toasts';
import { Customer, CustomerFields, CustomerType, readCustomer } from './customer';

export interface CustomerListQuery {
  search?: string;
  customer_type?: CustomerType | 'all';
  /** Only those who came through one of these. */
  platforms?: readonly string[];
  /** How many a page brings. */
  limit?: number;
}

/** A list as it is looked through, page by page. */
interface Browsing {
  query: Required<CustomerListQuery>;
  customers: readonly Customer[];
  hasMore: boolean;
  isLoading: boolean;
}

const everybody: Required<CustomerListQuery> = { search: '', customer_type: 'all', platforms: [], limit: 10 };

/** The customer book: everybody whom the business knows by telephone, or who buys on account. */
@Injectable({ providedIn: 'root' })
export class CustomerService {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly failures = inject(FailureToasts);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly list = signal<Browsing>({
    query: everybody,
    customers: [],
    hasMore: false,
    isLoading: false,
  });
  private readonly counts = signal({ total: 0, total_cari_user: 0 });
  /** Changes with every list: an answer to an older one is nobody's any more. */
  private lists = 0;

  /** Those found so far, in the server's order. */
  readonly customers = computed(() => this.list().customers);
  readonly hasMore = computed(() => this.list().hasMore);
  readonly isLoading = computed(() => this.list().isLoading);
  readonly total = computed(() => this.counts().total);
  readonly total_cari_user = computed(() => this.counts().total_cari_user);

  /** Begins a new list, whatever is still on its way for the one before. Fails when nobody answers. */
  async getCustomers(query: CustomerListQuery = {}): Promise<void> {
    this.lists++;
    const whole = { ...everybody, ...query, search: query.search?.trim() ?? '' };
    this.list.set({ query: whole, customers: [], hasMore: true, isLoading: false });
    await this.fetchMore();
  }

  /** The next page of the same list. */
  async fetchMore(): Promise<void> {
    const { query, customers: known, hasMore, isLoading } = this.list();
    if (!hasMore || isLoading) return;
    const list = this.lists;
    const { limit } = query;
    const page = Math.floor(known.length / limit) + 1;
    const params = { skip: known.length, ...query, page, rest_id: this.calls.restId() };
    const change = (patch: Partial<Browsing>) => {
      if (list === this.lists) this.list.update((now) => ({ ...now, ...patch }));
    };
    change({ isLoading: true });
    try {
      const found = await this.calls.get(environment.get_customers_url, params, readCustomers, silently);
      // Somebody may have been added meanwhile, and moved the others down.
      const ids = new Set(known.map(({ _id }) => _id));
      const customers = [...known, ...found.filter(({ _id }) => !ids.has(_id))];
      change({ customers, hasMore: found.length >= limit });
    } finally {
      change({ isLoading: false });
    }
  }

  async fetchCustomerStats(): Promise<void> {
    const params = { rest_id: this.calls.restId() };
    this.counts.set(await this.calls.get(environment.get_customer_stats_url, params, readCounts, silently));
  }

  /** Null when the server does not know the customer. */
  fetchSingleCustomer(customer_id: string): Promise<Customer | null> {
    const params = { customer_id, rest_id: this.calls.restId() };
    return this.calls.get(environment.get_single_customer_url, params, (data) =>
      readCustomer(recordOf(data)?.['customer'] ?? data),
    );
  }

  /** Gives the new customer's id. */
  async newCustomer(customer: CustomerFields, cari: boolean): Promise<string> {
    const id = await this.save(
      environment.new_customer_url,
      { customer, cari },
      'NEW_SUCCESS',
      'SAVE_FAILED',
    );
    this.countAgain();
    return id;
  }

  /** Fields that are not given stay as they are. */
  async updateCustomer(customer: CustomerFields & { _id: string }, cari: boolean): Promise<void> {
    await this.save(environment.update_customer_url, { customer, cari }, 'UPDATE_SUCCESS', 'UPDATE_FAILED');
    this.list.update((list) => ({
      ...list,
      customers: list.customers.map((one) =>
        one._id === customer._id ? (readCustomer({ ...one, ...customer }) ?? one) : one,
      ),
    }));
  }

  async deleteCustomer(customer_id: string): Promise<void> {
    const deleted_by = { name: this.storage.getPersonnel()?.email ?? '' };
    const body = { customer_id, deleted_by };
    await this.save(environment.delete_customer_url, body, 'DELETE_SUCCESS', 'DELETE_FAILED');
    this.list.update((list) => ({
      ...list,
      customers: list.customers.filter(({ _id }) => _id !== customer_id),
    }));
    this.countAgain();
  }

  private async save(url: string, content: object, done: string, failed: string): Promise<string> {
    try {
      const body = { rest_id: this.calls.restId(), ...content };
      const id = await this.calls.post(url, body, readNewId, { ownToast: true });
      this.toasts.success(this.translations.text(`CUSTOMERS.TOAST.${done}`));
      return id;
    } catch (error) {
      this.failures.explain(`CUSTOMERS.TOAST.${failed}`, error);
      throw error;
    }
  }

  /** Nobody waits for the figures above the list. */
  private countAgain(): void {
    this.fetchCustomerStats().catch((error: unknown) => console.warn('Customers not counted:', error));
  }
}

const readCustomers = (data: unknown): Customer[] =>
  listOf(recordOf(data)?.['customers'])
    .map(readCustomer)
    .filter((customer) => customer !== null);

function readCounts(data: unknown) {
  const counts = recordOf(data);
  return { total: amountOf(counts?.['total']), total_cari_user: amountOf(counts?.['total_cari_user']) };
}

function readNewId(data: unknown): string {
  const answer = recordOf(data);
  return (
    textOf(answer?.['inserted_id']) ||
    textOf(answer?.['_id']) ||
    textOf(recordOf(answer?.['customer'])?.['_id'])
  );
}
