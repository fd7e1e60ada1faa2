import { Injectable, inject } from '@angular/core';
import { Desk, DeskStatus } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { environment } from '../../core/requests/environment';
import { NoAnswer, Refusal, ServerCalls, silently } from '../../core/requests/server-calls';
import { SessionOver } from '../../core/requests/server-failures';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { showLife, thisWindow } from '../../core/session/window-life';
import { Toasts } from '../../core/toasts/toasts';
import { Retries } from '../retries';
import { LiveDesks } from '../saloons/live-desks';
import { SaloonChangesService } from '../saloons/saloon-changes.service';
import { SaloonService } from '../saloons/saloon.service';
import { DeskChangesService } from './desk-changes.service';
import { DeskDuty, inheritDuties, keepDuties } from './desk-duties';
import { Leaving, holdsLines, nextStep, statusAfter } from './desk-farewell';
import { DeskNews, Unheard } from './desk-news';
import { TableService } from './table.service';

/** How long a write may still arrive that got no answer; with a broken connection it is on no way any more. */
const MAY_ARRIVE_MS = 60_000;
const MAY_ARRIVE_BROKEN_MS = 10_000;
const LOOK_EVERY_MS = 5_000;
/** A record that is not right after so many steps needs time. */
const MOST_STEPS = 5;
const MOST_REFUSALS = 3;

/**
 * A desk that a till has open is held by it, and the other tills leave it alone. When the till lets go, the desk gets the
 * status that describes its check. Each desk has one duty here at most, which is carried out until the server's record
 * says so: however long the network is away, and also after the pages were loaded anew.
 */
@Injectable({ providedIn: 'root' })
export class DeskLockService {
  private readonly calls = inject(ServerCalls);
  private readonly live = inject(LiveDesks);
  private readonly news = inject(DeskNews);
  private readonly tables = inject(TableService);
  private readonly saloons = inject(SaloonService);
  private readonly changes = inject(DeskChangesService);
  private readonly saloonChanges = inject(SaloonChangesService);
  private readonly storage = inject(TokenStorageService);
  private readonly retries = inject(Retries);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly duties = new Map<string, DeskDuty>();
  /** The last request about each desk: a slow one must not undo what followed it. */
  private readonly requests = new Map<string, Promise<unknown>>();
  /** By desk: another till that says that it has it, in the same name. The server knows no more than names. */
  private readonly rivals = new Map<string, string>();
  private readonly watched = new WeakSet<DeskDuty>();
  private openedAt = 0;

  constructor() {
    showLife();
  }

  /** Nobody waits for the server: a desk opens also when the others could not be told. */
  markDeskAsActiveForSession(desk: Desk): void {
    const by = textOf(this.storage.getPersonnel()?.email);
    const before = desk.status === DeskStatus.held ? this.duties.get(desk._id)?.before : desk.status;
    this.take(desk._id, { by, how: null, before: before ?? DeskStatus.free });
    this.openedAt = performance.now();
    this.holdAnew(desk._id, desk);
  }

  /** Writes and tells once more who has the open desk. `desk` has just been read, and nobody held it. */
  holdAnew(deskId: string, desk?: Desk): void {
    const duty = this.duties.get(deskId);
    if (!duty || duty.how) return;
    this.rivals.delete(deskId);
    const settled = this.settle(duty, desk);
    this.live.setStatus(deskId, DeskStatus.held, duty.by ?? '', settled);
    void settled.then(() => this.watch(duty));
  }

  /**
   * Nobody but this till may take the desk's money until `letGo`: it stays held when its screen is left, and after a reload.
   * A desk that is not open here is held from now on.
   */
  keepHeld(deskId: string): void {
    let duty = this.duties.get(deskId);
    if (!duty || duty.how) {
      const by = duty?.by ?? textOf(this.storage.getPersonnel()?.email);
      const before = duty?.before ?? this.live.find(deskId)?.status ?? DeskStatus.ordered;
      duty = this.take(deskId, { by, how: null, before });
      duty.leftAs = 'back';
      this.holdAnew(deskId);
    }
    duty.isKept = true;
    this.keep();
  }

