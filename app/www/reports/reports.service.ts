/*
 * Turns calls from the report screens into server requests and hands back records that have passed
 * through a reader function. Reads go through ServerCalls with the restaurant id and a day range
 * as parameters. Writes must cope with answers that never arrive: a new expense is looked for in
 * the list, and a failed deletion is checked against the list before it counts as failed. Both
 * checks page through the same expense list that the screen reads.
 */
import { Injectable, inject } from '@angular/core';
import { isSet, listOf, recordOf } from '../core/records/server-record';
import { readTime } from '../core/records/server-time';
import { askAgain } from '../core/requests/retries';
import { environment } from '../core/requests/environment';
import { ReportDays, ReportSearch } from '../core/requests/report-search';
import { CallOptions, LONG_WAIT_MS, ServerCalls, silently } from '../core/requests/server-calls';
import { waitForWrite } from '../core/requests/wait-for-write';
import { serverNow } from '../core/session/server-clock';
import { TokenStorageService } from '../core/session/token-storage.service';
import { staffNameOf } from '../online-orders/store/staff-name';
import { Page } from '../shell/lists/paged-list';
import { DayRange } from './day-range';
import { PayLine, ReportReceipt, readReportReceipt } from './report-receipt';
import {
  Gider,
  GiderPage,
  PaysUpdate,
  ProductSalesReport,
  ReportsSummary,
  readGider,
  readGiderPage,
  readPaysUpdate,
  readProductSales,
  readSummary,
} from './report-records';

/** The screen shows by itself that it waits; the figures of a year take their time. */
const quietly: CallOptions = { silent: true, waitMs: LONG_WAIT_MS };

/** Asks the server for the figures of the business. */
@Injectable({ providedIn: 'root' })
export class ReportsService {
  private readonly calls = inject(ServerCalls);
  private readonly search = inject(ReportSearch);
  private readonly storage = inject(TokenStorageService);

  fetchSummary(range: DayRange): Promise<ReportsSummary | null> {
    return this.calls.get(environment.get_reports_summary_url, this.paramsOf(range), readSummary, quietly);
  }

  /** Pages count from 1. */
  fetchReceipts(range: DayRange, page = 1, limit = 10): Promise<Page<ReportReceipt>> {
    const params = { ...this.paramsOf(range), page, limit };
    // Rows the reader cannot make sense of come back as null and are dropped, so a page may hold
    // fewer rows than `limit` while more follow. Callers must go by `hasMore`, not by the number
    // of rows.
    const read = (data: unknown) => ({
      rows: listOf(recordOf(data)?.['items'])
        .map(readReportReceipt)
        .filter((receipt) => receipt !== null),
      hasMore: isSet(recordOf(data)?.['has_more']),
    });
    return this.calls.get(environment.get_reports_receipts_url, params, read, quietly);
  }

  /** The check as the books have it now; null when they don't show it any more. */
  async fetchReceipt({ gelir_id, closed_at }: ReportReceipt): Promise<ReportReceipt | null> {
    // The search starts from the closing time, or from the server's present time when that cannot
    // be read. It supplies the days and page to this callback, which reports the rows with the
    // same `gelir_id` and whether another page is left.
    const [receipt] = await this.search.find(readTime(closed_at) || serverNow(), async (days, page) => {
      const { rows, hasMore } = await this.fetchReceipts(days, page, 100);
      return { found: rows.filter((row) => row.gelir_id === gelir_id), hasMore };
    });
    return receipt ?? null;
  }

  /** `pays` says how the check was really paid. */
  updateReceiptPays(gelirId: string, pays: readonly PayLine[]): Promise<PaysUpdate | null> {
    const url = `${environment.update_receipt_pays_url}/${encodeURIComponent(gelirId)}/pays`;
    // Keys the amounts by payment index: lines with index 1 and amount 50, and index 3 and amount
    // 20, become { 1: 50, 3: 20 }. Should an index occur twice, the later amount wins.
    const amounts = Object.fromEntries(pays.map(({ index, amount }) => [index, amount]));
    const body = {
      rest_id: this.calls.restId(),
      pays: amounts,
      updated_by: staffNameOf(this.storage) || null,
    };
    const read = (data: unknown) => readPaysUpdate(data, pays);
    // Url and body are built outside the callback, so each patch that `askAgain` starts carries
    // identical amounts.
    return askAgain(() => this.calls.patch(url, body, read, silently));
  }

