import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { SaleGuard } from '../../checkout/sale/sale-guard';
import { MenuProduct } from '../../core/menus/menu';
import { textOf } from '../../core/records/server-record';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { countedNames } from './counted-names';

/** What is tapped while a market's customer pays: the next one has put it on the counter already. */
@Injectable({ providedIn: 'root' })
export class NextSale {
  private readonly tables = inject(TableService);
  private readonly basket = inject(BasketService);
  private readonly guard = inject(SaleGuard);
  private readonly leaving = inject(DeskLeavingService);
  private readonly toasts = inject(OrderToasts);

  private readonly queue = signal<readonly MenuProduct[]>([]);
  /** The sale during which the products were tapped. */
  private sale = { visit: 0, deskId: '' };

  readonly count = computed(() => this.queue().length);
  readonly names = computed(() =>
    countedNames(
      this.queue()
        .map(({ name }) => textOf(name))
        .filter(Boolean),
    ),
  );
  /** What is added now is for the next customer, however long this one takes to pay. */
  readonly hasBegun = computed(() => {
    const desk = this.tables.selectedTable();
    return !!desk && this.guard.phase() !== null && this.leaving.opensAnew(desk);
  });

  constructor() {
    effect(() => {
      if (!this.guard.phase()) untracked(() => this.flush());
    });
  }

  add(product: MenuProduct): void {
    this.sale = { visit: this.tables.visit(), deskId: this.tables.getSelectedTable()?._id ?? '' };
    this.queue.update((queue) => [...queue, product]);
  }

  /** The goods begin the next sale. When this one was not paid they join it, and somebody has to know that. */
  private flush(): void {
    const products = this.queue();
    if (!products.length) return;
    const names = this.names();
    this.queue.set([]);
    // Whoever went to another table, or could not open this one anew, believes them to be on a bill.
    if (this.tables.getSelectedTable()?._id !== this.sale.deskId)
      return this.toasts.always.error(
        'ORDERS_V2.ALERTS.SCANS_MISSED',
        { codes: names },
        { duration: Infinity, closeButton: true },
      );
    for (const product of products) this.basket.addToBasket(product);
    if (this.tables.visit() === this.sale.visit)
      this.toasts.always.warning('ORDERS_V2.ALERTS.NEXT_SALE_JOINED', { names });
  }
}
