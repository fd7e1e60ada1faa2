import { Injectable, inject, signal } from '@angular/core';
import { withEntry } from '../core/records/changed-copies';
import { listOf, recordOf, textOf } from '../core/records/server-record';
import { environment } from '../core/requests/environment';
import { LONG_WAIT_MS, ServerCalls, silently } from '../core/requests/server-calls';
import { ServerAnswer } from '../core/requests/server-failures';
import { CustomerGelir, GelirPay, readCustomerGelir } from './customer-gelir';

export interface GelirQuery {
  skip?: number;
  limit?: number;
  /** Only what was closed on the account. */
  cari_only?: boolean;
  /** Days, such as 2026-03-31. */
  date_from?: string;
  date_to?: string;
}

const PAGE = 50;
const DAY_MS = 86_400_000;

/** What customers had, and what they still owe for it. */
@Injectable({ providedIn: 'root' })
export class CustomerGelirs {
  private readonly calls = inject(ServerCalls);
  private readonly paid = signal<ReadonlyMap<string, string>>(new Map());

  /** Debts that this till knows to be paid, with the time: a list that was read before shows them as open. */
  readonly collected = this.paid.asReadonly();

  /** The latest first. */
  async fetchCustomerGelirs(
    customer_id: string,
    { skip = 0, limit = 10, cari_only = false, date_from, date_to }: GelirQuery = {},
    options = {},
  ): Promise<CustomerGelir[]> {
    const days = { ...(date_from && { date_from }), ...(date_to && { date_to }) };
    const params = { customer_id, rest_id: this.calls.restId(), skip, limit, cari_only, ...days };
    const gelirs = await this.calls.get(environment.get_customer_gelirs_url, params, readGelirs, options);
    for (const { _id, is_paid, paid_at } of gelirs) if (is_paid) this.wasCollected(_id, paid_at);
    return gelirs;
  }

  /** Whether nobody has collected the debt yet, at no till. */
  async isOwed(customerId: string, gelirId: string, closedAt: unknown): Promise<boolean> {
    const days = daysAround(Date.parse(textOf(closedAt)));
    for (let skip = 0; ; skip += PAGE) {
      const page = { skip, limit: PAGE, cari_only: true, ...days };
      const gelirs = await this.fetchCustomerGelirs(customerId, page, silently);
      const found = gelirs.find(({ _id }) => _id === gelirId);
      if (found || gelirs.length < PAGE) return !found?.is_paid;
    }
  }

  /** Has the server write down that a debt is paid, and who took the money. */
  async payGelir(gelir_id: string, payments: readonly GelirPay[], name = ''): Promise<void> {
    const body = { gelir_id, rest_id: this.calls.restId(), payments, ...(name && { closed_by: { name } }) };
    const options = { ...silently, waitMs: LONG_WAIT_MS };
    const paidAt = await this.calls.post(environment.pay_gelir_url, body, readPaidAt, options);
    this.wasCollected(gelir_id, paidAt);
  }

  wasCollected(gelirId: string, paidAt = ''): void {
    if (this.paid().has(gelirId)) return;
    this.paid.update((paid) => withEntry(paid, gelirId, paidAt || new Date().toISOString()));
  }
}

/** The server may begin its days at another hour than this till. */
function daysAround(time: number): Pick<GelirQuery, 'date_from' | 'date_to'> {
  if (isNaN(time)) return {};
  const day = (away: number) => new Date(time + away * DAY_MS).toISOString().slice(0, 10);
  return { date_from: day(-1), date_to: day(1) };
}

const readPaidAt = (data: unknown, { whole }: ServerAnswer): string =>
  textOf(recordOf(data)?.['paid_at']) || textOf(whole['paid_at']);

const readGelirs = (data: unknown): CustomerGelir[] =>
  listOf(recordOf(data)?.['gelirs'])
    .map(readCustomerGelir)
    .filter((gelir) => gelir !== null);
