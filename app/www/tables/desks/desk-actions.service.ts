import { Injectable, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Duties } from '../../core/duties/duties';
import { Translations } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { NoAnswer, Refusal, aboutMoney, silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { KuverAnswer, ZERO_KUVER_DETAIL } from '../../checks/kuver-detail';
import { ConfirmService } from '../../shell/window/confirm.service';
import { LiveDesks } from '../saloons/live-desks';
import { SaloonChangesService } from '../saloons/saloon-changes.service';
import { SaloonService } from '../saloons/saloon.service';
import { Desk, DeskStatus } from '../../checks/desk';
import { DeskContests } from './desk-contests';
import { holdsLines, isEmptyTemp, isReserved } from './desk-farewell';
import { DeskLeavingService, ORDER_SCREEN } from './desk-leaving.service';
import { DeskLockService } from './desk-lock.service';
import { DeskNews } from './desk-news';
import { CloseOption, QUICK_CLOSE, QuickClosePlan, QuickCloseResult } from './quick-close';
import { TableService } from './table.service';

const SLOW_MS = 150;

/** What a desk does when it is touched, wherever it is shown. */
@Injectable({ providedIn: 'root' })
export class DeskActionsService {
  private readonly saloons = inject(SaloonService);
  private readonly changes = inject(SaloonChangesService);
  private readonly live = inject(LiveDesks);
  private readonly tables = inject(TableService);
  private readonly locks = inject(DeskLockService);
  private readonly news = inject(DeskNews);
  private readonly duties = inject(Duties);
  private readonly confirm = inject(ConfirmService);
  private readonly leaving = inject(DeskLeavingService);
  private readonly contests = inject(DeskContests);
  private readonly quickClose = inject(QUICK_CLOSE);
  private readonly settings = inject(RestSettingsService);
  private readonly permissions = inject(PermissionService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly openingDesk = signal<{ id: string; status: number } | null>(null);
  /** The desk that is being opened, with the status that it had. No other one opens meanwhile. */
  readonly opening = this.openingDesk.asReadonly();
  private readonly slowDesk = signal('');
  /** The id of the desk that takes its time to open. One that opens at once does without a word about it. */
  readonly openingSlowly = this.slowDesk.asReadonly();

  /** `askCovers` shows the question for the guests; its answer goes to `open`. */
  handleTap(desk: Desk, askCovers: () => void): void {
    if (this.opening()) return;
    // At a table that is only reserved nobody has counted the guests.
    const isNew = desk.status === DeskStatus.ordered && isReserved(desk);
    const status = isNew ? DeskStatus.free : desk.status;
    if (status === DeskStatus.held) void this.openHeld(desk, askCovers);
    else if (status === DeskStatus.ordered || status === DeskStatus.printed) void this.open(desk);
    else if (status !== DeskStatus.free) return;
    else if (this.settings.shouldAskKuver()) askCovers();
    else void this.open(desk, { kuver: 1, kuver_detay: ZERO_KUVER_DETAIL });
  }

  /** The covers stay on this till until the order is sent. */
  async open(desk: Pick<Desk, '_id' | 'status'>, covers?: KuverAnswer): Promise<void> {
    if (this.opening()) return;
    this.openingDesk.set({ id: desk._id, status: desk.status });
    const timer = setTimeout(() => this.slowDesk.set(desk._id), SLOW_MS);
    try {
      await this.enter(desk, covers);
    } catch (error) {
      this.sayFailed(error);
    } finally {
      clearTimeout(timer);
      this.slowDesk.set('');
      this.openingDesk.set(null);
    }
  }

  /** Whoever has the desk may be taking its money: then the person decides, and also where no other till can be asked. */
  async resetLock(desk: Desk): Promise<void> {
    const isHeard = this.news.canAsk();
    const holder = await this.news.whoHas(desk);
    const isPaying = holder?.isPaying || this.locks.takesMoneyAt(desk._id);
    const question = isPaying ? 'RESET_WHILE_PAYING' : isHeard ? '' : 'RESET_UNHEARD';
    if (question && !(await this.isSureToReset(desk, question))) return;
    // Whoever tapped the desk meanwhile has got it.
    if (this.tables.getSelectedTable()?._id !== desk._id) await this.locks.resetDeskLock(desk);
  }

  canClose(desk: Desk): boolean {
    const hasCheck = desk.status === DeskStatus.ordered || desk.status === DeskStatus.printed;
    return hasCheck && this.permissions.can('masa_kapama');
  }

  closePlan(desk: Desk): QuickClosePlan | null {
    return (this.canClose(desk) && this.quickClose?.plan(desk)) || null;
  }

  closeWith(desk: Desk, option: CloseOption): Promise<QuickCloseResult> {
    return this.quickClose?.close(desk, option.index) ?? Promise.resolve({ ok: false, message: '' });
  }

  readonly canDeleteTemp = isEmptyTemp;

  async deleteTemp(desk: Desk): Promise<void> {
    if (!desk.room_id || !this.canDeleteTemp(desk)) return;
    try {
      const now = await this.tables.getTable(desk._id);
      if (now && this.locks.isHeldElsewhere(now)) return this.contests.sayBusy(now);
      // Somebody has ordered, and this till has not heard of it.
      if (now && !this.canDeleteTemp(now)) return this.sayHasCheck();
      if (now && !(await this.mayRemove(now))) return;
      const hasArrived = async () => !(await this.tables.look(desk._id, aboutMoney)).now;
      if (now) await this.changes.removeDesk({ _id: desk._id, saloon_id: desk.room_id }, { hasArrived });
      // Whoever has gone to another room meanwhile stays there.
      if (this.live.find(desk._id)) await this.saloons.fetchSaloon(desk.room_id);
    } catch {
      // The person has been told.
    }
  }

  /** Somebody may have it open, with products that are not sent. */
  private async mayRemove(desk: Desk): Promise<boolean> {
    if (await this.news.isNobodyAt(desk)) return true;
    if (this.news.canAsk()) this.contests.sayBusy(desk);
    else this.toasts.error(this.translations.text('ERRORS.NETWORK'));
    return false;
  }

  /** Whether the business counts women, men and children apart. */
  kuverDetayli(): boolean {
    return this.settings.shouldAskKuverDetail();
  }

  /** The server has the last word on who works on a desk: this till may not have heard of everything. */
  private async enter(desk: Pick<Desk, '_id'>, covers?: KuverAnswer): Promise<void> {
    const { url } = this.router;
    this.tables.clearSelectedTable();
    // This till may still be about to empty or remove the desk that it has just left.
    await this.locks.readyToOpen(desk._id);
    const now = await this.tables.setSelectedTable(desk._id);
    // The request has told that there is no such desk any more.
    if (!now) return void this.saloons.refreshSelectedSaloonSilently();
    // Somebody has locked the till or gone to another screen meanwhile, and may be back already.
    if (this.tables.getSelectedTable()?._id !== now._id) return;
    if (this.router.url !== url) return this.tables.clearSelectedTable();
    if (this.locks.isHeldElsewhere(now)) {
      this.tables.clearSelectedTable();
      return this.contests.sayBusy(now);
    }
    this.locks.markDeskAsActiveForSession(now);
    if (covers && !holdsLines(now)) this.tables.patchSelectedTableAdisyon({ ...covers });
    try {
      // Whoever leaves the desk comes back to this screen.
      await this.router.navigateByUrl(ORDER_SCREEN, { state: { returnUrl: url } });
    } finally {
      // The way there may have ended at the lock screen, or the network went before the screen had come.
      if (!this.router.url.startsWith(ORDER_SCREEN)) await this.leaving.leave(now);
    }
  }

  /** A device may have the money of a desk that is kept held here: whoever opens it finds out. */
  private async openHeld(desk: Desk, askCovers: () => void): Promise<void> {
    const isKept = () => this.locks.isHeldByPayment(desk._id);
    if (!isKept()) {
      // A window of this till may have gone away with it, such as the one before a reload.
      const { url } = this.router;
      await this.duties.takeOver();
      await this.locks.readyToOpen(desk._id);
      if (this.router.url !== url) return;
      const now = this.live.find(desk._id);
      if (now && now.status !== DeskStatus.held) return this.handleTap(now, askCovers);
    }
    if (isKept() || !this.locks.isHeldElsewhere(desk)) return this.open(desk);
    this.contests.sayBusy(desk);
    // The next tap may fare better, when this till has not heard that the desk was left.
    this.tables.getTable(desk._id, silently).catch(() => undefined); // The tile stays as it is.
  }

  private isSureToReset(desk: Desk, question: string): Promise<boolean> {
    const text = (key: string) => this.translations.text(`TABLE.TABLE_SERVICE.${key}`, { desk: desk.name });
    return this.confirm.ask({ title: text(question), confirm: text('RESET_ANYWAY'), danger: true });
  }

  private sayHasCheck(): void {
    const description = this.translations.text('api.error.table_has_open_check');
    this.toasts.error(this.translations.text('SETTINGS.TABLE_SALOON.TOAST.TABLE_DELETE_FAILED'), {
      description,
    });
  }

  private sayFailed(error: unknown): void {
    console.error('Desk not opened:', error);
    // A request that failed has told by itself.
    if (error instanceof Refusal || error instanceof NoAnswer) return;
    const text = this.translations.text('ERRORS.GENERIC');
    this.toasts.error(text, { id: text });
  }
}