  /** The desks that are kept held, here or by the window of before. */
  keptDesks(): string[] {
    return [...this.duties.values()].filter(({ isKept }) => isKept).map(({ deskId }) => deskId);
  }

  letGo(deskId: string): void {
    const duty = this.duties.get(deskId);
    if (!duty?.isKept) return;
    duty.isKept = false;
    this.keep();
    const desk = this.live.find(deskId);
    if (duty.leftAs && desk) this.release(desk, duty.leftAs);
    else if (duty.leftAs) this.settleLeft(this.take(deskId, { ...duty, how: duty.leftAs }));
  }

  /** Gives the desk back to everybody, in the background. */
  release(desk: Desk, how: Leaving): void {
    const current = this.duties.get(desk._id);
    if (current?.isKept) {
      current.leftAs = how;
      return this.keep();
    }
    const { by = null, before = DeskStatus.free } = current ?? {};
    const duty = this.take(desk._id, { by, how, before });
    // The screen changes first, and shows at once what the desk becomes.
    const settled = pauseFor().then(() => this.settle(duty));
    const status = how === 'paid' ? DeskStatus.free : statusAfter(desk, { how, before });
    this.live.setStatus(desk._id, status, '', settled);
    void settled.then(() => this.watch(duty));
  }

  /** Frees a desk that another till holds, perhaps one that went away with it. */
  async resetDeskLock({ _id }: Desk): Promise<void> {
    const duty = this.take(_id, { by: null, how: 'back', before: DeskStatus.free, isStatusOnly: true });
    duty.isKept = false;
    this.rivals.delete(_id);
    let isTold = true;
    try {
      const { now } = await this.tables.look(_id, silently);
      duty.by = now?.locked_by ?? null;
      await this.inTurn(duty, () => this.giveBack(duty)).catch((error: unknown) => {
        if (!(error instanceof Unheard)) throw error;
        isTold = false;
      });
      this.toasts.success(this.translations.text('TABLE.TABLE_SERVICE.DESK_LOCK_RESET'));
    } catch {
      duty.by = null;
      this.toasts.error(this.translations.text('TABLE.TABLE_SERVICE.DESK_LOCK_RESET_FAILED'));
    }
    if (!isTold) await this.settle(duty);
    await this.watch(duty);
  }

  /** The desk is open here and nobody has begun to give it back. */
  isOpenHere(deskId: string): boolean {
    return this.duties.get(deskId)?.how === null;
  }

  /** Somebody else works on the desk, at another till. A hold in one's own name that was not made here is that too. */
  isHeldElsewhere({ _id, status, locked_by }: Desk): boolean {
    const by = this.duties.get(_id)?.by ?? null;
    const isOwn = by !== null && !this.rivals.has(_id) && (!locked_by || locked_by === by);
    return status === DeskStatus.held && !isOwn;
  }

  /** Held is what the others see of a desk that is open here. */
  statusBefore({ _id, status }: Desk): number {
    return this.duties.get(_id)?.before ?? status;
  }

  /** Since when the open desk is open, in the page's time. */
  openSince(): number {
    return this.openedAt;
  }

  /** The server names neither of two tills in one name: both come to the same end by their ids. */
  outranksRival({ _id, locked_by }: Desk): boolean {
    return locked_by === this.duties.get(_id)?.by && thisWindow < (this.rivals.get(_id) ?? '');
  }

  /** What another till says of a desk. */
  heard(deskId: string, status: number, lockedBy: string, till: string): void {
    const isRival = status === DeskStatus.held && lockedBy === this.duties.get(deskId)?.by;
    if (isRival && till) this.rivals.set(deskId, till);
    else this.rivals.delete(deskId);
  }

  /** Ends when nothing about the desk is on its way from here. */
  async idle(deskId: string): Promise<void> {
    await this.requests.get(deskId);
  }