  /** Files a closed check as an electronic document, through Ticari1. */
  async createTicariOneEAdisyon(gelir_id: string): Promise<void> {
    const body = { rest_id: this.calls.restId(), gelir_id };
    // `waitMs` has to follow the spread, or a value from `silently` would replace it.
    const options = { ...silently, waitMs: LONG_WAIT_MS };
    await this.calls.post(environment.ticari_one_create_e_adisyon_url, body, () => null, options);
  }

  fetchProductSales(range: DayRange): Promise<ProductSalesReport | null> {
    const url = environment.get_reports_product_sales_url;
    return this.calls.get(url, this.paramsOf(range), readProductSales, quietly);
  }

  fetchGiders(range: DayRange, page = 1, limit = 10): Promise<GiderPage> {
    const params = { ...this.paramsOf(range), page, limit };
    return this.calls.get(environment.reports_giders_url, params, readGiderPage, quietly);
  }

  /** Writes an expense down once. It takes until the server has said or shown what became of it. */
  async addGider(gider: string, aciklama: string, fiyat: number): Promise<Gider> {
    const days = await this.search.daysSince();
    const newestGiders = async () => (await this.gidersOf(days)).items;
    // The ids must be collected before the post starts. Taken later, they could already include
    // the new expense, and `isIt` would never recognise it. If this read fails, the method rejects
    // with nothing posted.
    const before = new Set((await newestGiders()).map(({ _id }) => _id));
    const user = this.storage.getPersonnel()?.email ?? '';
    const body = { rest_id: this.calls.restId(), gider, aciklama, fiyat, user_name: user };
    const options = { ...silently, waitMs: LONG_WAIT_MS };
    // Equal content is not enough: with an older "Buz" of 10 on the list, a new "Buz" of 10
    // differs by its id alone, which is missing from `before`.
    const isIt = (one: Gider) =>
      one.gider === gider && one.aciklama === aciklama && one.fiyat === fiyat && !before.has(one._id);
    // The post is already running when `waitForWrite` gets it. The second argument looks the
    // expense up in the newest page and yields null while it isn't there.
    const saved = await waitForWrite(
      this.calls.post(environment.reports_giders_url, body, readNewGider, options),
      async () => (await newestGiders()).find(isIt) ?? null,
    );
    return { ...saved, user };
  }

  /** Fails when the expense is still there. */
  async deleteGider(gider: Gider): Promise<void> {
    const url = `${environment.reports_giders_url}/${encodeURIComponent(gider._id)}`;
    // A check that itself fails counts as "still there", so the first error is thrown on. The
    // method resolves after an error just when the list was read without finding the id.
    try {
      await this.calls.delete(url, { rest_id: this.calls.restId() }, () => null, silently);
    } catch (error) {
      // The answer may have got lost, or another till was faster.
      if (await this.isThere(gider).catch(() => true)) throw error;
    }
  }

  private async isThere({ _id, created_at }: Gider): Promise<boolean> {
    const days = await this.search.daysSince(readTime(created_at) || serverNow());
    // Ends with true at the first page holding the id, or with false after the last page; a
    // failing request rejects and leaves the decision to `deleteGider`.
    for (let page = 1; ; page++) {
      const { items, has_more } = await this.gidersOf(days, page);
      if (items.some((one) => one._id === _id)) return true;
      if (!has_more) return false;
    }
  }

  /** The newest first. */
  private gidersOf(days: ReportDays, page = 1): Promise<GiderPage> {
    const params = { ...this.paramsOf(days), page, limit: 50 };
    return this.calls.get(environment.reports_giders_url, params, readGiderPage, silently);
  }

  private paramsOf({ from, to }: DayRange) {
    return { rest_id: this.calls.restId(), date_from: from, date_to: to };
  }
}

/**
 * Throws instead of returning null, because `addGider` spreads the result into the expense it
 * returns.
 */
function readNewGider(data: unknown): Gider {
  const gider = readGider(data);
  if (!gider) throw new Error('The answer holds no expense');
  return gider;
}
