import { Injectable, inject } from '@angular/core';
import { isActive } from '../../checks/adisyon-item';
import { checkIdentity } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { isOnlineOrderDesk } from '../../checks/platforms/platform-desk';
import { Duties } from '../../core/duties/duties';
import { Translations } from '../../core/languages/translations';
import {
  ServerRecord,
  amountOf,
  listOf,
  recordOf,
  recordsOf,
  textOf,
} from '../../core/records/server-record';
import { aboutMoney } from '../../core/requests/server-calls';
import { oneWindowAtATime } from '../../core/session/one-window-at-a-time';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { keepOnDevice, readJsonFromDevice } from '../../core/storage/device-storage';
import { Toasts } from '../../core/toasts/toasts';
import { TableService } from '../../tables/desks/table.service';
import type { KampoPerson } from '../campus/kampo-records';
import { Confirmation, DeviceSale } from '../device-sales/device-sale';
import { DeviceSaleStore } from '../device-sales/device-sale-store';
import { openUnits } from '../device-sales/sold-units';
import { PaysMap, sumOf } from '../payment';
import { readAutoReceipt } from './auto-receipt';
import { GmpReceiptRequest } from './pavo.service';

/** Lists in which earlier versions have kept what the server had not heard of yet: sales, and receipts of platforms' orders. */
const SALES = 'pavo_gmp_pending_sales';
const RECEIPTS = 'pavo_auto_receipt_pending';
/** After that nobody knows which guests a table's check belongs to. */
const OLD_MS = 6 * 3_600_000;

/** A till that was brought up to date during service still owes the books these sales. */
@Injectable({ providedIn: 'root' })
export class EarlierPavoSales {
  private readonly tables = inject(TableService);
  private readonly store = inject(DeviceSaleStore);
  private readonly receipts = inject(Duties).of('receipt', readAutoReceipt);
  private readonly storage = inject(TokenStorageService);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** An old entry goes once the new one is stored. Answers whether there was any. */
  async takeOver(): Promise<boolean> {
    if (!entries(SALES).length && !entries(RECEIPTS).length) return false;
    await oneWindowAtATime('earlier-pavo-sales', async () => {
      for (const entry of entries(SALES)) if (await this.takeSale(entry)) forget(SALES, entry);
      for (const entry of entries(RECEIPTS)) if (await this.takeReceipt(entry)) forget(RECEIPTS, entry);
    });
    return true;
  }

  private async takeSale(entry: ServerRecord): Promise<boolean> {
    const desk = await this.deskOf(textOf(entry['deskId']), recordOf(entry['terminal']));
    return desk !== undefined && this.store.leave(saleOf(entry, desk, this.storage.getRestId()));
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
   * Undefined as long as nobody answers, and for what is another business's. The table of an order that was closed is gone:
   * then the terminal tells whose it is.
   */
  private async deskOf(deskId: string, terminal: ServerRecord | null): Promise<Desk | null | undefined> {
    const desk = await this.tables.getTable(deskId, aboutMoney).catch(() => undefined);
    const isOurs = this.settings
      .getPavoTerminals()
      .some(({ sicil_no }) => sicil_no === terminal?.['sicil_no']);
    return desk === null && !isOurs ? undefined : desk;
  }
}

function saleOf(entry: ServerRecord, desk: Desk | null, rest: string): Omit<DeviceSale, 'window'> {
  const { number, tsm_no } = recordOf(entry['adisyon']) ?? {};
  const adisyon = { number: number ?? null, tsm_no: tsm_no ?? null };
  const createdAt = amountOf(entry['createdAt']);
  const known = recordOf(entry['confirmPayload']);
  const confirmPayload = known && ({ ...known, strict_adisyon: adisyon } as unknown as Confirmation);
  const check = checkIdentity(desk);
  const isSame = !!check && String(check.number) === textOf(number) && check.openedAt <= createdAt;
  const told = confirmPayload ? 'ADISYON_CHANGED' : 'NOT_VERIFIED';
  const partOf = listOf(known?.['selected_unique_ids']).map(textOf);
  return {
    orderNo: textOf(entry['orderNo']),
    kind: 'pavo',
    deskId: textOf(entry['deskId']),
    deskName: textOf(entry['deskName']),
    isTemp: !desk || !!desk.temp || isOnlineOrderDesk(desk),
    terminal: recordOf(entry['terminal']) ?? {},
    payAmount: amountOf(entry['payAmount']),
    originalPays: (recordOf(entry['originalPays']) ?? {}) as PaysMap,
    cariUserId: textOf(entry['cariUserId']) || null,
    partial: entry['partial'] === true,
    check: isSame ? check : textOf(number) ? { number: Number(number), openedAt: 0 } : null,
    adisyon,
    lines: partOf.length ? partOf : isSame ? openUnits(desk!.adisyon) : [],
    items: isSame ? desk!.adisyon.items.filter(isActive) : [],
    details: {},
    ...(known?.['kampo_kisi'] ? { kampo_kisi: known['kampo_kisi'] as KampoPerson } : {}),
    createdAt,
    rest,
    // The till has told the server of it, and heard no yes.
    ...(confirmPayload && { confirmPayload, sentAt: createdAt }),
    ...(isOld(createdAt) && { told, isCheckGone: true }),
  };
}

const isOld = (createdAt: unknown): boolean => Date.now() - amountOf(createdAt) > OLD_MS;

const entries = (key: string): ServerRecord[] => recordsOf(readJsonFromDevice(key));

function forget(key: string, entry: ServerRecord): void {
  const left = entries(key).filter((one) => JSON.stringify(one) !== JSON.stringify(entry));
  keepOnDevice(key, left.length ? JSON.stringify(left) : null);
}
