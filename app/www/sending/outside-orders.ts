import { Injectable } from '@angular/core';
import { PrintableOrderItem } from './printable-item';

interface OutsideOrder {
  readonly ids: ReadonlySet<string>;
  readonly print: () => Promise<unknown>;
}

/** Orders from guests' phones that are on their way to a printer here, or that none has taken. */
@Injectable({ providedIn: 'root' })
export class OutsideOrders {
  private readonly unprinted = new Map<string, OutsideOrder>();

  /** `print` ends when its printers have taken it, or have failed. */
  add(order: string, items: readonly PrintableOrderItem[], print: () => Promise<unknown>): void {
    this.unprinted.set(order, { ids: new Set(items.map(({ unique_id }) => unique_id)), print });
  }

  remove(order: string): void {
    this.unprinted.delete(order);
  }

  clear(): void {
    this.unprinted.clear();
  }

  /** A cook who reads of a change before the dish itself makes it as it was first ordered. */
  async printBefore(changes: readonly PrintableOrderItem[]): Promise<void> {
    const isChanged = ({ ids }: OutsideOrder) => changes.some(({ unique_id }) => ids.has(unique_id));
    await Promise.all([...this.unprinted.values()].filter(isChanged).map(({ print }) => print()));
  }
}
