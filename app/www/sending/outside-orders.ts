import { Injectable } from '@angular/core';
import { PrintableOrderItem } from './printable-item';
import { PrinterTurn, PrinterTurns } from './printer-turns';

/** An order that these printers have not taken. */
interface Unprinted {
  readonly printers: readonly string[];
  readonly dishes: readonly string[];
  /** Once, however many printers wait for it. */
  readonly print: () => Promise<unknown>;
}

/**
 * Orders from guests' phones that this till prints, or could not print. A cook who reads of a change before the dish itself
 * makes it as it was first ordered: so at each printer a change of their dishes comes after them.
 */
@Injectable({ providedIn: 'root' })
export class OutsideOrders {
  private readonly turns = new PrinterTurns();
  private readonly unprinted = new Map<string, Unprinted>();

  /** An order is on its way to a printer. */
  begin(printer: string, items: readonly PrintableOrderItem[]): PrinterTurn {
    return this.turns.begin(printer, idsOf(items));
  }

  /** How its printing ended: `printers` have not taken it, and `print` tries once more. */
  ended(
    order: string,
    items: readonly PrintableOrderItem[],
    printers: readonly string[],
    print: () => Promise<unknown>,
  ): void {
    this.unprinted.delete(order);
    if (!printers.length) return;
    let running: Promise<unknown> | null = null;
    this.unprinted.set(order, { printers, dishes: idsOf(items), print: () => (running ??= print()) });
  }

  clear(): void {
    this.unprinted.clear();
  }

  /** Prints what has to come out before a change of these lines; null where nothing has. */
  printBefore(printer: string, changed: readonly PrintableOrderItem[]): Promise<unknown> | null {
    const ids = idsOf(changed);
    const isChanged = ({ printers, dishes }: Unprinted) =>
      printers.includes(printer) && dishes.some((id) => ids.includes(id));
    const orders = [...this.unprinted.values()].filter(isChanged);
    if (!orders.length && !this.turns.isAt(printer, ids)) return null;
    const turn = this.turns.begin(printer, ids);
    turn.end([]);
    return Promise.all([turn.before, ...orders.map(({ print }) => print())]);
  }
}

const idsOf = (items: readonly PrintableOrderItem[]): string[] => items.map(({ unique_id }) => unique_id);
