import { Injectable, computed, effect, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Desk, DeskStatus, byWhom } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { OPEN_BASKET_LINES } from '../../core/menus/open-basket-lines';
import { pauseFor } from '../../core/requests/pause-for';
import { Retries } from '../../core/requests/retries';
import { aboutMoney, silently } from '../../core/requests/server-calls';
import { Toasts } from '../../core/toasts/toasts';
import { sharedRun } from '../saloons/shared-run';
import { DeskLeavingService } from './desk-leaving.service';
import { DeskLockService } from './desk-lock.service';
import { DeskNews } from './desk-news';
import { TableService, ofVisit } from './table.service';

/** Whoever has had a desk open for longer has work on the way, and leaves only to somebody who is there. */
const EARLY_MS = 15_000;
/** Who has reset the lock of a desk gets the time to open it, and to count its guests. */
const TAKE_OVER_MS = 15_000;
const GLANCE_MS = 500;
/** Which desks are not deleted, and what to do about it, takes time to read. */
const ADVICE_MS = 15_000;

/**
 * Two tills may take a desk in the same moment, or when the word of the first one got lost. Each hears of the other, and
 * the one that the server does not name leaves again. A desk that is open here and held by nobody is held anew.
 */
@Injectable({ providedIn: 'root' })
export class DeskContests {
  private readonly tables = inject(TableService);
  private readonly locks = inject(DeskLockService);
  private readonly news = inject(DeskNews);
  private readonly leaving = inject(DeskLeavingService);
  private readonly retries = inject(Retries);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly unsentLines = inject(OPEN_BASKET_LINES);

  private readonly isTold = ofVisit(false);
  /** Whoever stays because of unsent products, an order or a payment leaves after that. */
  private readonly away = ofVisit<'' | 'asked' | 'stayed'>('');
  readonly leavesLater = computed(() => this.away() === 'stayed');

  constructor() {
    effect(() => {
      const desk = this.tables.selectedTable();
      const isHeldHere = desk?.status === DeskStatus.held && !this.locks.isHeldElsewhere(desk);
      if (desk && !isHeldHere) void this.settle();
    });
  }

  /** Settles who has the desk that is open here. */
  readonly settle = sharedRun(() =>
    this.retries.untilDone(
      () => this.decide(),
      () => this.openDesk() !== '',
    ),
  );

  sayBusy(desk: Desk): void {
    const text = this.translations.text('TABLE_SKETCH.TOAST_TABLE_BUSY', byWhom(desk));
    this.toasts.error(text, { id: text });
  }

  /**
   * Before desks are deleted: at one that the server calls held a waiter may have the first order in the hand. Where no till
   * can be asked, people may know better, and free it.
   */
  async areFree(desks: readonly Desk[]): Promise<boolean> {
    const held = desks.filter(({ status }) => status === DeskStatus.held);
    const areLeft = await Promise.all(held.map((desk) => this.news.isNobodyAt(desk)));
    const inUse = held.filter((_, i) => !areLeft[i]);
    if (!inUse.length) return true;
    const names = inUse.map(({ name }) => name).join(', ');
    const reason = this.news.canAsk() ? 'TABLES.DESKS_IN_USE' : 'TABLES.DESKS_UNHEARD';
    const text = this.translations.text(reason, { names });
    this.toasts.error(text, { id: reason, duration: ADVICE_MS });
    return false;
  }

  private async decide(): Promise<void> {
    const deskId = this.openDesk();
    let now = await this.askServer(deskId);
    if (now?.status !== DeskStatus.held && this.locks.wasReset(deskId)) {
      await this.untilTakenOver();
      now = await this.askServer(deskId);
    }
    if (!now) return this.sayGone(deskId);
    if (this.openDesk() !== deskId) return;
    if (!this.locks.isLost(now)) {
      this.isTold.set(false);
      this.away.set('');
      return this.locks.holdAnew(deskId);
    }
    if (!this.isTold()) this.sayBusy(now);
    this.isTold.set(true);
    if (this.away() || !(await this.hasToLeave(now)) || this.openDesk() !== deskId) return;
    // Whoever thinks about a question keeps nothing from being settled meanwhile.
    void this.sendAway();
  }

  /** Also once more, when nothing keeps the screen any longer. */
  async sendAway(): Promise<void> {
    const visit = this.tables.visit();
    if (!this.away()) this.away.set('asked');
    const hasLeft = await this.router.navigateByUrl('/orders/table');
    const desk = this.tables.getSelectedTable();
    if (!desk || visit !== this.tables.visit()) return;
    if (hasLeft) await this.leaving.leave(desk);
    // The desk may be this till's again.
    else if (this.away()) this.away.set('stayed');
  }

  /** The products that are not sent stay on the screen: somebody has to order them again. */
  private async sayGone(deskId: string): Promise<void> {
    const isGone = !(await this.tables.look(deskId, aboutMoney)).now;
    const desk = this.tables.getSelectedTable();
    if (!isGone || desk?._id !== deskId || this.isTold()) return;
    this.isTold.set(true);
    const hasLines = this.unsentLines() > 0;
    const text = hasLines ? 'TABLE.TABLE_SERVICE.DESK_GONE' : 'api.error.table_not_found';
    this.toasts.error(this.translations.text(text, { desk: desk.name }), {
      ...(hasLines && { duration: Infinity, closeButton: true }),
    });
    if (!hasLines) void this.sendAway();
  }

  private async hasToLeave(now: Desk): Promise<boolean> {
    if (this.locks.wasReset(now._id) || this.locks.openForMs(now._id) <= EARLY_MS) return true;
    // A phone that has slept did not hear of it. What the server has may also be the late word of a till that has gone.
    return !!(await this.news.whoHas(now));
  }

  private async untilTakenOver(): Promise<void> {
    const isTaken = () => this.tables.selectedTable()?.status === DeskStatus.held;
    for (let ms = 0; ms < TAKE_OVER_MS && !isTaken(); ms += GLANCE_MS) await pauseFor(GLANCE_MS);
  }

  /** A write of this till that is still on its way may come last, and decide. */
  private async askServer(deskId: string) {
    await this.locks.idle(deskId);
    const { now } = await this.tables.look(deskId, silently);
    return now;
  }

  /** '' when there is none, or when it is being left. */
  private openDesk(): string {
    const deskId = this.tables.getSelectedTable()?._id ?? '';
    return this.locks.isOpenHere(deskId) ? deskId : '';
  }
}
