import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { Toasts } from '../../core/toasts/toasts';
import { isActive } from '../../checks/adisyon-item';
import { LiveDesks } from '../saloons/live-desks';
import { Desk, DeskStatus } from '../../checks/desk';
import { DeskStatusWrites } from './desk-status-writes';
import { TableService } from './table.service';

/** The desk that this till has open. */
interface Hold {
  deskId: string;
  /** In whose name. The till may be locked before the desk is left, and nobody is signed in then. */
  by: string;
  /** In the page's time. */
  since: number;
  /** The desk as it was, to be given back like that; null once that no longer matters. */
  before: Desk | null;
}

/**
 * A desk that a till has open is held by it, and the other tills leave it alone. When the till lets go, the desk gets
 * the status that describes its check.
 */
@Injectable({ providedIn: 'root' })
export class DeskLockService {
  private readonly writes = inject(DeskStatusWrites);
  private readonly live = inject(LiveDesks);
  private readonly tables = inject(TableService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private hold: Hold | null = null;

  /** Nobody waits for the server: a desk opens also when the others could not be told. */
  markDeskAsActiveForSession(desk: Desk): void {
    const by = this.holderOf(desk._id);
    const isNew = isComplete(desk) && desk.status !== DeskStatus.held;
    this.hold = { deskId: desk._id, by, since: performance.now(), before: isNew ? desk : null };
    if (!isNew) return this.live.setStatus(desk._id, DeskStatus.held, by);
    this.writes
      .write(desk, DeskStatus.held, by)
      .catch((error: unknown) => console.warn('Failed to persist active desk status:', error));
  }

  heldSince(): number {
    return this.hold?.since ?? 0;
  }

  /** Somebody else works on the desk, at another till. */
  isHeldElsewhere(desk: Desk): boolean {
    return desk.status === DeskStatus.held && !isHeldBy(this.holderOf(desk._id), desk);
  }

  /** The till leaves the desk as it found it; a free one may have got lines meanwhile. */
  restoreDeskStatusAfterSession(deskId: string): void {
    const before = this.hold?.deskId === deskId ? this.hold.before : null;
    if (before)
      void this.letGo(before, before.status || this.statusOf(before), 'Failed to restore desk status:');
  }

  /** With `forceClose` the desk is free, whatever stands on its check. */
  releaseSessionLock(desk: Desk | null, { forceClose = false } = {}): void {
    if (!isComplete(desk)) return;
    const status = forceClose ? DeskStatus.free : this.statusOf(desk);
    void this.letGo(desk, status, 'Failed to release session lock:');
  }

  /** Its lines may have been sent a moment ago: no reading has to show them yet. */
  async markDeskAsOrdered(desk: Desk | null): Promise<void> {
    if (isComplete(desk)) await this.letGo(desk, DeskStatus.ordered, 'Failed to mark desk as ordered:');
  }

  /** Ends when the server has answered. */
  async markDeskCheckPrinted(desk: Desk | null): Promise<void> {
    if (isComplete(desk)) await this.letGo(desk, DeskStatus.printed, 'Failed to mark desk check as printed:');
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
    if (this.hold) this.hold = { ...this.hold, before: null };
  }

  /**
   * While the desk was open here, others may have closed it, moved its check or reset its lock to work on it. What this
   * till has heard of that may be old news, so the server is asked.
   */
  private async letGo(desk: Desk, status: number, failure: string): Promise<void> {
    const by = this.holderOf(desk._id);
    if (this.hold?.deskId === desk._id) this.hold = null;
    if (!isHeldBy(by, this.live.find(desk._id) ?? desk)) {
      const now = await this.tables.getTable(desk._id, { silent: true }).catch(() => null);
      if (now && !holdsLines(now)) status = DeskStatus.free;
      if (now?.status === status || (now?.status === DeskStatus.held && !isHeldBy(by, now))) return;
    }
    await this.writes.write(desk, status).catch((error: unknown) => console.warn(failure, error));
  }

  private holderOf(deskId: string): string {
    return this.hold?.deskId === deskId ? this.hold.by : textOf(this.storage.getPersonnel()?.email);
  }

  private statusOf(desk: Desk): number {
    const now = this.live.find(desk._id) ?? desk;
    return holdsLines(now) ? DeskStatus.ordered : DeskStatus.free;
  }
}

/** A hold without a name says nothing against this till. */
const isHeldBy = (name: string, { status, locked_by }: Desk): boolean =>
  status === DeskStatus.held && (!locked_by || locked_by === name);

const isComplete = (desk: Desk | null): desk is Desk => !!(desk?._id && desk.room_id && desk.name);

const holdsLines = ({ adisyon }: Desk): boolean =>
  (adisyon.is_summary && adisyon.total_price > 0) ||
  [...adisyon.items, ...(adisyon.merged ? adisyon.merged_items : [])].some(isActive);
