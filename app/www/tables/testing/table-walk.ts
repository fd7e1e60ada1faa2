/*
 * Plays out how several tills share one table over a bad network, by the lock rules of table-lock.
 * What a person does, or what a till finds out, gives a new lock to begin, which starts a new
 * turn; carryOut, settle and goOn then look at the table, ask nextStep what to do, write, and tell
 * the others. What one till tells reaches another through hear, where decide finds out whose table
 * it is. Turn numbers end work that was overtaken, and the promise in last keeps the steps of one
 * till from overlapping.
 */
import { Desk, DeskStatus, readDesk } from '../../checks/desk';
import { pauseFor } from '../../core/requests/pause-for';
import { sharedRun } from '../saloons/shared-run';
import { dutyOf, lockOf } from '../desks/desk-duties';
import {
  Doubt,
  NO_LOCK,
  TableLock,
  agreed,
  doubted,
  forgetting,
  givenBack,
  heard,
  heldAnew,
  holds,
  inherited,
  isHeldElsewhere,
  isLeftToColleague,
  isLost,
  isOthers,
  left,
  looked,
  mayArrive,
  nextStep,
  opened,
  resetting,
  waitsForCertainty,
  withoutDoubt,
} from '../desks/table-lock';

/** Gives up on an answer after this time, while the request may still arrive. */
const PATIENCE_MS = 10_000;

/** One table, and a network that delays, loses and cuts off as long as the storm lasts. */
export class SharedTable {
  readonly tills: ModelTill[] = [];
  isStormy = true;
  private record = { status: 0, locked_by: '' };

  constructor(readonly roll: () => number) {}

  /** What happened, for whoever looks for the reason of a failure. */
  readonly diary: string[] = [];

  now(): Desk {
    return readDesk({
      _id: 'd',
      room_id: 'a',
      ...this.record,
      adisyon: { items: [{ _id: 'tea', price: 25 }] },
    })!;
  }

  async look(): Promise<Desk> {
    await this.travel();
    return this.now();
  }

  /** Fails when the answer is lost, or comes too late. */
  async write(till: ModelTill, status: number, locked_by: string): Promise<void> {
    const arrive = () => {
      this.record = { status, locked_by };
      this.diary.push(`${Date.now()} ${till.id} writes ${status} ${locked_by}`);
    };
    // Rolls below 0.1 come late in a storm: 0.05 and then 0.8 arrive after 40 s, while the caller
    // fails after 10 s. A roll of 0.15 is written and still fails as lost. The calm value 1 passes
    // both checks.
    const luck = this.isStormy ? this.roll() : 1;
    if (luck < 0.1) {
      setTimeout(arrive, this.roll() * 50_000);
      await pauseFor(PATIENCE_MS);
      throw new Error('late');
    }
    await this.travel();
    arrive();
    if (luck < 0.2) throw new Error('lost');
  }

  tell(from: ModelTill, status: number, locked_by: string, since: number): void {
    for (const till of this.tills) {
      if (till === from) continue;
      // Being online is asked on delivery, 50 ms later. A till that is cut off at that moment
      // misses the notice, which is not kept for it.
      const hear = () => till.isOnline && till.hear({ status, locked_by }, { till: from.id, since });
      setTimeout(hear, 50);
    }
  }

  private async travel(): Promise<void> {
    await pauseFor(10 + this.roll() * (this.isStormy ? 3_000 : 50));
    if (this.isStormy && this.roll() < 0.1) throw new Error('down');
  }
}

/** A till as far as the lock of a table goes: a person who opens and leaves it, and what the lock asks for. */
export class ModelTill {
  isOnline = true;
  private lock: TableLock = NO_LOCK;
  private turn = 0;
  private last: Promise<unknown> = Promise.resolve();

  constructor(
    readonly id: string,
    readonly name: string,
    private readonly table: SharedTable,
  ) {
    table.tills.push(this);
  }

  /** The page is loaded anew, and finds what the one before had written down. */
  reload(): ModelTill {
    const { id, name, table, lock } = this;
    // NaN equals nothing, not even itself, and stays NaN when raised by one. So the loops of the
    // old page, which compare turns, stop at their next check.
    this.turn = NaN;
    this.isOnline = false;
    table.tills.splice(table.tills.indexOf(this), 1);
    const next = new ModelTill(`${id}'`, name, table);
    const duty = { ...dutyOf('d', 'd', lock), window: id, rest: '' };
    if (lock.wish) void next.takeUp(inherited(NO_LOCK, lockOf(duty), Date.now()));
    return next;
  }

  get isOpen(): boolean {
    return this.lock.wish?.how === null;
  }

  async tap(): Promise<void> {
    if (this.isOpen) return;
    const now = await this.table.look().catch(() => null);
    // Looking takes time, in which another tap may have opened the table, so isOpen is asked
    // again. Without an answer the tap has no effect.
    if (!now || this.isOpen || isHeldElsewhere(this.lock, now)) return;
    this.begin(opened(this.lock, { by: this.name, before: now.status, since: Date.now() }), 'opens');
  }

  leave(): void {
    if (this.isOpen) this.begin(left(this.lock, 'back', { since: Date.now(), now: Date.now() }), 'leaves');
  }

  async resetLock(): Promise<void> {
    await this.last;
    const now = await this.table.look().catch(() => null);
    if (this.isOpen || now?.status !== DeskStatus.held) return;
    this.begin(resetting(this.lock, now.locked_by, { since: Date.now() }), 'resets the lock');
  }

  hear(status: Pick<Desk, 'status' | 'locked_by'>, rival: { till: string; since: number }): void {
    this.lock = heard(this.lock, status, rival);
    void this.decide();
  }

