import { Injectable, computed, effect, inject, untracked } from '@angular/core';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { Duties } from '../../core/duties/duties';
import { SaleGuard } from '../sale/sale-guard';
import { PosPaying } from '../sale/pos-paying';
import { StoredPayment, isOfDebt, isOpenSale } from './stored-payment';
import { paymentShelf } from './payment-shelf';

/** Keeps tables to this till as long as a device may have their money: other tills and guests with a phone have to wait. */
@Injectable({ providedIn: 'root' })
export class DesksBeingPaid {
  private readonly duties = inject(Duties);
  private readonly payments = paymentShelf();
  private readonly guard = inject(SaleGuard);
  private readonly locks = inject(DeskLockService);
  private readonly posPaying = inject(PosPaying);

  /** Cash is booked in a moment: nobody else comes to the table as long as somebody waits for that. */
  private readonly inDoubt = computed(() =>
    this.payments
      .own()
      .filter(holdsDesk)
      .filter(({ kind, deskId }) => kind !== 'hand' || !this.guard.isBusy(deskId)),
  );
  private readonly wanted = computed(() => [...new Set(this.inDoubt().map(deskOf))], {
    equal: (a, b) => a.join() === b.join(),
  });
  private readonly held = new Map<string, () => void>();

  constructor() {
    effect(() => {
      const wanted = this.wanted();
      untracked(() => this.follow(wanted));
    });
  }

  /** Lets go of what a window of before has held for nothing. */
  async resume(): Promise<void> {
    await this.duties.takeOver();
    // Another one may be about to take over what holds them.
    const wanted = this.payments.everywhere().filter(holdsDesk).map(deskOf);
    for (const deskId of this.locks.keptDesks()) if (!wanted.includes(deskId)) this.locks.letGo(deskId);
  }

  /** The session is over, and the tables stay held for the next one. */
  stop(): void {
    for (const end of this.held.values()) end();
    this.held.clear();
  }

  private follow(wanted: readonly string[]): void {
    for (const deskId of wanted.filter((id) => !this.held.has(id))) {
      const { promise, resolve } = Promise.withResolvers<void>();
      this.held.set(deskId, resolve);
      this.locks.keepHeld(deskId, this.inDoubt().find((sale) => sale.deskId === deskId)?.staff);
      void this.posPaying.during(deskId, () => promise);
    }
    for (const [deskId, end] of this.held) {
      if (wanted.includes(deskId)) continue;
      this.held.delete(deskId);
      end();
      this.locks.letGo(deskId);
    }
  }
}

const holdsDesk = (sale: StoredPayment): boolean => isOpenSale(sale) && !!sale.deskId && !isOfDebt(sale);

const deskOf = ({ deskId }: { deskId: string }): string => deskId;
