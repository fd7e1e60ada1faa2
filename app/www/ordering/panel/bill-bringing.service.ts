/*
 * Prints the selected desk's check and then leaves that desk, provided the print succeeded,
 * nothing is unsent and the same visit is still going on.
 */
import { Injectable, inject, signal } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { BillPrinting } from '../../checkout/bills/bill-printing.service';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';

/** Prints the check for the guests, and lets go of their table: the next thing there is their money. */
@Injectable({ providedIn: 'root' })
export class BillBringing {
  private readonly bills = inject(BillPrinting);
  private readonly basket = inject(BasketService);
  private readonly tables = inject(TableService);
  private readonly leaving = inject(DeskLeavingService);

  private readonly printing = signal(false);
  readonly isPrinting = this.printing.asReadonly();

  async bringBill(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    // Kept from before the wait, to tell afterwards whether the table was left or changed.
    const visit = this.tables.visit();
    if (!desk || this.printing()) return;
    this.printing.set(true);
    // The flag falls even when printing throws, or the next call would return at once.
    const isPrinted = await this.bills.printTest(desk).finally(() => this.printing.set(false));
    // Read after printing, so lines added meanwhile count too.
    const isDone = !this.basket.unsentItems().length;
    if (isPrinted && isDone && visit === this.tables.visit()) await this.leaving.leave(desk, 'printed');
  }
}