  connect(): void {
    this.isOnline = true;
    void this.decide();
  }

  /** Who has the table that is open here? */
  private readonly decide = sharedRun(async () => {
    if (!this.isOpen) return;
    const { turn } = this;
    await this.last;
    let now = await this.untilAnswered();
    if (now.status !== DeskStatus.held && this.lock.seen.isReset) {
      await pauseFor(15_000);
      now = await this.untilAnswered();
    }
    if (!this.isOpen || turn !== this.turn) return;
    // A table that is not lost is claimed in a new turn. A lost one is left when another till says
    // that it has it open; if none does, nothing changes here.
    if (!isLost(this.lock, now, this.id)) this.begin(heldAnew(this.lock), 'holds anew');
    else if (await this.whoHas()) this.leave();
  });

  private async untilAnswered(): Promise<Desk> {
    for (;;) {
      const now = await this.table.look().catch(() => null);
      if (now) return now;
      await pauseFor(1_000);
    }
  }

  /** Another till that has the table open says so. */
  private async whoHas(): Promise<boolean> {
    const there = this.table.tills.filter((till) => till !== this && till.isOnline && till.isOpen);
    for (const { id: till, name: locked_by, lock } of there)
      this.lock = heard(this.lock, { status: DeskStatus.held, locked_by }, { till, since: lock.wish!.since });
    await pauseFor(1_000);
    return there.length > 0;
  }

  private async takeUp(lock: TableLock): Promise<void> {
    // Taken before the others are asked, so that a tap during that second overtakes this turn and
    // keeps its own lock.
    const turn = ++this.turn;
    this.lock = lock;
    const isThere = lock.seen.own !== null && (await this.whoHas());
    if (turn !== this.turn) return;
    if (isThere && isLeftToColleague(this.lock)) this.lock = NO_LOCK;
    else this.begin(this.lock, 'takes up');
  }

  private begin(lock: TableLock, what: string): void {
    this.table.diary.push(`${Date.now()} ${this.id} ${what}`);
    this.lock = lock;
    void this.carryOut(++this.turn);
  }

  /**
   * One settle is not the end while an earlier write may still arrive and overturn it. The table
   * is looked at again after every 5 s until that doubt has run out, then once more if the lock
   * waits for certainty. A reset lock skips the looks in between.
   */
  private async carryOut(turn: number): Promise<void> {
    await this.settle(turn);
    while (turn === this.turn) {
      const { lock } = this;
      if (mayArrive(lock.doubt, Date.now())) {
        await pauseFor(5_000);
        if (!this.lock.seen.isReset) await this.settle(turn);
      } else {
        this.lock = withoutDoubt(this.lock);
        if (!waitsForCertainty(lock)) return;
        await this.settle(turn);
      }
    }
  }

  private async settle(turn: number): Promise<void> {
    for (let isDone = false; !isDone && turn === this.turn;) {
      const step = this.last.then(() => this.goOn(turn));
      // The failure is caught for the chain, or no later step would run. The step itself still
      // rejects, which counts as not done and is tried again after a second.
      this.last = step.catch(() => undefined);
      isDone = await step.catch(() => false);
      if (!isDone) await pauseFor(1_000);
    }
  }

  /**
   * True means that this turn has nothing left to do or was overtaken. A throw makes settle try
   * again with a fresh look.
   */
  private async goOn(turn: number): Promise<boolean> {
    while (turn === this.turn) {
      const now = await this.table.look();
      if (turn !== this.turn) return true;
      this.lock = looked(this.lock, now);
      let step = nextStep(this.lock, now, this.id);
      if (step === 'leave it to others') return true;
      if (step === 'ask who has it') {
        if (!this.isOnline) throw new Error('nobody to ask');
        if (!(await this.whoHas())) this.lock = forgetting(this.lock);
        if (isOthers(this.lock, now.locked_by)) return true;
        continue;
      }
      const { wish, seen } = this.lock;
      if (holds(this.lock)) {
        if (step === 'hold') await this.write(DeskStatus.held, seen.own!);
        this.tell(DeskStatus.held, seen.own!, wish!.since);
        return true;
      }
      if (step === 'have the last word') {
        this.tell(DeskStatus.held, seen.own!, wish!.since);
        step = nextStep(heldAnew(this.lock), now, this.id);
      }
      if (typeof step !== 'number') {
        this.lock = agreed(this.lock, now);
        this.tell(now.status, '');
        return true;
      }
      await this.write(step, '');
      // A newer turn has put its own lock here, which must stay as it is. The others hear of the
      // write either way, and the loop looks again before it ends.
      if (turn === this.turn) this.lock = givenBack(this.lock);
      this.tell(step, '');
    }
    return true;
  }

  private async write(status: number, by: string): Promise<void> {
    const kind = status === DeskStatus.held ? 'hold' : 'write';
    const note = (doubt: Doubt) => (this.lock = { ...this.lock, doubt: { ...this.lock.doubt, ...doubt } });
    note({ underWay: kind });
    try {
      await this.table.write(this, status, by);
      note({ underWay: undefined });
    } catch (error) {
      // A failed write may still land: sent at 0 s and given up at 10 s, it arrives by 50 s,
      // before the 70 s mark set here. The doubt goes into the lock of the moment, even if a newer
      // turn has replaced the one that wrote.
      note({ ...doubted(this.lock.doubt, kind, Date.now() + 60_000, Date.now()), underWay: undefined });
      throw error;
    }
  }

  private tell(status: number, by: string, since = 0): void {
    if (!this.isOnline) throw new Error('unheard');
    this.table.tell(this, status, by, since);
  }
}
