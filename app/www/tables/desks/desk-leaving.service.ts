import { Injectable, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { isActive } from '../../checks/adisyon-item';
import { Desk } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { AuthService } from '../../core/session/auth.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { DeskActionsService, ORDER_SCREEN } from './desk-actions.service';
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

/** Whoever has no network to wait for goes on to the next guests; the desk is let go of meanwhile. */
const PATIENCE_MS = 1000;

/** How a visit ended: a record that was not read since would make a paid table look taken. */
export type Leaving = 'back' | 'ordered' | 'printed' | 'paid';

/**
 * Ends the visit of a desk: gives the desk back to everybody, and takes this till on. That is the screen from which the
 * desk was opened, the lock screen, or in a market the same desk for the next customer.
 */
@Injectable({ providedIn: 'root' })
export class DeskLeavingService {
  private readonly tables = inject(TableService);
  private readonly locks = inject(DeskLockService);
  private readonly changes = inject(DeskChangesService);
  private readonly actions = inject(DeskActionsService);
  private readonly settings = inject(RestSettingsService);
  private readonly auth = inject(AuthService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly leavingDesk = signal('');
  private underWay: Promise<void> = Promise.resolve();

  /** The id of the desk that is being left, else ''. Nothing may keep its screen open. */
  readonly leaving = this.leavingDesk.asReadonly();

  /**
   * Ends when the till is where it goes next; it never fails. A desk that is no longer open here only gets its status:
   * a payment may end after its screen.
   */
  leave(desk: Desk, how: Leaving = 'back'): Promise<void> {
    if (this.tables.getSelectedTable()?._id !== desk._id) return this.giveBack(desk, how);
    if (this.leaving() !== desk._id) {
      this.leavingDesk.set(desk._id);
      this.underWay = this.end(desk, how).finally(() => this.leavingDesk.set(''));
    }
    return this.underWay;
  }

  private async end(desk: Desk, how: Leaving): Promise<void> {
    const visit = this.tables.visit();
    try {
      const locksAfterwards = how !== 'back' && this.settings.shouldLockAfterOrder();
      if (how === 'paid' && this.settings.isMarketEnabled() && !desk.temp && !locksAfterwards)
        if (await this.openAnew(desk)) return;
      await Promise.race([this.giveBack(desk, how), new Promise((done) => setTimeout(done, PATIENCE_MS))]);
      // Whoever left by the browser's own button is somewhere else already.
      if (!this.router.url.startsWith(ORDER_SCREEN)) return;
      if (locksAfterwards) await this.auth.logoutPersonnelToLogin();
      else await this.router.navigateByUrl(cameFrom());
    } catch (error) {
      console.error('The desk was left, but not its screen:', error);
    } finally {
      if (this.tables.visit() === visit) this.tables.clearSelectedTable();
    }
  }

  /** The next customer stands there already. */
  private async openAnew(desk: Desk): Promise<boolean> {
    this.locks.completeSession();
    const next = await this.tables.setSelectedTable(desk._id).catch(() => null);
    if (next) this.locks.markDeskAsActiveForSession(next);
    else this.toasts.warning(this.translations.text('ORDERS_V2.ALERTS.TABLE_REFRESH_FAILED'));
    return !!next;
  }

  private async giveBack(desk: Desk, how: Leaving): Promise<void> {
    if (how === 'printed') return this.locks.markDeskCheckPrinted(desk);
    if (how === 'ordered') return this.locks.markDeskAsOrdered(desk);
    if (how === 'paid') this.locks.completeSession();
    else if (desk.adisyon.items.some((item) => !item.canceled))
      return this.locks.restoreDeskStatusAfterSession(desk._id);
    await this.leaveEmpty(desk, how);
  }

  private async leaveEmpty(desk: Desk, how: Leaving): Promise<void> {
    this.locks.completeSession();
    // Guests may have ordered from their phones, and another till may have sent lines: who cannot look clears nothing.
    const now = await this.tables.getTable(desk._id, { silent: true, ownToast: true }).catch(() => null);
    const isEmpty = !!now && !now.adisyon.items.some(isActive) && !now.adisyon.merged_items.some(isActive);
    if (desk.temp && isEmpty && (await this.actions.deleteTemp(now))) return;
    const isOnline = ONLINE_FIELDS.some((field) => desk[field]);
    const mayClear = isEmpty && !desk.temp && !now.adisyon.merged && !isOnline && how === 'back';
    let isFree = now ? isEmpty : how === 'paid';
    if (mayClear && !this.locks.isHeldElsewhere(now))
      isFree = await this.changes.clearTable(desk._id).then(
        () => true,
        () => false,
      );
    // Whoever ordered at the last moment shall be seen: the server has refused to clear the desk.
    const last = mayClear && !isFree ? await this.tables.getTable(desk._id).catch(() => null) : now;
    this.locks.releaseSessionLock(last ?? desk, { forceClose: isFree });
  }
}

/** The screen that opened the desk says where to go back to. */
const cameFrom = (): string =>
  (history.state as { returnUrl?: unknown } | null)?.returnUrl === '/orders' ? '/orders' : '/orders/table';
