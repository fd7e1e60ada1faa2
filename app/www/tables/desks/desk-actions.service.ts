import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { TimeoutError } from 'rxjs';
import { Translations } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { KuverAnswer, ZERO_KUVER_DETAIL } from '../../checks/kuver-detail';
import { LiveDesks } from '../saloons/live-desks';
import { SaloonChangesService } from '../saloons/saloon-changes.service';
import { SaloonService } from '../saloons/saloon.service';
import { Desk, DeskStatus } from '../../checks/desk';
import { DeskContests } from './desk-contests';
import { DeskLockService } from './desk-lock.service';
import { CloseOption, QUICK_CLOSE, QuickClosePlan, QuickCloseResult } from './quick-close';
import { TableService } from './table.service';

export const ORDER_SCREEN = '/orders/create2';

/** What a desk does when it is touched, wherever it is shown. */
@Injectable({ providedIn: 'root' })
export class DeskActionsService {
  private readonly saloons = inject(SaloonService);
  private readonly changes = inject(SaloonChangesService);
  private readonly live = inject(LiveDesks);
  private readonly tables = inject(TableService);
  private readonly locks = inject(DeskLockService);
  private readonly contests = inject(DeskContests);
  private readonly quickClose = inject(QUICK_CLOSE);
  private readonly settings = inject(RestSettingsService);
  private readonly permissions = inject(PermissionService);
  private readonly storage = inject(TokenStorageService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly openingDesk = signal<{ id: string; status: number } | null>(null);
  /** The desk that is being opened, with the status that it had. No other one opens meanwhile. */
  readonly opening = this.openingDesk.asReadonly();

  /** `askCovers` shows the question for the guests; its answer goes to `open`. */
  handleTap(desk: Desk, askCovers: () => void): void {
    if (this.opening()) return;
    if (desk.status === DeskStatus.held) this.refuse(desk);
    else if (desk.status === DeskStatus.ordered || desk.status === DeskStatus.printed) void this.open(desk);
    else if (desk.status !== DeskStatus.free) return;
    else if (this.settings.shouldAskKuver()) askCovers();
    else void this.open(desk, { kuver: 1, kuver_detay: ZERO_KUVER_DETAIL });
  }

  /** The covers stay on this till until the order is sent. */
  async open(desk: Desk, covers?: KuverAnswer): Promise<void> {
    if (this.opening()) return;
    this.openingDesk.set({ id: desk._id, status: desk.status });
    try {
      await this.enter(desk, covers);
    } catch (error) {
      this.sayFailed(error);
    } finally {
      this.openingDesk.set(null);
    }
  }

  resetLock(desk: Desk): Promise<void> {
    return this.locks.resetDeskLock(desk);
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

  /** A desk made for the moment goes when nothing stands on it. */
  canDeleteTemp({ temp, adisyon }: Desk): boolean {
    const items = [...adisyon.items, ...adisyon.merged_items];
    return temp && items.every((item) => item.canceled || item.deleted);
  }

  /** Whether the desk is gone. */
  async deleteTemp(desk: Desk): Promise<boolean> {
    if (!desk.room_id || !this.canDeleteTemp(desk)) return false;
    try {
      const now = await this.tables.getTable(desk._id);
      if (now && this.locks.isHeldElsewhere(now)) {
        this.contests.sayBusy();
        return false;
      }
      await this.changes.removeDesk({ _id: desk._id, saloon_id: desk.room_id });
      // Whoever has gone to another room meanwhile stays there.
      if (this.live.find(desk._id)) await this.saloons.fetchSaloon(desk.room_id);
      return true;
    } catch {
      return false; // The person has been told.
    }
  }

  /** Whether the business counts women, men and children apart. */
  kuverDetayli(): boolean {
    return !!this.storage.getRest()?.settings?.['kuver_cinsiyet_detay'];
  }

  /** The server has the last word on who works on a desk: this till may not have heard of everything. */
  private async enter(desk: Desk, covers?: KuverAnswer): Promise<void> {
    const { url } = this.router;
    let isOpen = false;
    this.tables.clearSelectedTable();
    try {
      const now = await this.tables.setSelectedTable(desk._id);
      if (!now) throw new Error('Desk not found');
      // Somebody has locked the till or gone to another screen meanwhile.
      if (this.router.url !== url) return;
      if (this.locks.isHeldElsewhere(now)) return this.contests.sayBusy();
      // A hold in one's own name is what an earlier visit has left behind.
      const before = now.status === DeskStatus.held ? desk : now;
      this.locks.markDeskAsActiveForSession(before);
      if (covers && before.status === DeskStatus.free) this.tables.patchSelectedTableAdisyon({ ...covers });
      isOpen = (await this.router.navigateByUrl(ORDER_SCREEN)) !== false;
    } finally {
      if (!isOpen) {
        this.locks.restoreDeskStatusAfterSession(desk._id);
        this.tables.clearSelectedTable();
      }
    }
  }

  /** The next tap may fare better, when this till has not heard that the desk was left. */
  private refuse(desk: Desk): void {
    this.contests.sayBusy();
    this.tables.getTable(desk._id, { silent: true }).catch(() => undefined); // The request has told.
  }

  private sayFailed(error: unknown): void {
    console.error('Desk not opened:', error);
    // A request that failed has told by itself.
    if (error instanceof HttpErrorResponse || error instanceof TimeoutError) return;
    const text = this.translations.text('ERRORS.GENERIC');
    this.toasts.error(text, { id: text });
  }
}
