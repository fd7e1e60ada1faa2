import { Injectable, computed, inject, signal } from '@angular/core';
import { CurrencyStateService } from '../core/formats/currency-state.service';
import { Translations } from '../core/languages/translations';
import { changedFields } from '../core/records/same-record';
import { ServerRecord, amountOf, listOf, recordOf, textOf } from '../core/records/server-record';
import { ApiErrorTranslatorService, mapCandidateToKey } from '../core/requests/api-error-translator.service';
import { askAgain } from '../core/requests/retries';
import { changeKept } from '../core/records/change-kept';
import { environment } from '../core/requests/environment';
import { FailureToasts } from '../core/requests/failure-toasts';
import { CallOptions, LONG_WAIT_MS, Refusal, ServerCalls, silently } from '../core/requests/server-calls';
import { ServerAnswer, SessionOver, orNone } from '../core/requests/server-failures';
import { StillUnknown, waitForWrite } from '../core/requests/wait-for-write';
import { TokenStorageService } from '../core/session/token-storage.service';
import { Toasts } from '../core/toasts/toasts';
import { Page } from '../shell/lists/paged-list';
import { ConfirmService } from '../shell/window/confirm.service';
import { Customer, CustomerFields, CustomerType, customerName, readCustomer } from './customer';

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
  private readonly errors = inject(ApiErrorTranslatorService);
  private readonly failures = inject(FailureToasts);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly confirm = inject(ConfirmService);
  private readonly currency = inject(CurrencyStateService);

  /** Updates follow each other: each sends all of a customer, and must know what the one before has changed. */
  private updating: Promise<unknown> = Promise.resolve();
  private readonly counts = signal<ReturnType<typeof readCounts> | null>(null);

  /** Null until the server has counted. */
  readonly total = computed(() => this.counts()?.total ?? null);
  readonly total_cari_user = computed(() => this.counts()?.total_cari_user ?? null);

  /** One page, from the customer that stands `skip` places after the first; for a `PagedList`. */
  async findCustomers(query: CustomerListQuery, skip: number): Promise<Page<Customer>> {
    const { limit, platforms, search, customer_type } = { ...everybody, ...query };
    const page = Math.floor(skip / limit) + 1;
    const rest_id = this.calls.restId();
    const params = { skip, limit, search: search.trim(), customer_type, page, rest_id, platforms };
    const rows = await this.calls.get(environment.get_customers_url, params, readCustomers, silently);
    return { rows, hasMore: rows.length >= limit };
  }

  async fetchCustomerStats(): Promise<void> {
    const params = { rest_id: this.calls.restId() };
    this.counts.set(await this.calls.get(environment.get_customer_stats_url, params, readCounts, silently));
  }

  /** Null when the server does not know the customer. */
  fetchSingleCustomer(customer_id: string, options?: CallOptions): Promise<Customer | null> {
    const params = { customer_id, rest_id: this.calls.restId() };
    const read = (data: unknown) => readCustomer(recordOf(data)?.['customer'] ?? data);
    return this.calls.get(environment.get_single_customer_url, params, read, options);
  }

  /** Gives the customer as the book has it; null when the server does not say whom it has added, and nobody can tell. */
  async newCustomer(customer: CustomerFields, cari: boolean): Promise<Customer | null> {
    const added = await this.told('NEW_SUCCESS', 'SAVE_FAILED', () => this.add(customer, cari));
    this.countAgain();
    return added;
  }

  /** Lays a change over the customer as the book has it now: another till may have changed the rest. */
  updateCustomer(customer_id: string, change: (newest: Customer) => CustomerFields): Promise<Customer> {
    const update = async () => {
      let newest!: Customer;
      const read = async () => {
        const found = await this.fetchSingleCustomer(customer_id, { ownToast: true });
        if (!found) throw new Refusal({ message: 'customer not found' });
        return (newest = found);
      };
      let whole: CustomerFields = {};
      await changeKept<ServerRecord>({
        read,
        change: (now) => changedFields(now, (whole = change(now as Customer))),
        write: async () => {
          const cari = newest.customerType === 'cariUser';
          await this.send(environment.update_customer_url, {
            customer: { ...whole, _id: customer_id },
            cari,
          });
        },
      });
      return readCustomer({ ...newest, ...whole })!;
    };
    const updated = this.updating.then(() =>
      this.told('UPDATE_SUCCESS', 'UPDATE_FAILED', () => askAgain(update)),
    );
    this.updating = updated.catch(() => undefined);
    return updated;
  }

  /** Asks before, and says whether the customer is gone. */
  async deleteCustomer(customer: Customer): Promise<boolean> {
    // A check may have been closed on the account since the list was read.
    const now = await this.fetchSingleCustomer(customer._id, silently).catch(() => null);
    const debt = (now ?? customer).total_debt;
    const amount = this.currency.format(debt);
    const isSure = await this.confirm.ask({
      title: this.translations.text('CUSTOMERS.DELETE_CONFIRM', { name: customerName(customer) }),
      text: debt > 0 ? this.translations.text('CUSTOMERS.DELETE_OWES', { amount }) : undefined,
      confirm: this.translations.text('CUSTOMERS.DELETE'),
      danger: true,
    });
    return (
      isSure &&
      this.delete(customer._id).then(
        () => true,
        () => false,
      )
    );
  }

  private async delete(customer_id: string): Promise<void> {
    const deleted_by = { name: this.storage.getPersonnel()?.email ?? '' };
    await this.told('DELETE_SUCCESS', 'DELETE_FAILED', async () => {
      try {
        await this.send(environment.delete_customer_url, { customer_id, deleted_by }, readYes);
      } catch (error) {
        // The answer may have got lost, or another till was faster.
        if (!(await this.isGone(customer_id))) throw error;
      }
    });
    this.countAgain();
  }

  private async isGone(id: string): Promise<boolean> {
    try {
      return !(await this.fetchSingleCustomer(id, silently));
    } catch (error) {
      return error instanceof Refusal && mapCandidateToKey(error.message) === 'api.error.customer_not_found';
    }
  }

  private async add(customer: CustomerFields, cari: boolean): Promise<Customer | null> {
    const before = new Set((await this.findAlike(customer, cari)).map(({ _id }) => _id));
    const findAdded = async () =>
      (await this.findAlike(customer, cari)).filter(({ _id }) => !before.has(_id));
    const customerType: CustomerType = cari ? 'cariUser' : 'callerUser';
    const rest_id = this.calls.restId();
    const sent = { ...customer, rest_id, rest: rest_id };
    const { added } = await waitForWrite(
      this.send(environment.new_customer_url, { customer: sent, cari }, readNewId, LONG_WAIT_MS).then(
        (_id) => ({ added: readCustomer({ ...customer, customerType, _id }) }),
      ),
      async () => {
        const found = await findAdded();
        return found.length ? { added: onlyOne(found) } : null;
      },
    );
    return added ?? onlyOne(await findAdded().catch(() => []));
  }

  /** Those of the same number and name. */
  private async findAlike(customer: CustomerFields, cari: boolean): Promise<Customer[]> {
    const wanted = readCustomer({ ...customer, _id: 'new' })!;
    const search = wanted.tel || customerName(wanted);
    const customer_type = cari ? 'cariUser' : 'callerUser';
    const found = await orNone(this.findCustomers({ search, customer_type, limit: 50 }, 0));
    return (found?.rows ?? []).filter(
      (row) => row.tel === wanted.tel && customerName(row) === customerName(wanted),
    );
  }

  private send(
    url: string,
    content: object,
    read: (data: unknown, answer: ServerAnswer) => string = readNewId,
    waitMs?: number,
  ): Promise<string> {
    const options = { ownToast: true, waitMs };
    return this.calls.post(url, { rest_id: this.calls.restId(), ...content }, read, options);
  }

  private async told<T>(done: string, failed: string, act: () => Promise<T>): Promise<T> {
    try {
      const result = await act();
      this.toasts.success(this.translations.text(`CUSTOMERS.TOAST.${done}`));
      return result;
    } catch (error) {
      const reason = error instanceof Refusal && !(error instanceof SessionOver) && error.message;
      if (error instanceof StillUnknown)
        this.toasts.error(this.translations.text('CUSTOMERS.TOAST.SAVE_UNKNOWN'));
      else if (reason) this.toasts.error(this.errors.toMessage(error, reason));
      else this.failures.explain(`CUSTOMERS.TOAST.${failed}`, error);
      throw error;
    }
  }

  /** Nobody waits for the figures above the list. */
  private countAgain(): void {
    this.fetchCustomerStats().catch((error: unknown) => console.warn('Customers not counted:', error));
  }
}

/** Where two fit, nobody can tell which of them was added here. */
const onlyOne = (found: readonly Customer[]): Customer | null => (found.length === 1 ? found[0] : null);

const readCustomers = (data: unknown): Customer[] =>
  listOf(recordOf(data)?.['customers'])
    .map(readCustomer)
    .filter((customer) => customer !== null);

function readCounts(data: unknown) {
  const counts = recordOf(data);
  if (!counts) throw new Error('The answer holds no counts');
  return { total: amountOf(counts['total']), total_cari_user: amountOf(counts['total_cari_user']) };
}

/** Nobody is taken off the list for an answer that does not say so. */
function readYes(_: unknown, { whole }: ServerAnswer): string {
  if (whole['status'] !== true) throw new Error('The answer is no yes');
  return '';
}

function readNewId(data: unknown): string {
  const answer = recordOf(data);
  return (
    textOf(answer?.['inserted_id']) ||
    textOf(answer?.['_id']) ||
    textOf(recordOf(answer?.['customer'])?.['_id'])
  );
}
