/*
 * Marks a desk's order as ready through the desk service and shows by toast whether that worked,
 * with one request at a time.
 */
import { Injectable, inject, signal } from '@angular/core';
import { OrderToasts } from '../basket/order-toasts';
import { Desk } from '../checks/desk';
import { TokenStorageService } from '../core/session/token-storage.service';
import { DeskChangesService } from '../tables/desks/desk-changes.service';

/** Calls an order on the pickup board. */
@Injectable({ providedIn: 'root' })
export class PickupReady {
  private readonly deskChanges = inject(DeskChangesService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(OrderToasts);

  private readonly marking = signal(false);
  readonly isMarkingReady = this.marking.asReadonly();

  async markOrderScreenReady(desk: Desk | null): Promise<void> {
    if (!desk) return this.toasts.error('ORDERS_V2.ALERTS.NO_DESK');
    // The flag goes up before anything is awaited, so a second tap during a request ends here,
    // without a toast.
    if (this.marking()) return;
    this.marking.set(true);
    try {
      const by = this.storage.getPersonnel()?.email ?? null;
      await this.deskChanges.patchDeskSiparisEkraniReady(desk._id, true, by);
      this.toasts.success('ORDERS_V2.ALERTS.MARKED_READY');
    } catch {
      this.toasts.error('ORDERS_V2.ALERTS.MARK_READY_FAILED');
    } finally {
      // Runs after a failure too: otherwise the check above would turn away each later call.
      this.marking.set(false);
    }
  }
}
