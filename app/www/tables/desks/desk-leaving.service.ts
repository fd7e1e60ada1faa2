import { Injectable, inject } from '@angular/core';
import { isActive } from '../../checks/adisyon-item';
import { Desk } from '../../checks/desk';
import { DeskActionsService } from './desk-actions.service';
import { DeskChangesService } from './desk-changes.service';
import { DeskLockService } from './desk-lock.service';
import { TableService } from './table.service';

/** What marks the order of an online platform, which the platform's own steps bring to its end. */
const ONLINE_FIELDS = [
  'notification_id',
  'is_online',
  'online_platform',
  'is_deliveryhero',
  'is_trendyol',
  'is_getir',
  'is_migrosyemek',
  'is_fuudy',
  'is_reztoran',
];

/** How a visit ended: a record that was not read since would make a paid table look taken. */
export type Leaving = 'back' | 'ordered' | 'printed' | 'paid';

/** Lets go of the desk that is open on this till: as it was, or emptied when nothing was ordered. */
@Injectable({ providedIn: 'root' })
export class DeskLeavingService {
  private readonly tables = inject(TableService);
  private readonly locks = inject(DeskLockService);
  private readonly changes = inject(DeskChangesService);
  private readonly actions = inject(DeskActionsService);

  /** The desks that are being left. */
  private readonly leaving = new Set<string>();

  /** Ends when the desk can be opened again; it never fails. */
  async leave(desk: Desk, how: Leaving = 'back'): Promise<void> {
    if (this.leaving.has(desk._id)) return;
    this.leaving.add(desk._id);
    const hasOrder = how !== 'back' || desk.adisyon.items.some((item) => !item.canceled);
    if (hasOrder) this.locks.restoreDeskStatusAfterSession(desk._id);
    else await this.leaveEmpty(desk);
    this.leaving.delete(desk._id);
    // Whoever left by the browser's own button may have opened the next desk meanwhile.
    if (this.tables.getSelectedTable()?._id === desk._id) this.tables.clearSelectedTable();
  }

  private async leaveEmpty(desk: Desk): Promise<void> {
    this.locks.completeSession();
    if (desk.temp && (await this.actions.deleteTemp(desk))) return;
    // Guests may have ordered from their phones, and another till may have sent lines: who cannot look clears nothing.
    const now = await this.tables.getTable(desk._id, { silent: true }).catch(() => null);
    const isEmpty = !!now && !now.adisyon.items.some(isActive) && !now.adisyon.merged_items.length;
    const isOnline = ONLINE_FIELDS.some((field) => desk[field]);
    if (isEmpty && !desk.temp && !now.adisyon.merged && !isOnline && !this.locks.isHeldElsewhere(now))
      await this.changes.clearTable(desk._id).catch(() => undefined); // It is released all the same.
    this.locks.releaseSessionLock(now ?? desk, { forceClose: isEmpty });
  }
}
