import { Injectable, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Desk, DeskStatus } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { AuthService } from '../../core/session/auth.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { CustomerDisplayService } from '../../customer-display/customer-display.service';
import { DeskChangesService } from './desk-changes.service';
import { Leaving } from './desk-farewell';
import { DeskLockService } from './desk-lock.service';
import { PLATFORM_DESKS } from './platform-desks';
import { TableService } from './table.service';

export const ORDER_SCREEN = '/orders/create2';

/**
 * Ends the visit of a desk: gives the desk back to everybody, and takes this till on. That is the screen from which the
 * desk was opened, the lock screen, or in a market the same desk for the next customer.
 */
@Injectable({ providedIn: 'root' })
export class DeskLeavingService {
  private readonly tables = inject(TableService);
  private readonly locks = inject(DeskLockService);
  private readonly changes = inject(DeskChangesService);
  private readonly settings = inject(RestSettingsService);
  private readonly auth = inject(AuthService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly display = inject(CustomerDisplayService);
  private readonly platforms = inject(PLATFORM_DESKS);

  private readonly leavingDesk = signal('');
  private underWay: Promise<void> = Promise.resolve();

  /** The id of the desk that is being left, else ''. Nothing may keep its screen open. */
  readonly leaving = this.leavingDesk.asReadonly();

  /**
   * Ends when the till is where it goes next; it never fails. A desk that is no longer open here only gets its status:
   * a payment may end after its screen.
   */
  leave(desk: Desk, how: Leaving = 'back'): Promise<void> {
    if (how === 'paid') this.platforms.paid(desk);
    if (this.tables.getSelectedTable()?._id !== desk._id) {
      this.locks.release(desk, how);
      return Promise.resolve();
    }
    if (this.leaving() !== desk._id) {
      if (how === 'paid') this.display.showThanksAfterPayment();
      this.leavingDesk.set(desk._id);
      this.underWay = this.end(desk, how).finally(() => this.leavingDesk.set(''));
    }
    return this.underWay;
  }

  /** In a market a paid desk stays for the next customer, unless somebody else may be the next at the till. */
  opensAnew({ temp }: Desk): boolean {
    return this.settings.isMarketEnabled() && !temp && !this.settings.shouldLockAfterOrder();
  }

  private async end(desk: Desk, how: Leaving): Promise<void> {
    // Whoever left by the browser's own button is somewhere else already.
    const isOnScreen = () => this.router.url.startsWith(ORDER_SCREEN);
    const isOpen = () => this.tables.getSelectedTable()?._id === desk._id;
    const locksAfterwards = how !== 'back' && this.settings.shouldLockAfterOrder();
    const isMarket = how === 'paid' && this.opensAnew(desk);
    if (isMarket && (await this.openAnew(desk, () => isOnScreen() && isOpen()))) return;
    const visit = this.tables.visit();
    this.locks.release(desk, how);
    if (!isOpen()) return;
    try {
      if (isOnScreen() && locksAfterwards) await this.auth.logoutPersonnelToLogin();
      else if (isOnScreen()) await this.router.navigateByUrl(cameFrom());
    } catch (error) {
      console.error('The desk was left, but not its screen:', error);
    }
    if (this.tables.visit() === visit) this.tables.clearSelectedTable();
  }

  /** The next customer stands there already. */
  private async openAnew(desk: Desk, isHere: () => boolean): Promise<boolean> {
    if (!isHere()) return false;
    const next = await this.tables.setSelectedTable(desk._id, { ownToast: true }).catch(() => null);
    // The cashier may have gone while the desk was read: nobody would ever let go of it again.
    if (!isHere()) return false;
    if (next && !this.locks.isHeldElsewhere(next)) {
      this.locks.markDeskAsActiveForSession({ ...next, status: DeskStatus.free });
      void this.changes.clearNotes(next);
      return true;
    }
    this.toasts.warning(this.translations.text('ORDERS_V2.ALERTS.TABLE_REFRESH_FAILED'));
    return false;
  }
}

/** The screen that opened the desk says where to go back to. */
export const cameFrom = (): string =>
  (history.state as { returnUrl?: unknown } | null)?.returnUrl === '/orders' ? '/orders' : '/orders/table';
