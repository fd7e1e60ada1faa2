import { Injectable, inject } from '@angular/core';
import { CheckTotals } from '../basket/check-totals.service';
import { OrderToasts } from '../basket/order-toasts';
import { isActive } from '../checks/adisyon-item';
import { Desk } from '../checks/desk';
import { isDemoId } from '../core/demo/demo-mode';
import { PermissionService } from '../core/permissions/permission.service';
import { DeskLeavingService } from '../tables/desks/desk-leaving.service';
import { TableService } from '../tables/desks/table.service';
import { Payment, PaymentOutcome } from './payment';
import { PAYMENT_ROADS } from './payment-roads';
import { SaleGuard } from './sale-guard.service';

const silently = { silent: true, ownToast: true };

/** From the tap that pays a desk to the free table. */
@Injectable({ providedIn: 'root' })
export class Checkout {
  private readonly roads = inject(PAYMENT_ROADS);
  private readonly guard = inject(SaleGuard);
  private readonly tables = inject(TableService);
  private readonly totals = inject(CheckTotals);
  private readonly leaving = inject(DeskLeavingService);
  private readonly permissions = inject(PermissionService);
  private readonly toasts = inject(OrderToasts);

  /** The open desk is being paid: no other payment begins, and its screen stays. */
  readonly isPaying = this.guard.saleBusy;

  /** One tap pays all that the open desk owes. */
  async payDeskWithPavoCheck(methodIndex: number): Promise<void> {
    const desk = this.tables.getSelectedTable();
    const sum = this.totals.remainingTotal();
    if (desk)
      await this.pay(desk, { from: 'quick', pays: { [methodIndex]: sum }, sum, part: null, accountId: '' });
  }

  /**
   * Answers whether the money is booked, as soon as that is known; the till goes where it goes next meanwhile. After a no
   * the person has been told why.
   */
  async pay(desk: Desk, payment: Payment): Promise<boolean> {
    if (!this.mayPay(desk)) return false;
    const { promise: isPaid, resolve: tell } = Promise.withResolvers<boolean>();
    const visit = this.tables.visit();
    void this.guard
      .run(desk._id, async (sale) => {
        const road = this.roads.find((each) => each.takes(payment, desk))!;
        const outcome = await road.pay(payment, sale, desk);
        tell(outcome !== 'kept');
        await this.conclude(desk, outcome, visit);
      })
      .catch((error: unknown) => console.error('A payment ended with a fault:', error))
      .finally(() => tell(false));
    return isPaid;
  }

  private async conclude(desk: Desk, outcome: PaymentOutcome, visit: number): Promise<void> {
    if (outcome === 'kept') return;
    const isOpenAnew = visit !== this.tables.visit() && this.tables.getSelectedTable()?._id === desk._id;
    if (outcome === 'paid' && !isOpenAnew) return this.leaving.leave(desk, 'paid');
    // Somebody else may have paid the other lines. Whoever has opened the desk again sees what is left.
    const now = await this.tables.getTable(desk._id, silently).catch(() => null);
    if (now && !isOpenAnew && !now.adisyon.items.some(isActive)) await this.leaving.leave(now, 'paid');
  }

  private mayPay({ _id }: Desk): boolean {
    if (isDemoId(_id)) this.toasts.info('THEME_EDITOR.DEMO_BLOCKED');
    else if (!this.permissions.can('masa_kapama')) this.toasts.error('COMMON.NO_PERMISSION');
    else return true;
    return false;
  }
}
