import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { Toasts } from '../../core/toasts/toasts';
import { BasketItem } from '../basket/basket-item';
import { BasketService } from '../basket/basket.service';
import { LiveDesks } from '../saloons/live-desks.service';
import { AdisyonItem, isActive } from './adisyon-item';
import { Desk, DeskStatus } from './desk';
import { DeskStatusWrites } from './desk-status-writes.service';
import { TableService } from './table.service';

/**
 * A desk that a till has open is held by it, and the other tills leave it alone. When the till lets go, the desk gets
 * the status that describes its check.
 */
@Injectable({ providedIn: 'root' })
export class DeskLockService {
  private readonly writes = inject(DeskStatusWrites);
  private readonly live = inject(LiveDesks);
  private readonly tables = inject(TableService);
  private readonly basket = inject(BasketService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** The desk as it was when this till opened it, to be given back like that. */
  private opened: Desk | null = null;

  /** Nobody waits for the server: a desk opens also when the others could not be told. */
  markDeskAsActiveForSession(desk: Desk): void {
    const lockedBy = this.storage.getPersonnel()?.email ?? '';
    const isNew = isComplete(desk) && desk.status !== DeskStatus.held;
    this.opened = isNew ? desk : null;
    if (isNew) void this.write(desk, DeskStatus.held, lockedBy, 'Failed to persist active desk status:');
    else this.live.setStatus(desk._id, DeskStatus.held, lockedBy);
  }

  /** The till leaves the desk as it found it; a free one may have got lines meanwhile. */
  restoreDeskStatusAfterSession(deskId: string): void {
    const { opened } = this;
    this.opened = null;
    if (!opened || opened._id !== deskId) return;
    const desk = [this.tables.getSelectedTable(), this.live.find(deskId)].find(
      (known) => known?._id === deskId,
    );
    const status = opened.status || this.statusOf(desk ?? opened);
    void this.write(opened, status, '', 'Failed to restore desk status:');
  }

  /** With `forceClose` the desk is free, whatever stands on its check. */
  releaseSessionLock(desk: Desk | null, { forceClose = false } = {}): void {
    if (!isComplete(desk)) return;
    const status = forceClose ? DeskStatus.free : this.statusOf(desk);
    void this.write(desk, status, '', 'Failed to release session lock:');
  }

  /** Ends when the server has answered. */
  async markDeskCheckPrinted(desk: Desk | null): Promise<void> {
    if (!isComplete(desk)) return;
    this.completeSession();
    await this.write(desk, DeskStatus.printed, '', 'Failed to mark desk check as printed:');
  }

  /** Frees a desk that another till holds, perhaps one that went away with it. */
  async resetDeskLock(desk: Desk | null): Promise<void> {
    if (!isComplete(desk)) return;
    const status = holdsLines(desk) ? DeskStatus.ordered : DeskStatus.free;
    try {
      await this.writes.write(desk, status, '', { ownToast: true });
      this.toasts.success(this.translations.text('TABLE.TABLE_SERVICE.DESK_LOCK_RESET'));
    } catch {
      this.toasts.error(this.translations.text('TABLE.TABLE_SERVICE.DESK_LOCK_RESET_FAILED'));
    }
  }

  /** The sale is over: what the desk was before no longer matters. */
  completeSession(): void {
    this.opened = null;
  }

  private statusOf(desk: Desk): number {
    const isTaken = holdsLines(desk) || this.basket.getBasketItems().some(isOwed);
    return isTaken ? DeskStatus.ordered : DeskStatus.free;
  }

  private write(desk: Desk, status: number, lockedBy: string, failure: string): Promise<void> {
    return this.writes.write(desk, status, lockedBy).catch((error: unknown) => console.warn(failure, error));
  }
}

const isComplete = (desk: Desk | null): desk is Desk => !!(desk?._id && desk.room_id && desk.name);

/** The open desk's check may hold lines of the basket that were never sent. */
const isOwed = (item: AdisyonItem | BasketItem): boolean => !item['new'] && isActive(item);

const holdsLines = ({ adisyon }: Desk): boolean =>
  [...adisyon.items, ...(adisyon.merged ? adisyon.merged_items : [])].some(isOwed);