  /** Goes on with what this window, before its last session ended, and windows that no longer live have left undone. */
  async resume(): Promise<void> {
    const restId = this.storage.getRestId();
    const inherited = restId ? await inheritDuties(restId) : [];
    for (const duty of inherited.filter(({ deskId }) => !this.duties.has(deskId))) {
      if (duty.isKept) duty.leftAs = 'back';
      else duty.how ??= 'back';
      this.duties.set(duty.deskId, duty);
      this.settleLeft(duty);
    }
    if (inherited.length) this.keep();
  }

  /** The session is over. What is left to be done stays written down. */
  stop(): void {
    this.duties.clear();
  }

  private settleLeft(duty: DeskDuty): void {
    void this.settle(duty).then(() => this.watch(duty));
  }

  private take(
    deskId: string,
    { by, how, before, isStatusOnly }: Pick<DeskDuty, 'by' | 'how' | 'before' | 'isStatusOnly'>,
  ): DeskDuty {
    const { heldAt, isHoldInDoubt, isKept, doubtUntil = 0 } = this.duties.get(deskId) ?? {};
    const restId = this.storage.getRestId();
    const what = { by, how, before, isStatusOnly };
    const duty: DeskDuty = { deskId, restId, heldAt, isHoldInDoubt, isKept, doubtUntil, ...what };
    this.duties.set(deskId, duty);
    this.keep();
    return duty;
  }

  private settle(duty: DeskDuty, desk?: Desk): Promise<void> {
    let justRead = desk;
    let refusals = 0;
    const isCurrent = () => this.isCurrent(duty);
    return this.retries.untilDone(async () => {
      try {
        await this.inTurn(duty, () => (duty.how ? this.giveBack(duty) : this.hold(duty, justRead)));
      } catch (error) {
        justRead = undefined;
        if (!isNo(error) || ++refusals < MOST_REFUSALS) throw error;
      }
    }, isCurrent);
  }

  private async hold(duty: DeskDuty, justRead?: Desk): Promise<void> {
    const { now, asked } = justRead
      ? { now: justRead, asked: this.live.ask() }
      : await this.tables.look(duty.deskId, silently);
    if (!now || (!justRead && this.isHeldElsewhere(now))) return this.leaveToOthers(now, asked);
    const by = duty.by ?? '';
    if (justRead || now.status !== DeskStatus.held) await this.write(now, DeskStatus.held, by);
    const current = this.duties.get(duty.deskId);
    if (current) current.heldAt = this.live.ask();
    this.news.tell(now, DeskStatus.held, by, asked);
  }

  private async giveBack(duty: DeskDuty): Promise<void> {
    for (let steps = 0; this.isCurrent(duty) && duty.how; steps++) {
      const isOver = this.isHoldOver(duty);
      const { now, asked } = await this.tables.look(duty.deskId, silently);
      if (isOver || (now?.status !== DeskStatus.held && !duty.isHoldInDoubt)) duty.by = null;
      if (!now || this.isHeldElsewhere(now)) return this.leaveToOthers(now, asked);
      if (duty.how === 'paid') await this.changes.clearNotes(now);
      const { how, before, isStatusOnly } = duty;
      const step = nextStep(now, { how, before, isStatusOnly });
      if (step === null) {
        this.news.tell(now, now.status, now.locked_by, asked);
        // From now on others decide, except about lines that have not arrived.
        if (how !== 'ordered' || holdsLines(now)) Object.assign(duty, { how: 'back', before: now.status });
        return;
      }
      if (steps === MOST_STEPS) throw new Error('The desk does not become what it should be');
      if (step === 'remove') await this.remove(now);
      else if (step === 'clear') await this.clear(duty);
      else {
        await this.write(now, step, '');
        this.holdIsOver(duty);
        this.news.tell(now, step, '', asked);
      }
    }
  }

