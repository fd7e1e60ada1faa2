import { Injectable, inject, signal } from '@angular/core';
import { environment } from '../../core/requests/environment';
import { BasketService } from '../../basket/basket.service';
import { Adisyon, patchAdisyon } from '../../checks/adisyon';
import { resolveDeskBasketItems } from '../../checks/desk-basket-items';
import { LiveDesks } from '../saloons/live-desks';
import { TableCalls } from '../table-calls';
import { Desk, readDesk } from '../../checks/desk';

/** The desk that is open on this till, with its lines in the basket. */
@Injectable({ providedIn: 'root' })
export class TableService {
  private readonly calls = inject(TableCalls);
  private readonly live = inject(LiveDesks);
  private readonly basket = inject(BasketService);

  private readonly table = signal<Desk | null>(null);
  /** The desk that is open or being opened. Answers about any other one come too late to show. */
  private openId = '';
  /** When the questions left whose answers the desk and the basket show. */
  private tableAsked = 0;
  private basketAsked = 0;
  /** The guests at the open desk, of whom the server learns with the first order. */
  private guests: Partial<Adisyon> = {};

  readonly selectedTable = this.table.asReadonly();

  getSelectedTable(): Desk | null {
    return this.table();
  }

  /** Null when the server has no such desk. The tiles follow every answer. */
  async getTable(deskId: string, { silent = false } = {}): Promise<Desk | null> {
    if (!deskId) throw new Error('Desk id not found');
    const asked = this.live.ask();
    const answer = await this.calls.read(environment.get_desk_url, { desk_id: deskId }, { silent });
    const desk = answer.status ? readDesk(answer.data) : null;
    if (desk) return this.live.merge(desk, asked);
    console.warn('Invalid desk data, returning none:', answer.message);
    return null;
  }

  /** Opens a desk on this till. */
  async setSelectedTable(deskId: string): Promise<Desk | null> {
    this.openId = deskId;
    this.guests = {};
    this.tableAsked = this.basketAsked = this.live.ask();
    let desk: Desk | null = null;
    try {
      desk = await this.refreshSelectedTable(deskId);
      return desk;
    } finally {
      if (!desk && this.openId === deskId) this.openId = this.table()?._id ?? '';
    }
  }

  /** Reads the open desk anew. Its saved lines take the place of all lines in the basket. */
  async refreshSelectedTable(deskId: string, options?: { silent: boolean }): Promise<Desk | null> {
    const asked = this.live.ask();
    const desk = await this.getTable(deskId, options);
    if (desk && deskId === this.openId && asked > this.basketAsked) {
      this.basketAsked = asked;
      this.basket.setBasketItems(resolveDeskBasketItems(desk.adisyon));
    }
    this.show(desk, asked);
    return desk;
  }

  /** Reads the open desk anew and leaves the basket alone, with what was not sent yet. */
  async refreshSelectedTableMetaOnly(deskId: string): Promise<Desk | null> {
    const asked = this.live.ask();
    const desk = await this.getTable(deskId);
    this.show(desk, asked);
    return desk;
  }

  /** Changes the check of the open desk on this till only. */
  patchSelectedTableAdisyon(patch: Partial<Adisyon>): void {
    const desk = this.table();
    if (!desk) return;
    const adisyon = patchAdisyon(desk.adisyon, patch);
    this.guests = { kuver: adisyon.kuver, kuver_detay: adisyon.kuver_detay };
    this.table.set({ ...desk, adisyon });
    this.live.patch(desk._id, { adisyon });
  }

  clearSelectedTable(): void {
    this.basket.clearBasket();
    this.resetState();
  }

  resetState(): void {
    this.openId = '';
    this.table.set(null);
  }

  private show(desk: Desk | null, asked: number): void {
    if (!desk || desk._id !== this.openId || asked <= this.tableAsked) return;
    this.tableAsked = asked;
    const adisyon = desk.adisyon.kuver ? desk.adisyon : { ...desk.adisyon, ...this.guests };
    this.table.set({ ...desk, adisyon });
  }
}
