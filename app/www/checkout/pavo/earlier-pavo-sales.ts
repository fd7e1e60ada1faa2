import { Injectable, inject } from '@angular/core';
import { checkIdentity } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { getItemKeyCandidates } from '../../checks/line-flags';
import { Duties } from '../../core/duties/duties';
import { Translations } from '../../core/languages/translations';
import {
  ServerRecord,
  amountOf,
  isSet,
  listOf,
  recordOf,
  recordsOf,
  textOf,
} from '../../core/records/server-record';
import { Retries } from '../../core/requests/retries';
import { aboutMoney } from '../../core/requests/server-calls';
import { oneWindowAtATime } from '../../core/session/one-window-at-a-time';
import { momentOf } from '../../core/session/server-clock';
import { utcTime } from '../../core/records/server-time';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { keepOnDevice, readJsonFromDevice } from '../../core/storage/device-storage';
import { Toasts } from '../../core/toasts/toasts';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { TableService } from '../../tables/desks/table.service';
import type { KampoPerson } from '../campus/kampo-records';
import { Confirmation } from '../stored-payments/stored-payment';
import { NewSale, checkOn } from '../stored-payments/new-stored-payment';
import { paymentShelf } from '../stored-payments/payment-shelf';
import type { PaymentState } from '../stored-payments/payment-state';
import { SoldLine, openUnits, soldLine } from '../stored-payments/sold-units';
import { PaysMap, sumOf } from '../payment';
import { readAutoReceipt } from './auto-receipt';
import { GmpReceiptRequest } from './pavo.service';

/** Lists in which earlier versions have kept what the server had not heard of yet: sales, and receipts of platforms' orders. */
const SALES = 'pavo_gmp_pending_sales';
const RECEIPTS = 'pavo_auto_receipt_pending';
/** After that nobody knows which guests a table's check belongs to. */
const OLD_MS = 6 * 3_600_000;
/** How well this device knows the server's clock. */
const CLOCKS_DIFFER_MS = 3_000;

/** A till that was brought up to date during service still owes the books these sales. */
@Injectable({ providedIn: 'root' })
export class EarlierPavoSales {
  private readonly tables = inject(TableService);
  private readonly receipts = inject(Duties).of('receipt', readAutoReceipt);
  private readonly payments = paymentShelf();
  private readonly deskChanges = inject(DeskChangesService);
  private readonly retries = inject(Retries);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** An old entry goes once the new one is stored. Ends when somebody has answered, and says whether there was any. */
  async takeOver(): Promise<boolean> {
    if (!entries(SALES).length && !entries(RECEIPTS).length) return false;
    await this.retries.untilDone(() => oneWindowAtATime('earlier-pavo-sales', () => this.takeAll()));
    return true;
  }

  private async takeAll(): Promise<void> {
    for (const entry of entries(SALES)) if (await this.takeSale(entry)) forget(SALES, entry);
    for (const entry of entries(RECEIPTS)) if (await this.takeReceipt(entry)) forget(RECEIPTS, entry);
  }

  private async takeSale(entry: ServerRecord): Promise<boolean> {
    const desk = await this.deskOf(textOf(entry['deskId']), recordOf(entry['terminal']));
    if (desk === undefined) return false;
    const sale = saleOf(entry, desk);
    const record = sale.partial && desk ? await this.deskChanges.getDeskPayments(desk._id) : null;
    // What the server was told before may be among them.
    const paidBefore = record?.payments
      .filter(({ at }) => momentOf(at) < sale.createdAt - CLOCKS_DIFFER_MS)
      .map(({ id }) => id);
    return this.payments.keep({ ...sale, paidBefore });
  }

  private async takeReceipt(entry: ServerRecord): Promise<boolean> {
    const payload = entry['payload'] as GmpReceiptRequest;
    const label = textOf(entry['label']);
    const { desk_id: deskId, order_no: id, sicil_no, gmp_ip, pays } = payload;
    if ((await this.deskOf(deskId, { sicil_no })) === undefined) return false;
    if (isOld(entry['createdAt'])) {
      const text = this.translations.text('ORDERS_PAVO.AUTO_RECEIPT.SAVE_FAILED', { label });
      this.toasts.warning(text, { duration: Infinity, closeButton: true });
      return true;
    }
    const terminal = { sicil_no, gmp_ip };
    const about = { terminal, payIndex: Number(Object.keys(pays)[0]), amount: sumOf(pays), payload };
    return this.receipts.keep({ id, deskId, label, ...about });
  }

