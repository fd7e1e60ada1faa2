import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { Checkout } from '../../checkout/checkout';
import { MenuProduct } from '../../core/menus/menu';
import { textOf } from '../../core/records/server-record';
import { TableService } from '../../tables/desks/table.service';

/** What is tapped while a market's customer pays: the next one has put it on the counter already. */
@Injectable({ providedIn: 'root' })
export class NextSale {
  private readonly tables = inject(TableService);
  private readonly basket = inject(BasketService);
  private readonly checkout = inject(Checkout);
  private readonly toasts = inject(OrderToasts);

  private readonly queue = signal<readonly MenuProduct[]>([]);
  /** The sale during which the products were tapped. */
  private sale = { visit: 0, deskId: '' };

  readonly count = computed(() => this.queue().length);
  /** "2× Tost, Çay", in the order in which they were tapped first. */
  readonly names = computed(() => {
    const counts = new Map<string, number>();
    for (const { name } of this.queue()) {
      const known = textOf(name);
      if (known) counts.set(known, (counts.get(known) ?? 0) + 1);
    }
    return [...counts].map(([name, count]) => (count > 1 ? `${count}× ${name}` : name)).join(', ');
  });

  constructor() {
    effect(() => {
      if (!this.checkout.isPaying()) untracked(() => this.flush());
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
    // The till went to other tables after the sale, and the goods with their customer.
    if (this.tables.getSelectedTable()?._id !== this.sale.deskId) return;
    for (const product of products) this.basket.addToBasket(product);
    if (this.tables.visit() === this.sale.visit)
      this.toasts.always.warning('ORDERS_V2.ALERTS.NEXT_SALE_JOINED', { names });
  }
}
