import { Injectable, inject, signal } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { BillPrinting } from '../../checkout/bills/bill-printing';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { LiveDesks } from '../../tables/saloons/live-desks';

/** Prints the check for the guests, and lets go of their table: the next thing there is their money. */
@Injectable({ providedIn: 'root' })
export class BillBringing {
  private readonly bills = inject(BillPrinting);
  private readonly basket = inject(BasketService);
  private readonly tables = inject(TableService);
  private readonly live = inject(LiveDesks);
  private readonly leaving = inject(DeskLeavingService);

  private readonly printing = signal(false);
  readonly isPrinting = this.printing.asReadonly();

  async bringBill(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    const visit = this.tables.visit();
    if (!desk || this.printing()) return;
    this.printing.set(true);
    const isPrinted = await this.bills.printTest(desk).finally(() => this.printing.set(false));
    if (!isPrinted) return;
    const isStillOpen = visit === this.tables.visit();
    // With a slow printer somebody may have gone, or have the table open once more.
    const isOver = isStillOpen
      ? !this.basket.unsentItems().length
      : this.tables.getSelectedTable()?._id !== desk._id;
    if (isOver) await this.leaving.leave(this.live.find(desk._id) ?? desk, 'printed');
  }
}
