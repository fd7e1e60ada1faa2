import { Injectable, inject } from '@angular/core';
import { Desk, DeskStatus } from '../../checks/desk';
import { Duties, DutyHeir } from '../../core/duties/duties';
import { Translations } from '../../core/languages/translations';
import { newId } from '../../core/records/new-id';
import { textOf } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { environment } from '../../core/requests/environment';
import { MAY_ARRIVE_BROKEN_MS, MAY_ARRIVE_MS } from '../../core/requests/may-arrive';
import { isRealNo } from '../../core/requests/real-no';
import { Retries } from '../../core/requests/retries';
import { NoAnswer, ServerCalls, aboutMoney, silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { serverNow } from '../../core/session/server-clock';
import { thisWindow } from '../../core/session/window-life';
import { Toasts } from '../../core/toasts/toasts';
import { LiveDesks } from '../saloons/live-desks';
import { SaloonChangesService } from '../saloons/saloon-changes.service';
import { SaloonService } from '../saloons/saloon.service';
import { DeskChangesService } from './desk-changes.service';
import { DeskDuty, readDeskDuty } from './desk-duties';
import { Leaving, holdsLines, nextStep, statusAfter } from './desk-farewell';
import { DeskNews, HeldDesk, Rival, Unheard } from './desk-news';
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
 * status that describes its check. Each desk has one duty here at most, which is carried out until the server's record
 * says so: however long the network is away, and also after the pages were loaded anew.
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

  private readonly shelf = inject(Duties).of('desk', readDeskDuty);
  /** By desk; what else this page knows of a duty stands beside what is written down. */
  private readonly duties = new Map<string, DeskDuty>();
  /** The last request about each desk: a slow one must not undo what followed it. */
  private readonly requests = new Map<string, Promise<unknown>>();
  /** By desk: another till that says that it has it, in the same name. The server knows no more than names. */
  private readonly rivals = new Map<string, Rival>();
  /** By desk: the other till that works there, in whatever name. When that one leaves, nobody has reset a lock. */
  private readonly heldBy = new Map<string, Rival>();
  private readonly watched = new WeakSet<DeskDuty>();
  /** The desks whose money is taken in this window. */
  private readonly paying = new Set<string>();

  /** Nobody waits for the server: a desk opens also when the others could not be told. */
  markDeskAsActiveForSession(desk: Desk): void {
    const by = textOf(this.storage.getPersonnel()?.email);
    const before = desk.status === DeskStatus.held ? this.duties.get(desk._id)?.before : desk.status;
    this.take(desk._id, { by, how: null, before: before ?? DeskStatus.free });
    this.heldBy.delete(desk._id);
    this.holdAnew(desk._id, desk);
  }

  /** Writes and tells once more who has the open desk. `desk` has just been read, and nobody held it. */
  holdAnew(deskId: string, desk?: Desk): void {
    const duty = this.duties.get(deskId);
    if (!duty || duty.how) return;
    this.rivals.delete(deskId);
    // While this window was frozen, another one may have given the desk back.
    this.keep(Object.assign(duty, { id: this.idFor(deskId), isReset: false }));
    const settled = this.settle(duty, desk);
    this.live.setStatus(deskId, DeskStatus.held, duty.by ?? '', settled);
    void settled.then(() => this.watch(duty));
  }

  /**
   * Nobody but this till may take the desk's money until `letGo`: it stays held when its screen is left, and after a reload.
   * A desk that is not open here is held from now on, in the name of whoever began the payment: after a reload nobody has
   * unlocked the till yet.
   */
  keepHeld(deskId: string, staff = textOf(this.storage.getPersonnel()?.email)): void {
    let duty = this.duties.get(deskId);
    if (!duty || duty.how) {
      const by = duty?.by ?? staff;
      const before = duty?.before ?? this.live.find(deskId)?.status ?? DeskStatus.ordered;
      duty = this.take(deskId, { by, how: null, before });
      duty.leftAs = 'back';
      this.holdAnew(deskId);
    }
    duty.isKept = true;
    this.keep(duty);
  }

  /** The desks that are kept held, here or by the window of before. */
  keptDesks(): string[] {
    return [...this.duties.values()].filter(({ isKept }) => isKept).map(({ deskId }) => deskId);
  }

  letGo(deskId: string): void {
    const duty = this.duties.get(deskId);
    if (!duty?.isKept) return;
    duty.isKept = false;
    this.keep(duty);
    const desk = this.live.find(deskId);
    if (duty.leftAs && desk) this.release(desk, duty.leftAs);
    else if (duty.leftAs) this.settleLeft(this.take(deskId, { ...duty, how: duty.leftAs }));
  }

  /** Gives the desk back to everybody, in the background. */
  release(desk: Desk, how: Leaving): void {
    // The session is over, and the next one gives it back.
    if (!this.storage.getRestId()) return this.shelf.leave(this.idFor(desk._id), { how, isKept: false });
    const current = this.duties.get(desk._id);
    if (current?.isKept) {
      current.leftAs = how;
      return this.keep(current);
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
  async resetDeskLock({ _id, locked_by }: Desk): Promise<void> {
    const before = this.duties.get(_id);
    const duty = this.take(_id, { by: null, how: 'back', before: DeskStatus.free, isStatusOnly: true });
    duty.isKept = false;
    // Should this window end meanwhile, the next one has to know whose hold it gives back.
    this.keep({ ...duty, by: locked_by || null });
    this.rivals.delete(_id);
    const outcome = await this.reset(duty).catch((error: unknown) =>
      error instanceof Unheard ? 'unheard' : 'failed',
    );
    if (outcome === 'failed') {
      this.toasts.error(this.translations.text('TABLE.TABLE_SERVICE.DESK_LOCK_RESET_FAILED'));
      if (before && this.isCurrent(duty)) return this.putBack({ ...before, doubtUntil: duty.doubtUntil });
      duty.by = null;
    } else {
      this.forgetOthers(_id);
      this.toasts.success(this.translations.text('TABLE.TABLE_SERVICE.DESK_LOCK_RESET'));
    }
    // The own hold that may still come is in this name, whosever lock was reset.
    if (before && duty.isHoldInDoubt) duty.by = before.by;
    if (outcome === 'unheard') await this.settle(duty);
    await this.watch(duty);
  }

  /** What this window still owed the desk it owes as before. */
  private putBack(duty: DeskDuty): void {
    this.duties.set(duty.deskId, duty);
    this.keep(duty);
    this.settleLeft(duty);
  }

  /** Another till asks. False when this window has nothing to do with the desk. */
  answer(deskId: string): boolean {
    const duty = this.duties.get(deskId);
    if (!duty || (duty.how && !duty.isKept)) return false;
    this.news.sayWhoHas(this.placeOf(duty), duty.since, this.takesMoneyAt(deskId));
    return true;
  }

  takesMoneyAt(deskId: string): boolean {
    return !!this.duties.get(deskId)?.isKept || this.paying.has(deskId);
  }

  notePaying(deskId: string, isPaying: boolean): void {
    if (isPaying) this.paying.add(deskId);
    else this.paying.delete(deskId);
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

  /** For how long the desk has been open here. */
  openForMs(deskId: string): number {
    return serverNow() - (this.duties.get(deskId)?.since ?? 0);
  }

  /** Somebody has reset the lock of the desk that is open here. */
  wasReset(deskId: string): boolean {
    return !!this.duties.get(deskId)?.isReset;
  }

  /** Another till has the desk. What was begun here can be sent or left, but the money is that till's to take. */
  isLost(desk: Desk): boolean {
    return this.isHeldElsewhere(desk) && !this.outranksRival(desk);
  }

  /** The server names neither of two tills in one name: both know that the one that came last has the desk. */
  private outranksRival({ _id, locked_by }: Desk): boolean {
    const [duty, rival] = [this.duties.get(_id), this.rivals.get(_id)];
    if (!duty || !rival || locked_by !== duty.by || duty.isReset) return false;
    const { since = 0 } = duty;
    return since === rival.since ? thisWindow > rival.till : since > rival.since;
  }

  /** What another till says of a desk. */
  heard(deskId: string, { status, locked_by }: Pick<Desk, 'status' | 'locked_by'>, rival: Rival): void {
    const duty = this.duties.get(deskId);
    const isHeld = status === DeskStatus.held;
    if (isHeld && rival.till) this.news.holderSaid(deskId, rival);
    const isGivenBack = !isHeld && !!rival.till && rival.till === this.heldBy.get(deskId)?.till;
    if (isHeld) this.heldBy.set(deskId, rival);
    else this.heldBy.delete(deskId);
    if (isHeld && locked_by === duty?.by && rival.till) this.rivals.set(deskId, rival);
    else this.rivals.delete(deskId);
    if (!isHeld && duty) duty.isReset = !isGivenBack && this.isOpenHere(deskId);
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
    for (const duty of ids.map((id) => this.shelf.find(id)).filter((duty) => duty !== undefined)) {
      const { id, deskId, isKept } = duty;
      const known = this.duties.get(deskId);
      // What that window had told of itself is no word of another till.
      if (duty.since && duty.since === this.heldBy.get(deskId)?.since) this.forgetOthers(deskId);
      const isHoldInDoubt = [duty, known].some((one) => one?.isHoldInDoubt || one?.underWay === 'hold');
      const doubtUntil = Date.now() + MAY_ARRIVE_MS;
      if (known && !known.how) {
        // Whoever works there here gives it back in the end, and looks for what that window had asked for.
        this.shelf.end(id);
        this.keep(Object.assign(known, { doubtUntil, isHoldInDoubt }));
        void this.watch(known);
      } else {
        if (known) this.drop(known);
        // A hold or an order may still arrive, counted anew: nobody knows when the window has gone.
        const own: DeskDuty = {
          ...duty,
          // This window may not have given back its own hold yet.
          by: duty.by ?? known?.by ?? null,
          how: isKept ? duty.how : (duty.how ?? 'back'),
          leftAs: isKept ? (duty.leftAs ?? 'back') : undefined,
          underWay: undefined,
          isHoldInDoubt,
          isInherited: true,
          doubtUntil,
        };
        this.duties.set(deskId, own);
        this.keep(own);
        void this.takeUp(own);
      }
    }
  }

  /** Before somebody signs out here: nobody could open these desks before the next sign-in. Where money is in doubt they stay. */
  async giveBackAll(): Promise<void> {
    for (const duty of this.shelf.seize())
      if (!this.duties.has(duty.deskId)) this.duties.set(duty.deskId, duty);
    const left = [...this.duties.values()].filter(({ isKept }) => !isKept);
    await Promise.all(
      left.map(async (duty) => {
        const given = duty.how ? duty : this.take(duty.deskId, { ...duty, how: 'back' });
        await this.settle(given);
        await this.watch(given);
      }),
    );
  }

  /** The session is over. What is left to be done stays written down. */
  stop(): void {
    this.duties.clear();
  }

  /** The server names no tills: a colleague in the same name may work there by now, in another window or at another till. */
  private async takeUp(duty: DeskDuty): Promise<void> {
    const isAsked = !duty.isKept && duty.by !== null;
    const isAnotherThere = isAsked && (await this.isAnotherTills(duty));
    // Whoever had told before that it has the desk is gone, perhaps the very window that has left it behind.
    if (isAsked && !isAnotherThere && this.isCurrent(duty)) this.forgetOthers(duty.deskId);
    // A hold in a name that is not that till's would stay after it, and so would one that comes late.
    if (isAnotherThere && this.rivals.has(duty.deskId) && !duty.isHoldInDoubt) {
      if (this.isCurrent(duty)) this.drop(duty);
    } else if (this.isCurrent(duty)) this.settleLeft(duty);
  }

  /** No other till has the desk: whoever gives it back here may also remove it. */
  private forgetOthers(deskId: string): void {
    this.rivals.delete(deskId);
    this.heldBy.delete(deskId);
  }

  private async isAnotherTills(duty: DeskDuty): Promise<boolean> {
    const until = performance.now() + SPEECHLESS_MS;
    while (!this.news.canAsk() && performance.now() < until && this.isCurrent(duty))
      await this.retries.pause(PATIENCE_MS);
    return this.isCurrent(duty) && !!(await this.news.whoHas(this.placeOf(duty), LISTENS_MS));
  }

  private placeOf({ deskId, by }: DeskDuty): HeldDesk {
    return { _id: deskId, room_id: this.live.find(deskId)?.room_id ?? '', locked_by: by ?? '' };
  }

  private settleLeft(duty: DeskDuty): void {
    void this.settle(duty).then(() => this.watch(duty));
  }

  private take(
    deskId: string,
    { by, how, before, isStatusOnly }: Pick<DeskDuty, 'by' | 'how' | 'before' | 'isStatusOnly'>,
  ): DeskDuty {
    const known = this.duties.get(deskId);
    const id = this.idFor(deskId);
    const { doubtUntil = 0, underWay, heldAt, isHoldInDoubt, isKept } = known ?? {};
    const on = { window: thisWindow, rest: this.storage.getRestId() };
    const what = { by, how, before, isStatusOnly, since: serverNow() };
    const duty = { id, ...on, deskId, doubtUntil, underWay, heldAt, isHoldInDoubt, isKept, ...what };
    this.duties.set(deskId, duty);
    this.keep(duty);
    return duty;
  }

  /** What another window has taken over stays that one's. */
  private idFor(deskId: string): string {
    const known = this.duties.get(deskId);
    return !known ? `${deskId} ${thisWindow}` : this.shelf.find(known.id) ? known.id : `${deskId} ${newId()}`;
  }

  /** Whatever is refused or gets no answer is looked at again, and done again where it has not happened. */
  private async settle(duty: DeskDuty, desk?: Desk): Promise<void> {
    const began = Date.now();
    // What is still on its way may change a desk that was just read.
    let justRead = this.requests.has(duty.deskId) ? undefined : desk;
    await this.retries.untilDone(
      async () => {
        const known = justRead;
        justRead = undefined;
        await this.inTurn(duty, async () => {
          if (duty.how) await this.giveBack(duty);
          else await this.hold(duty, known);
        });
      },
      () => this.isCurrent(duty),
    );
    // A server that was silent so long may have yet to do what it was asked before.
    const silentMs = Date.now() - began;
    if (silentMs > MAY_ARRIVE_BROKEN_MS && duty.doubtUntil > began)
      duty.doubtUntil = Math.min(duty.doubtUntil + silentMs, Date.now() + MAY_ARRIVE_MS);
  }

  private async hold(duty: DeskDuty, justRead?: Desk): Promise<void> {
    const { now, asked } = justRead
      ? { now: justRead, asked: this.live.ask() }
      : await this.tables.look(duty.deskId, aboutMoney);
    if (!now || (!justRead && this.isHeldElsewhere(now))) return this.leaveToOthers(now, asked);
    const by = duty.by ?? '';
    if (justRead || now.status !== DeskStatus.held) await this.write(now, DeskStatus.held, by);
    const current = this.duties.get(duty.deskId);
    if (current) current.heldAt = this.live.ask();
    this.news.tell(now, DeskStatus.held, by, asked, duty.since);
  }

  private async reset(duty: DeskDuty): Promise<'done' | 'failed'> {
    const { now } = await this.tables.look(duty.deskId, aboutMoney);
    duty.by = now?.locked_by ?? null;
    return (await this.inTurn(duty, () => this.giveBack(duty))) ? 'done' : 'failed';
  }

  /** Whether the desk is everybody's again. It is not when another till has it by now, or has removed it. */
  private async giveBack(duty: DeskDuty): Promise<boolean> {
    for (let steps = 0; this.isCurrent(duty) && duty.how; steps++) {
      const isOver = this.isHoldOver(duty);
      const { now, asked } = await this.tables.look(duty.deskId, aboutMoney);
      // Somebody has opened the desk here while the answer was on its way.
      if (!this.isCurrent(duty)) return false;
      if (isOver || (now?.status !== DeskStatus.held && !duty.isHoldInDoubt)) duty.by = null;
      if (!now || this.isHeldElsewhere(now)) {
        this.leaveToOthers(now, asked);
        return false;
      }
      if (duty.how === 'paid') await this.changes.clearNotes(now);
      const { how, before } = duty;
      // A late hold may cover that of another till, which goes on working there.
      const isStatusOnly = duty.isStatusOnly || duty.isInherited || this.heldBy.has(duty.deskId);
      const step = nextStep(now, { how, before, isStatusOnly });
      if (step === null) {
        // From now on others decide, except about lines that have not arrived. They do so also while nobody can be told.
        if (how !== 'ordered' || holdsLines(now)) Object.assign(duty, { how: 'back', before: now.status });
        this.news.tell(now, now.status, now.locked_by, asked);
        return true;
      }
      if (steps === MOST_STEPS) throw new Error('The desk does not become what it should be');
      if (step === 'remove') await this.empty(duty, () => this.remove(now));
      else if (step === 'clear') await this.empty(duty, () => this.changes.clearTable(now._id));
      else {
        await this.write(now, step, '');
        this.holdIsOver(duty);
        this.news.tell(now, step, '', asked);
      }
    }
    return false;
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
    const began = performance.now();
    const orderMayArrive = () => duty.how === 'ordered' && performance.now() - began < MAY_ARRIVE_MS;
    const writeMayArrive = () => {
      const left = duty.doubtUntil - Date.now();
      // More than that is left when the clock was set back meanwhile.
      return duty.how !== 'ordered' && left > 0 && left <= MAY_ARRIVE_MS;
    };
    while (this.isCurrent(duty) && (orderMayArrive() || writeMayArrive())) {
      await this.retries.pause(LOOK_EVERY_MS);
      // Whoever has reset the lock gets the time to open the desk; if nobody does, it is held anew.
      if (!duty.isReset || duty.isKept) await this.settle(duty);
    }
    if (duty.how === 'ordered' || duty.isInherited) {
      if (duty.how === 'ordered') duty.how = 'back';
      duty.isInherited = false;
      await this.settle(duty);
    }
    this.watched.delete(duty);
    if (this.isCurrent(duty) && duty.how) this.drop(duty);
  }

  private drop({ id, deskId }: DeskDuty): void {
    this.duties.delete(deskId);
    this.shelf.end(id);
  }

  private remove({ _id, room_id }: Desk): Promise<void> {
    return this.saloonChanges.removeDesk({ _id, saloon_id: room_id }, { isByTheWay: true });
  }

  /** Clears or removes a desk. The server refuses when somebody has ordered meanwhile, which the next look shows. */
  private async empty(duty: DeskDuty, request: () => Promise<void>): Promise<void> {
    await this.doubting(duty.deskId, request).then(
      () => this.holdIsOver(duty),
      (error: unknown) => {
        if (!isRealNo(error)) throw error;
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
    const request = () => this.calls.post(environment.save_table_url, body, () => undefined, silently);
    await this.doubting(_id, request, status === DeskStatus.held);
    // Nobody tells this till of its own change, which also counts in the list of rooms.
    if (!this.live.find(_id)) void this.saloons.refreshSaloonsSilently();
  }

  /** Written down before it leaves: this window may end before it has an answer. */
  private async doubting(deskId: string, request: () => Promise<void>, isHold = false): Promise<void> {
    const note = (patch: Partial<DeskDuty>) => {
      const duty = this.duties.get(deskId);
      if (duty) this.keep(Object.assign(duty, patch));
    };
    note({ underWay: isHold ? 'hold' : 'write' });
    try {
      await request();
      note({ underWay: undefined });
    } catch (error) {
      const isInDoubt = error instanceof NoAnswer;
      const mayArriveMs = isInDoubt && error.connectionBroke ? MAY_ARRIVE_BROKEN_MS : MAY_ARRIVE_MS;
      // An earlier request may still be on its way for longer.
      const before = Math.min((this.duties.get(deskId)?.doubtUntil ?? 0) - Date.now(), MAY_ARRIVE_MS);
      const doubtUntil = Date.now() + Math.max(mayArriveMs, before);
      const doubt = { doubtUntil, ...(isHold && { isHoldInDoubt: true }) };
      note({ underWay: undefined, ...(isInDoubt && doubt) });
      throw error;
    }
  }

  /** Another till has the desk by now, or has removed it. */
  private leaveToOthers(now: Desk | null, asked: number): void {
    if (now) this.news.learn(now, asked);
    else void this.saloons.refreshSelectedSaloonSilently();
  }

  private inTurn<T>(duty: DeskDuty, task: () => Promise<T>): Promise<T | undefined> {
    const previous = this.requests.get(duty.deskId) ?? Promise.resolve();
    const request = previous.then(() => (this.isCurrent(duty) ? task() : undefined));
    const ended = request.then(nothing, nothing);
    this.requests.set(duty.deskId, ended);
    void ended.then(() => {
      if (this.requests.get(duty.deskId) === ended) this.requests.delete(duty.deskId);
    });
    return request;
  }

  private isCurrent(duty: DeskDuty): boolean {
    return this.duties.get(duty.deskId) === duty && !!this.shelf.find(duty.id);
  }

  private keep(duty: DeskDuty): void {
    this.shelf.keep(duty);
  }
}

const nothing = (): void => undefined;
