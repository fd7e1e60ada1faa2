import { Injectable, inject } from '@angular/core';
import { isSet, listOf, recordOf } from '../core/records/server-record';
import { environment } from '../core/requests/environment';
import { CallOptions, ServerCalls } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { staffNameOf } from '../online-orders/store/staff-name';
import { Page } from '../shell/lists/paged-list';
import { DayRange, presetRange } from './day-range';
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

/** The screen shows by itself that it waits. */
const quietly: CallOptions = { silent: true };

/** Asks the server for the figures of the business. */
@Injectable({ providedIn: 'root' })
export class ReportsService {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  /** The expenses that were written down from here. */
  private readonly ownGiders = new Set<string>();

  fetchSummary(range: DayRange): Promise<ReportsSummary | null> {
    return this.calls.get(environment.get_reports_summary_url, this.paramsOf(range), readSummary, quietly);
  }

  /** Pages count from 1. */
  fetchReceipts(range: DayRange, page = 1, limit = 10): Promise<Page<ReportReceipt>> {
    const params = { ...this.paramsOf(range), page, limit };
    const read = (data: unknown) => ({
      rows: listOf(recordOf(data)?.['items'])
        .map(readReportReceipt)
        .filter((receipt) => receipt !== null),
      hasMore: isSet(recordOf(data)?.['has_more']),
    });
    return this.calls.get(environment.get_reports_receipts_url, params, read, quietly);
  }

  /** `pays` says how the check was really paid. */
  updateReceiptPays(gelirId: string, pays: readonly PayLine[]): Promise<PaysUpdate | null> {
    const url = `${environment.update_receipt_pays_url}/${encodeURIComponent(gelirId)}/pays`;
    const amounts = Object.fromEntries(pays.map(({ index, amount }) => [index, amount]));
    const body = {
      rest_id: this.calls.restId(),
      pays: amounts,
      updated_by: staffNameOf(this.storage) || null,
    };
    const read = (data: unknown) => readPaysUpdate(data, pays);
    return this.calls.patch(url, body, read, { silent: true, ownToast: true });
  }

  /** Files a closed check as an electronic document, through Ticari1. */
  async createTicariOneEAdisyon(gelir_id: string): Promise<void> {
    const body = { rest_id: this.calls.restId(), gelir_id };
    const options = { silent: true, ownToast: true };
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

  async addGider(gider: string, aciklama: string, fiyat: number): Promise<Gider | null> {
    const user_name = this.storage.getPersonnel()?.email ?? '';
    const body = { rest_id: this.calls.restId(), gider, aciklama, fiyat, user_name };
    const options = { silent: true, ownToast: true };
    const saved = await this.calls.post(environment.reports_giders_url, body, readGider, options);
    if (saved) this.ownGiders.add(saved._id);
    return saved && { ...saved, user: user_name };
  }

  /** One that was written down within the last minutes, with these very words, and of which nobody here has heard. */
  async findNewGider(gider: string, aciklama: string, fiyat: number): Promise<Gider | null> {
    // The business may be in another day than this device.
    const [{ from }, { to }] = [-1, 1].map((days) =>
      presetRange('today', new Date(Date.now() + days * 86_400_000)),
    );
    const { items } = await this.fetchGiders({ from, to });
    const isNew = ({ created_at }: Gider) => Math.abs(Date.now() - Date.parse(created_at)) < 180_000;
    const isSame = (one: Gider) =>
      one.gider === gider && one.aciklama === aciklama && one.fiyat === fiyat && isNew(one);
    const found = items.find((one) => isSame(one) && !this.ownGiders.has(one._id));
    if (found) this.ownGiders.add(found._id);
    return found ?? null;
  }

  async deleteGider(id: string): Promise<void> {
    const url = `${environment.reports_giders_url}/${encodeURIComponent(id)}`;
    await this.calls.delete(url, { rest_id: this.calls.restId() }, () => null);
  }

  private paramsOf({ from, to }: DayRange) {
    return { rest_id: this.calls.restId(), date_from: from, date_to: to };
  }
}