  /**
   * Undefined for what is another business's; fails when nobody answers. The table of an order that was closed is gone: then
   * the terminal tells whose it is.
   */
  private async deskOf(deskId: string, terminal: ServerRecord | null): Promise<Desk | null | undefined> {
    const desk = await this.tables.getTable(deskId, aboutMoney);
    const isOurs = this.settings
      .getPavoTerminals()
      .some(({ sicil_no }) => sicil_no === terminal?.['sicil_no']);
    return desk === null && !isOurs ? undefined : desk;
  }
}

function saleOf(entry: ServerRecord, desk: Desk | null): NewSale {
  const { number, tsm_no } = recordOf(entry['adisyon']) ?? {};
  const adisyon = { number: number ?? null, tsm_no: tsm_no ?? null };
  const createdAt = amountOf(entry['createdAt']);
  const orderNo = textOf(entry['orderNo']);
  const known = recordOf(entry['confirmPayload']);
  const confirmPayload = known && (known as unknown as Confirmation);
  const check = checkIdentity(desk);
  const isSame = !!check && String(check.number) === textOf(number) && check.openedAt <= createdAt;
  // What was ordered since is nothing that anybody has paid. Some of it may have been paid by this very sale.
  const items = isSame
    ? desk!.adisyon.items
        .filter(({ canceled, deleted }) => !isSet(canceled) && !isSet(deleted))
        .filter(
          (item) =>
            !(momentOf(utcTime((item as ServerRecord)['_created_at'])) > createdAt + CLOCKS_DIFFER_MS),
        )
        .map(soldLine)
    : [];
  const partOf = listOf(known?.['selected_unique_ids']).map(textOf);
  return {
    id: orderNo,
    orderNo,
    kind: 'pavo',
    state: stateOf(createdAt, !!confirmPayload),
    deskId: textOf(entry['deskId']),
    deskName: textOf(entry['deskName']),
    isTemp: !desk || checkOn(desk).isTemp,
    terminal: recordOf(entry['terminal']) ?? {},
    payAmount: amountOf(entry['payAmount']),
    originalPays: (recordOf(entry['originalPays']) ?? {}) as PaysMap,
    cariUserId: textOf(entry['cariUserId']) || null,
    partial: entry['partial'] === true,
    check: isSame ? check : textOf(number) ? { number: Number(number), openedAt: 0 } : null,
    adisyon,
    lines: partOf.length ? partOf : openUnits({ items }),
    items: partOf.length ? withUnits(items, partOf) : items,
    details: {},
    ...(known?.['kampo_kisi'] ? { kampo_kisi: known['kampo_kisi'] as KampoPerson } : {}),
    createdAt,
    // The till has told the server of it, and heard no yes.
    ...(confirmPayload && { confirmPayload, sentAt: createdAt }),
  };
}

/** The lines as they were before these units were paid: whether that was booked, the payments tell. */
const withUnits = (items: readonly SoldLine[], units: readonly string[]): SoldLine[] =>
  [...new Set(units)].flatMap((key) => {
    const line = items.find((item) => getItemKeyCandidates(item).includes(key));
    return line ? [{ ...line, count: line.count + units.filter((one) => one === key).length }] : [];
  });

function stateOf(createdAt: number, isTaken: boolean): PaymentState {
  if (isOld(createdAt))
    return { money: 'told', check: 'over', why: isTaken ? 'ADISYON_CHANGED' : 'NOT_VERIFIED' };
  return { money: isTaken ? 'sent' : 'asked', check: 'open' };
}

const isOld = (createdAt: unknown): boolean => Date.now() - amountOf(createdAt) > OLD_MS;

const entries = (key: string): ServerRecord[] => recordsOf(readJsonFromDevice(key));

function forget(key: string, entry: ServerRecord): void {
  const left = entries(key).filter((one) => JSON.stringify(one) !== JSON.stringify(entry));
  keepOnDevice(key, left.length ? JSON.stringify(left) : null);
}
