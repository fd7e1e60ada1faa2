import { Injectable, computed, inject, signal } from '@angular/core';
import { Translations } from '../core/languages/translations';
import { amountOf, listOf, recordOf, textOf } from '../core/records/server-record';
import { environment } from '../core/requests/environment';
import { FailureToasts } from '../core/requests/failure-toasts';
import { ServerCalls, silently } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { Toasts } from '../core/toasts/toasts';
import { Page } from '../shell/lists/paged-list';
import { Customer, CustomerFields, CustomerType, readCustomer } from './customer';

export interface CustomerListQuery {
  search?: string;
  customer_type?: CustomerType | 'all';
  /** Only those who came through one of these. */
  platforms?: readonly string[];
  /** How many a page brings. */
  limit?: number;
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

  private readonly counts = signal({ total: 0, total_cari_user: 0 });

  readonly total = computed(() => this.counts().total);
  readonly total_cari_user = computed(() => this.counts().total_cari_user);

  /** One page, from the customer that stands `skip` places after the first; for a `PagedList`. */
  async findCustomers(query: CustomerListQuery, skip: number): Promise<Page<Customer>> {
    const { limit, ...rest } = { ...everybody, ...query };
    const page = Math.floor(skip / limit) + 1;
    const params = { skip, limit, ...rest, search: rest.search.trim(), page, rest_id: this.calls.restId() };
    const rows = await this.calls.get(environment.get_customers_url, params, readCustomers, silently);
    return { rows, hasMore: rows.length >= limit };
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
  }

  async deleteCustomer(customer_id: string): Promise<void> {
    const deleted_by = { name: this.storage.getPersonnel()?.email ?? '' };
    const body = { customer_id, deleted_by };
    await this.save(environment.delete_customer_url, body, 'DELETE_SUCCESS', 'DELETE_FAILED');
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