  /** Some reading has shown the desk without the hold: the next one in this name is another till's. */
  private isHoldOver({ deskId, by, heldAt, isHoldInDoubt }: DeskDuty): boolean {
    const news = this.live.newsOf(deskId);
    if (!news || news.isPublic || news.since === Infinity) return false;
    // The hold itself, of which the others could not be told.
    if (news.status === DeskStatus.held && news.locked_by === by) return false;
    return !isHoldInDoubt && heldAt !== undefined && news.since > heldAt;
  }

  /** A write or an order that got no answer may arrive long after this till has given it up. */
  private async watch(duty: DeskDuty): Promise<void> {
    if (this.watched.has(duty)) return;
    this.watched.add(duty);
    const orderMayArrive = duty.how === 'ordered' ? Date.now() + MAY_ARRIVE_MS : 0;
    const isWaiting = () => Date.now() < (duty.how === 'ordered' ? orderMayArrive : duty.doubtUntil);
    while (this.isCurrent(duty) && isWaiting()) {
      await this.retries.pause(LOOK_EVERY_MS);
      await this.settle(duty);
    }
    if (duty.how === 'ordered') {
      duty.how = 'back';
      await this.settle(duty);
    }
    this.watched.delete(duty);
    if (!this.isCurrent(duty) || !duty.how) return;
    this.duties.delete(duty.deskId);
    this.keep();
  }

  private async remove({ _id, room_id }: Desk): Promise<void> {
    const desk = { _id, saloon_id: room_id };
    await this.doubting(_id, this.saloonChanges.removeDesk(desk, { isByTheWay: true }));
  }

  /** The server refuses when somebody has ordered meanwhile, which the next look shows. */
  private async clear(duty: DeskDuty): Promise<void> {
    await this.doubting(duty.deskId, this.changes.clearTable(duty.deskId)).then(
      () => this.holdIsOver(duty),
      (error: unknown) => {
        if (!isNo(error)) throw error;
      },
    );
    duty.isStatusOnly = true;
  }

  /** The server has taken the desk back: the next hold in this name is another till's. */
  private holdIsOver(duty: DeskDuty): void {
    if (!duty.isHoldInDoubt) duty.by = null;
  }

  private async write({ _id, name, room_id, temp }: Desk, status: number, lockedBy: string): Promise<void> {
    const rest = this.calls.restId();
    const table = { _id, name, status, rest, rest_id: rest, room_id, temp, locked_by: lockedBy || null };
    const body = { rest_id: rest, saloon_id: room_id, table };
    const request = this.calls.post(environment.save_table_url, body, () => undefined, silently);
    await this.doubting(_id, request, status === DeskStatus.held);
  }

  private async doubting(deskId: string, request: Promise<void>, isHold = false): Promise<void> {
    try {
      await request;
    } catch (error) {
      const duty = this.duties.get(deskId);
      if (duty && error instanceof NoAnswer) {
        duty.doubtUntil = Date.now() + (error.connectionBroke ? MAY_ARRIVE_BROKEN_MS : MAY_ARRIVE_MS);
        duty.isHoldInDoubt ||= isHold;
        this.keep();
      }
      throw error;
    }
  }

  /** Another till has the desk by now, or has removed it. */
  private leaveToOthers(now: Desk | null, asked: number): void {
    if (now) this.news.learn(now, asked);
    else void this.saloons.refreshSelectedSaloonSilently();
  }

  private inTurn(duty: DeskDuty, task: () => Promise<void>): Promise<void> {
    const previous = this.requests.get(duty.deskId) ?? Promise.resolve();
    const request = previous.then(() => (this.isCurrent(duty) ? task() : undefined));
    const ended = request.catch(() => undefined);
    this.requests.set(duty.deskId, ended);
    void ended.then(() => {
      if (this.requests.get(duty.deskId) === ended) this.requests.delete(duty.deskId);
    });
    return request;
  }

  private isCurrent(duty: DeskDuty): boolean {
    return this.duties.get(duty.deskId) === duty;
  }

  private keep(): void {
    keepDuties([...this.duties.values()]);
  }
}

/** The end of a session is no answer to what was asked. */
const isNo = (error: unknown): boolean => error instanceof Refusal && !(error instanceof SessionOver);
