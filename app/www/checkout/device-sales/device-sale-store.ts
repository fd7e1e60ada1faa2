import { Injectable, inject, signal } from '@angular/core';
import { listOf, recordOf, textOf } from '../../core/records/server-record';
import { oneWindowAtATime } from '../../core/session/one-window-at-a-time';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { isWindowAlive, thisWindow } from '../../core/session/window-life';
import { keepOnDevice, keysOnDevice, readJsonFromDevice } from '../../core/storage/device-storage';
import { Confirmation, DeviceSale, isOverSale } from './device-sale';

const KEY = 'kavro_device_sale_';

/**
 * The device sales that this window looks after. Each stands on the device under a key of its own, so that two windows
 * never write over each other.
 */
@Injectable({ providedIn: 'root' })
export class DeviceSaleStore {
  private readonly storage = inject(TokenStorageService);
  private readonly own = signal<readonly DeviceSale[]>([]);
  readonly sales = this.own.asReadonly();

  /** Takes the place of one with the same order number. */
  keep(sale: DeviceSale): void {
    if (!keepOnDevice(KEY + sale.orderNo, JSON.stringify(sale)))
      console.warn('[GMP] bekleyen satış kaydı yazılamadı; sayfa kapanırsa bu satış için kurtarma yok');
    this.own.update((sales) => [...sales.filter(({ orderNo }) => orderNo !== sale.orderNo), sale]);
  }

  /** For whichever window takes it over. False when the device had no room for it. */
  leave(sale: Omit<DeviceSale, 'window'>): boolean {
    return keepOnDevice(KEY + sale.orderNo, JSON.stringify({ ...sale, window: '' }));
  }

  /** The changed sale; undefined when it was settled meanwhile. */
  change(orderNo: string, patch: Partial<DeviceSale>): DeviceSale | undefined {
    const sale = this.find(orderNo);
    if (!sale) return undefined;
    const changed = { ...sale, ...patch };
    this.keep(changed);
    return changed;
  }

  /** What the device has said after the end of the session that asked. Some devices do not say it twice. */
  leaveWord(orderNo: string, confirmPayload: Confirmation): void {
    const sale = storedSales().find((one) => one.orderNo === orderNo && one.window === thisWindow);
    if (sale) keepOnDevice(KEY + orderNo, JSON.stringify({ ...sale, confirmPayload }));
  }

  drop(orderNo: string): void {
    keepOnDevice(KEY + orderNo, null);
    this.own.update((sales) => sales.filter((sale) => sale.orderNo !== orderNo));
  }

  find(orderNo: string): DeviceSale | undefined {
    return this.own().find((sale) => sale.orderNo === orderNo);
  }

  /** The sales of windows that are gone belong to this one from now on. Gives those that are new here. */
  async takeOver(): Promise<DeviceSale[]> {
    const others = () =>
      storedSales().filter(({ rest, orderNo }) => rest === this.storage.getRestId() && !this.find(orderNo));
    if (!others().length) return [];
    return oneWindowAtATime('device-sales', async () => {
      const left: DeviceSale[] = [];
      for (const sale of others()) if (await isLeft(sale)) left.push({ ...sale, window: thisWindow });
      for (const sale of left) this.keep(sale);
      return left;
    });
  }

  /** Another window of this browser is at work on a sale of the desk. One of earlier guests is in nobody's way. */
  isElsewhere(deskId: string): boolean {
    return storedSales().some(
      (sale) => sale.deskId === deskId && sale.window !== thisWindow && !isOverSale(sale),
    );
  }

  /** The next session may be another business's. What stands on the device waits for this one. */
  forgetSession(): void {
    this.own.set([]);
  }
}

const isLeft = async ({ window }: DeviceSale): Promise<boolean> =>
  window === thisWindow || !(await isWindowAlive(window));

function storedSales(): DeviceSale[] {
  return keysOnDevice(KEY)
    .map(readSale)
    .filter((sale) => sale !== null);
}

/** Without its device nobody can ask about a sale. Earlier versions knew its check by the number alone. */
function readSale(key: string): DeviceSale | null {
  const sale = recordOf(readJsonFromDevice(key));
  const isWhole = sale && textOf(sale['orderNo']) && recordOf(sale['terminal']);
  if (!isWhole) return null;
  const number = Number(recordOf(sale['adisyon'])?.['number']);
  const check = number ? { number, openedAt: 0 } : null;
  return { check, ...sale, lines: listOf(sale['lines']) } as unknown as DeviceSale;
}
