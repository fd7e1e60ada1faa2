import { Injectable, inject } from '@angular/core';
import { Desk, DeskStatus } from '../../checks/desk';
import { DutyHeir } from '../../core/duties/duties';
import { Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { MAY_ARRIVE_BROKEN_MS, MAY_ARRIVE_MS } from '../../core/requests/may-arrive';
import { pauseFor } from '../../core/requests/pause-for';
import { isRealNo } from '../../core/requests/real-no';
import { Retries } from '../../core/requests/retries';
import { NoAnswer, ServerCalls, aboutMoney, silently } from '../../core/requests/server-calls';
import { serverNow } from '../../core/session/server-clock';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { thisWindow } from '../../core/session/window-life';
import { Toasts } from '../../core/toasts/toasts';
import { LiveDesks } from '../saloons/live-desks';
import { SaloonChangesService } from '../saloons/saloon-changes.service';
import { SaloonService } from '../saloons/saloon.service';
import { DeskChangesService } from './desk-changes.service';
import { Leaving, statusAfter } from './desk-farewell';
import { MoneyDueBack } from './money-due-back';
import { DeskNews, HeldDesk, Unheard } from './desk-news';
import {
  Doubt,
  Rival,
  TableLock,
  afterSilence,
  agreed,
  beingPaid,
  doubted,
  forgetting,
  givenBack,
  heard,
  heldAnew,
  holds,
  isHeldElsewhere,
  isLeftToColleague,
  isLost,
  isOthers,
  left,
  looked,
  mayArrive,
  nextStep,
  notAlone,
  opened,
  orderedSince,
  resetting,
  waitsForCertainty,
  withoutDoubt,
} from './table-lock';
import { TableLocks, Turn } from './table-locks';
import { TableService } from './table.service';

const LOOK_EVERY_MS = 5_000;
/** So long somebody who has tapped a desk waits for what this till still has to do about it. */
const PATIENCE_MS = 1_000;
/** A record that is not right after so many steps needs time. */
const MOST_STEPS = 5;

/** A till that has gone away says nothing for so long, and neither does one of which nobody has heard. */
const LISTENS_MS = 3_000;
/** Without a channel nobody can be asked: then what a window has left behind goes back after this time. */
const SPEECHLESS_MS = 60_000;

/**
 * A desk that a till has open is held by it, and the other tills leave it alone. When the till lets go, the desk gets the
 * status that describes its check. What this window wants of a desk is carried out until the server's record says so:
 * however long the network is away, and also after the pages were loaded anew.
 */
@Injectable({ providedIn: 'root' })
export class DeskLockService implements DutyHeir {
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
  private readonly locks = inject(TableLocks);
  private readonly dueBack = inject(MoneyDueBack);

  /** The last request about each desk: a slow one must not undo what followed it. */
  private readonly requests = new Map<string, Promise<unknown>>();
  private readonly watched = new WeakSet<Turn>();
  /** The desks whose money is taken in this window. */
  private readonly paying = new Set<string>();
  /** By desk: the check as it was printed here, until the desk is left. */
  private readonly bills = new Map<string, Desk>();

  /** Nobody waits for the server: a desk opens also when the others could not be told. */
  markDeskAsActiveForSession(desk: Desk): void {
    const lock = this.locks.of(desk._id);
    const before = (desk.status === DeskStatus.held ? lock.wish?.before : desk.status) ?? DeskStatus.free;
    this.hold(desk._id, opened(lock, { by: this.staff(), before, since: serverNow(), desk }), desk);
  }

  /** Writes and tells once more who has the open desk. Nobody else does. */
  holdAnew(deskId: string): void {
    const lock = this.locks.of(deskId);
    if (holds(lock)) this.hold(deskId, heldAnew(lock));
  }

  /**
   * Nobody but this till may take the desk's money until `letGo`: it stays held when its screen is left, and after a reload.
   * A desk that is not open here is held from now on, in the name of whoever began the payment: after a reload nobody has
   * unlocked the till yet.
   */
  keepHeld(deskId: string, staff = this.staff()): void {
    const lock = this.locks.of(deskId);
    if (holds(lock)) return this.locks.change(deskId, beingPaid);
    // Somebody has freed it all the same.
    if (lock.wish?.payment || this.locks.wasFreed(deskId)) return;
    const by = lock.seen.own ?? staff;
    const before = lock.wish?.before ?? this.live.find(deskId)?.status ?? DeskStatus.ordered;
    this.hold(deskId, left(beingPaid(opened(lock, { by, before, since: serverNow() })), 'back', now()));
  }

  /** The desks whose payments are in doubt, here or in the window of before. */
  keptDesks(): string[] {
    const ids = this.locks.open().map(({ deskId }) => deskId);
    return ids.filter((deskId) => this.locks.of(deskId).wish?.payment);
  }

  /** A device may have its money: whoever opens the desk here finds out. */
  isHeldByPayment(deskId: string): boolean {
    return this.locks.of(deskId).wish?.payment === 'holds';
  }

  letGo(deskId: string): void {
    const { wish } = this.locks.of(deskId);
    if (!wish?.payment) return;
    this.locks.change(deskId, (lock) => ({ ...lock, wish: { ...wish, payment: null } }));
    // One that was freed may be somebody else's by now: its tile stays as it is.
    const desk = wish.payment === 'holds' ? this.live.find(deskId) : null;
    if (wish.how) this.giveBack(deskId, wish.how, desk);
  }

  billPrinted(desk: Desk): void {
    // Whoever has left it meanwhile has given it back already, and the bill says nothing about the next visit.
    if (this.locks.of(desk._id).wish?.how === null) this.bills.set(desk._id, desk);
  }

  /** A guest has ordered, and nobody had the desk open: its printed check lacks these lines. */
  orderedSincePrinted(desk: Desk, lines: readonly string[]): void {
    const lock = this.locks.of(desk._id);
    if (holds(lock)) return;
    void this.carryOut(this.locks.begin(desk._id, orderedSince(lock, desk, lines, now())));
  }

  /** Gives the desk back to everybody, in the background. */
  release(desk: Desk, how: Leaving): void {
    const bill = this.bills.get(desk._id);
    this.bills.delete(desk._id);
    if (!this.storage.getRestId()) return this.locks.leaveToNext(desk._id, how);
    const lock = left(this.locks.of(desk._id), how, { ...now(), bill });
    if (holds(lock)) this.locks.change(desk._id, () => lock);
    else this.giveBack(desk._id, how, desk, bill);
  }

  /** Frees a desk that another till holds, perhaps one that went away with it. */
  async resetDeskLock({ _id, locked_by }: Desk): Promise<void> {
    const wasOwed = !!this.locks.turnOf(_id);
    const before = this.locks.of(_id);
    // Should this window end meanwhile, the next one has to know whose hold it gives back.
    const turn = this.locks.begin(_id, resetting(before, locked_by || null, now()));
    const outcome = await this.reset(turn).catch((error: unknown) =>
      error instanceof Unheard ? 'unheard' : 'failed',
    );
    const isFailed = outcome === 'failed';
    const text = isFailed ? 'DESK_LOCK_RESET_FAILED' : 'DESK_LOCK_RESET';
    this.toasts[isFailed ? 'error' : 'success'](this.translations.text(`TABLE.TABLE_SERVICE.${text}`));
    if (!this.locks.isCurrent(turn)) return;
    const { doubt } = this.locks.of(_id);
    // What this window still owed the desk it owes as before.
    if (isFailed && wasOwed) return this.carryOut(this.locks.begin(_id, { ...before, doubt }));
    this.locks.change(_id, (lock) => (isFailed ? givenBack(lock) : forgetting(lock)));
    if (outcome === 'unheard') await this.settle(turn);
    await this.watch(turn);
  }

  /** Another till asks. False when this window has nothing to do with the desk. */
  answer(deskId: string): boolean {
    const lock = this.locks.of(deskId);
    if (holds(lock)) this.news.sayWhoHas(this.placeOf(deskId), lock.wish?.since, this.takesMoneyAt(deskId));
    return holds(lock);
  }

  takesMoneyAt(deskId: string): boolean {
    return !!this.locks.of(deskId).wish?.payment || this.paying.has(deskId);
  }

  notePaying(deskId: string, isPaying: boolean): void {
    if (isPaying) this.paying.add(deskId);
    else this.paying.delete(deskId);
  }

  /** The desk is open here and nobody has begun to give it back. */
  isOpenHere(deskId: string): boolean {
    return this.locks.of(deskId).wish?.how === null;
  }

  isHeldElsewhere(desk: Desk): boolean {
    return isHeldElsewhere(this.locks.of(desk._id), desk);
  }

  /** Held is what the others see of a desk that is open here. */
  statusBefore({ _id, status }: Desk): number {
    return this.locks.of(_id).wish?.before ?? status;
  }

  /** For how long the desk has been open here. */
  openForMs(deskId: string): number {
    return serverNow() - (this.locks.of(deskId).wish?.since ?? 0);
  }

  /** Somebody has reset the lock of the desk that is open here. */
  wasReset(deskId: string): boolean {
    return this.locks.of(deskId).seen.isReset;
  }

  /** Another till has the desk. What was begun here can be sent or left, but the money is that till's to take. */
  isLost(desk: Desk): boolean {
    return isLost(this.locks.of(desk._id), desk, thisWindow);
  }

  /** What another till says of a desk. */
  heard(deskId: string, status: Pick<Desk, 'status' | 'locked_by'>, rival: Rival): void {
    if (status.status === DeskStatus.held && rival.till) this.news.holderSaid(deskId, rival);
    this.locks.change(deskId, (lock) => heard(lock, status, rival));
  }

  /** Ends when nothing about the desk is on its way from here. */
  async idle(deskId: string): Promise<void> {
    await this.requests.get(deskId);
  }

  /** The same for whoever wants to open the desk. A request that hangs keeps nobody waiting, unless it may remove the desk. */
  async readyToOpen(deskId: string): Promise<void> {
    const isWaitedFor = !!this.live.find(deskId)?.temp;
    await Promise.race([this.idle(deskId), ...(isWaitedFor ? [] : [pauseFor(PATIENCE_MS)])]);
  }

  /** Windows that are gone have left these behind, and this one before its last session ended. */
  inherited(ids: readonly string[]): void {
    for (const id of ids) {
      const known = this.locks.open();
      const turn = this.locks.inherit(id);
      if (turn) void (known.includes(turn) ? this.watch(turn) : this.takeUp(turn));
    }
  }

  /** Before somebody signs out here: nobody could open these desks before the next sign-in. Where money is in doubt they stay. */
  async giveBackAll(): Promise<void> {
    const turns = this.locks.seize().filter(({ deskId }) => !this.isHeldByPayment(deskId));
    const leaving = turns.map((turn) => {
      const lock = this.locks.of(turn.deskId);
      return holds(lock) ? this.locks.begin(turn.deskId, left(lock, 'back', now())) : turn;
    });
    await Promise.all(leaving.map((turn) => this.carryOut(turn)));
  }

  /** The session is over. What is left to be done stays written down. */
  stop(): void {
    this.locks.stop();
  }

  /** `desk` has just been read, and is nobody else's. */
  private hold(deskId: string, lock: TableLock, desk?: Desk): void {
    const turn = this.locks.begin(deskId, lock);
    const settled = this.settle(turn, desk);
    this.live.setStatus(deskId, DeskStatus.held, lock.seen.own ?? '', { written: settled });
    void settled.then(() => this.watch(turn));
  }

  private giveBack(deskId: string, how: Leaving, desk: Desk | null, bill?: Desk): void {
    const known = left(this.locks.of(deskId), how, { ...now(), bill });
    const lock = this.wasSeenWithoutHold(deskId) ? givenBack(known) : known;
    const turn = this.locks.begin(deskId, lock);
    // The screen changes first, and shows at once what the desk becomes.
    const settled = pauseFor().then(() => this.settle(turn));
    const { before = DeskStatus.free, onPaper } = lock.wish ?? {};
    if (desk) {
      const status = how === 'paid' ? DeskStatus.free : statusAfter(desk, { how, before, onPaper });
      const { own } = lock.seen;
      // The tile may show another till's late word, or that the desk was given back here before.
      const old = own === null ? undefined : { status: DeskStatus.held, locked_by: own };
      this.live.setStatus(deskId, status, '', { written: settled, old });
    }
    void settled.then(() => this.watch(turn));
  }

  private async carryOut(turn: Turn): Promise<void> {
    await this.settle(turn);
    await this.watch(turn);
  }

  /** The server names no tills: a colleague in the same name may work there by now, in another window or at another till. */
  private async takeUp(turn: Turn): Promise<void> {
    const { deskId } = turn;
    const isAsked = !this.isHeldByPayment(deskId) && this.locks.of(deskId).seen.own !== null;
    const isAnotherThere = isAsked && (await this.isAnotherTills(turn));
    if (!this.locks.isCurrent(turn)) return;
    // Whoever had told before that it has the desk is gone, perhaps the very window that has left it behind.
    if (isAsked && !isAnotherThere) this.locks.change(deskId, forgetting);
    // A hold in a name that is not that till's would stay after it.
    if (isAnotherThere && isLeftToColleague(this.locks.of(deskId))) this.locks.end(turn);
    else await this.carryOut(turn);
  }

  private async isAnotherTills(turn: Turn): Promise<boolean> {
    const until = performance.now() + SPEECHLESS_MS;
    while (!this.news.canAsk() && performance.now() < until && this.locks.isCurrent(turn))
      await this.retries.pause(PATIENCE_MS);
    return this.locks.isCurrent(turn) && !!(await this.news.whoHas(this.placeOf(turn.deskId), LISTENS_MS));
  }

  private placeOf(deskId: string): HeldDesk {
    const { own } = this.locks.of(deskId).seen;
    return { _id: deskId, room_id: this.live.find(deskId)?.room_id ?? '', locked_by: own ?? '' };
  }

  /** After what is still on its way from here: the server may name this very till by then. */
  private async reset(turn: Turn): Promise<'done' | 'failed'> {
    const isDone = await this.inTurn(turn, async () => {
      const { now } = await this.tables.look(turn.deskId, aboutMoney);
      const own = now?.locked_by ?? null;
      this.changeFor(turn, (lock) => ({ ...lock, seen: { ...lock.seen, own } }));
      return this.goOn(turn);
    });
    return isDone ? 'done' : 'failed';
  }

  /** Whatever is refused or gets no answer is looked at again, and done again where it has not happened. */
  private async settle(turn: Turn, desk?: Desk): Promise<void> {
    const began = Date.now();
    // What is still on its way may change a desk that was just read.
    let justRead = this.requests.has(turn.deskId) ? undefined : desk;
    await this.retries.untilDone(
      async () => {
        const known = justRead;
        justRead = undefined;
        await this.inTurn(turn, () => this.goOn(turn, known));
      },
      () => this.locks.isCurrent(turn),
    );
    const silence = { began, now: Date.now() };
    if (silence.now - began > MAY_ARRIVE_BROKEN_MS && this.locks.isCurrent(turn))
      this.doubt(turn.deskId, (doubt) => afterSilence(doubt, silence));
  }

  /** Step by step until the server's record is right. False when another till has the desk by now, or has removed it. */
  private async goOn(turn: Turn, justRead?: Desk): Promise<boolean> {
    const { deskId } = turn;
    for (let steps = 0; this.locks.isCurrent(turn); steps++) {
      const wasSeenWithout = this.wasSeenWithoutHold(deskId);
      const { now, asked } = justRead
        ? { now: justRead, asked: this.live.ask() }
        : await this.tables.look(deskId, aboutMoney);
      // Somebody has opened or left the desk here while the answer was on its way.
      if (!this.locks.isCurrent(turn)) return false;
      this.locks.change(deskId, (lock) => looked(lock, now, wasSeenWithout));
      const lock = this.locks.of(deskId);
      let step = justRead ? 'hold' : nextStep(lock, now, thisWindow);
      if (now && step === 'ask who has it' && !(await this.isColleagueAt(now))) continue;
      if (!now || step === 'leave it to others' || step === 'ask who has it') {
        this.leaveToOthers(now, asked);
        return false;
      }
      if (holds(lock)) {
        await this.holdNow(now, lock, step === 'hold', asked);
        return true;
      }
      if (lock.wish?.how === 'paid') await this.changes.clearNotes(now);
      if (step === 'tell') {
        // They do so also while nobody can be told.
        this.locks.change(deskId, (known) => agreed(known, now));
        this.news.tell(now, now.status, now.locked_by, asked);
        return true;
      }
      if (steps === MOST_STEPS) throw new Error('The desk does not become what it should be');
      if (step === 'have the last word') {
        this.news.sayWhoHas(this.placeOf(deskId), lock.wish?.since);
        step = nextStep(heldAnew(lock), now, thisWindow);
      }
      if (step === 'remove' && !(await this.news.isNobodyAt(now)))
        this.changeFor(turn, (known) => notAlone(known, Date.now()));
      else if (step === 'remove') await this.empty(turn, now, () => this.remove(now));
      else if (step === 'clear') await this.empty(turn, now, () => this.changes.clearTable(deskId));
      else if (typeof step === 'number') {
        if (step === DeskStatus.free) this.dueBack.tell(now);
        await this.write(now, step, '');
        this.changeFor(turn, givenBack);
        this.news.tell(now, step, '', asked);
      }
    }
    return false;
  }

  /** Somebody in this till's own name. Anybody else holds the desk anew. */
  private async isColleagueAt(desk: Desk): Promise<boolean> {
    if (!this.news.canAsk()) throw new Error('Nobody can be asked who has the desk');
    if (!(await this.news.whoHas(desk))) this.locks.change(desk._id, forgetting);
    return isOthers(this.locks.of(desk._id), desk.locked_by);
  }

  private async holdNow(now: Desk, { wish, seen }: TableLock, isToWrite: boolean, asked: number) {
    const by = seen.own ?? '';
    if (isToWrite) await this.write(now, DeskStatus.held, by);
    const heldAt = this.live.ask();
    this.locks.change(now._id, (lock) => ({ ...lock, seen: { ...lock.seen, heldAt } }));
    this.news.tell(now, DeskStatus.held, by, asked, wish?.since);
  }

  /** Some reading has shown the desk without the hold: the next one in this name is another till's. */
  private wasSeenWithoutHold(deskId: string): boolean {
    const news = this.live.newsOf(deskId);
    if (!news?.otherwise) return false;
    const { seen, doubt } = this.locks.of(deskId);
    // The hold itself: a reading may have shown it where the tile was wrong.
    if (news.status === DeskStatus.held && news.locked_by === seen.own) return false;
    const mayHaveCome = !!doubt.hold || doubt.underWay === 'hold';
    return !mayHaveCome && seen.heldAt !== undefined && news.otherwise > seen.heldAt;
  }

  /** A write or an order that got no answer may arrive long after this till has given it up. */
  private async watch(turn: Turn): Promise<void> {
    if (this.watched.has(turn)) return;
    this.watched.add(turn);
    const { deskId } = turn;
    while (this.locks.isCurrent(turn)) {
      const lock = this.locks.of(deskId);
      if (mayArrive(lock.doubt, Date.now())) {
        await this.retries.pause(LOOK_EVERY_MS);
        // Whoever has reset the lock gets the time to open the desk; if nobody does, it is held anew.
        if (!this.wasReset(deskId)) await this.settle(turn);
      } else {
        this.locks.change(deskId, withoutDoubt);
        if (!waitsForCertainty(lock)) break;
        await this.settle(turn);
      }
    }
    this.watched.delete(turn);
    if (this.locks.isCurrent(turn) && !holds(this.locks.of(deskId))) this.locks.end(turn);
  }

  private remove({ _id, room_id }: Desk): Promise<void> {
    return this.saloonChanges.removeDesk({ _id, saloon_id: room_id }, { isByTheWay: true });
  }

  /** Clears or removes a desk. The server refuses when somebody has ordered meanwhile, which the next look shows. */
  private async empty(turn: Turn, desk: Desk, request: () => Promise<void>): Promise<void> {
    // Once it has happened, also unheard, no record tells of the money any more.
    this.dueBack.tell(desk);
    await this.doubting(turn.deskId, 'write', request).then(
      () => this.changeFor(turn, givenBack),
      (error: unknown) => {
        if (!isRealNo(error)) throw error;
        this.dueBack.takeBack(desk);
      },
    );
    this.changeFor(turn, (lock) => ({ ...lock, wish: lock.wish && { ...lock.wish, isStatusOnly: true } }));
  }

  private async write({ _id, name, room_id, temp }: Desk, status: number, lockedBy: string): Promise<void> {
    const rest = this.calls.restId();
    const table = { _id, name, status, rest, rest_id: rest, room_id, temp, locked_by: lockedBy || null };
    const body = { rest_id: rest, saloon_id: room_id, table };
    const request = () => this.calls.post(environment.save_table_url, body, () => undefined, silently);
    await this.doubting(_id, status === DeskStatus.held ? 'hold' : 'write', request);
    // Nobody tells this till of its own change, which also counts in the list of rooms.
    if (!this.live.isShown(_id)) void this.saloons.refreshSaloonsSilently();
  }

  /** Written down before it leaves: this window may end before it has an answer. */
  private async doubting(
    deskId: string,
    kind: 'hold' | 'write',
    request: () => Promise<void>,
  ): Promise<void> {
    this.doubt(deskId, (doubt) => ({ ...doubt, underWay: kind }));
    try {
      await request();
      this.doubt(deskId, (doubt) => ({ ...doubt, underWay: undefined }));
    } catch (error) {
      const now = Date.now();
      const mayArriveMs =
        error instanceof NoAnswer && error.connectionBroke ? MAY_ARRIVE_BROKEN_MS : MAY_ARRIVE_MS;
      this.doubt(deskId, (before) => {
        const doubt = { ...before, underWay: undefined };
        return error instanceof NoAnswer ? doubted(doubt, kind, now + mayArriveMs, now) : doubt;
      });
      throw error;
    }
  }

  private doubt(deskId: string, change: (doubt: Doubt) => Doubt): void {
    // After the session, what was written down stands.
    if (this.locks.turnOf(deskId))
      this.locks.change(deskId, (lock) => ({ ...lock, doubt: change(lock.doubt) }));
  }

  private changeFor(turn: Turn, change: (lock: TableLock) => TableLock): void {
    if (this.locks.isCurrent(turn)) this.locks.change(turn.deskId, change);
  }

  /** Another till has the desk by now, or has removed it. */
  private leaveToOthers(now: Desk | null, asked: number): void {
    if (now) this.news.learn(now, asked);
    else void this.saloons.refreshSelectedSaloonSilently();
  }

  private inTurn<T>(turn: Turn, task: () => Promise<T>): Promise<T | undefined> {
    const { deskId } = turn;
    const previous = this.requests.get(deskId) ?? Promise.resolve();
    const request = previous.then(() => (this.locks.isCurrent(turn) ? task() : undefined));
    const ended = request.then(nothing, nothing);
    this.requests.set(deskId, ended);
    void ended.then(() => {
      if (this.requests.get(deskId) === ended) this.requests.delete(deskId);
    });
    return request;
  }

  private staff(): string {
    return textOf(this.storage.getPersonnel()?.email);
  }
}

const now = () => ({ since: serverNow(), now: Date.now() });

const nothing = (): void => undefined;
