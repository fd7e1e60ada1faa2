import { Injectable, inject } from '@angular/core';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { OrderPlatform } from '../../checks/platforms/platforms';
import { Duties, DutyHeir } from '../../core/duties/duties';
import { Duty } from '../../core/duties/duty-shelf';
import { ServerRecord, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { MAY_ARRIVE_MS } from '../../core/requests/may-arrive';
import { pauseFor } from '../../core/requests/pause-for';
import { isAnsweredNo } from '../../core/requests/real-no';
import { Retries } from '../../core/requests/retries';
import { Refusal, ServerCalls, silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { thisWindow } from '../../core/session/window-life';

/** What only one till of the business does for an order. */
export type ClaimedAction = 'accept' | 'prepare' | 'print' | 'fiscal_receipt' | 'close_desk' | 'cancel_items';

export interface ClaimedOrder extends Pick<OnlineOrder, 'notificationId'> {
  /** "qr" for what guests and waiters send by phone. */
  readonly platform: OrderPlatform | 'qr';
}

/**
 * Written down before the server is asked: should this window end in the middle, nobody else could do the work. What was done
 * though nobody could say who may is written down with its time.
 */
interface ClaimInHand extends Duty, ClaimedOrder {
  readonly action: ClaimedAction;
  readonly since: number;
  readonly doneAt: number | null;
}

/** What the server says to a till that wants to do something; "none" while it says nothing. */
type Claim = 'ours' | 'taken' | 'none';

interface Options {
  /** What a till does that gets no answer: most work can wait for the next run. */
  unanswered?: 'wait' | 'work';
  /** For work that starts by itself: what did not come off rests for so long. */
  restMs?: number;
  waitMs?: number;
}

/** So long rests what a platform has refused: it may say no again. */
export const REFUSED_REST_MS = 15_000;
const WAIT_MS = 25_000;
/** An answer that comes so much too late has found the till asleep. */
const SLEPT_MS = 2_000;
/** By then a server has restarted. */
const WORDLESS_MS = 30_000;
const LATE_CLAIM_WAIT_MS = 5_000;
/** How often the server hears of what was printed without its leave: the next till looks after ten seconds. */
const LATE_CLAIM_MS = [
  { until: 60_000, pause: 2_000 },
  { until: 60 * 60_000, pause: 15_000 },
];
const GIVE_BACK_AGAIN_MS = 5_000;
/** After that nobody does the work any more. */
const WANTED_MS = 60 * 60_000;

/**
 * Every till sees the same orders and would do the same for them: the server says which one may. A till that may not asks
 * again at its next run, since the other one may fail.
 */
@Injectable({ providedIn: 'root' })
export class TillClaims implements DutyHeir {
  private readonly duties = inject(Duties).of('claim', readClaim);
  private readonly calls = inject(ServerCalls);
  private readonly retries = inject(Retries);
  private readonly storage = inject(TokenStorageService);
  private readonly underWay = new Set<string>();
  /** Until when, whatever becomes of the computer's clock; what is done rests for ever. */
  private readonly resting = new Map<string, number>();
  /** What could not be given back yet is still this till's, or may be: nobody has heard whether it ever was. */
  private readonly kept = new Map<string, 'ours' | 'maybe'>();
  /** Only to learn whether another till has the work. */
  private readonly looks = new Map<string, Promise<unknown>>();
  /** The last questions for claims that are not wanted any more. */
  private readonly onTheirWay = new Map<string, Promise<void>>();

  /**
   * Does the work when this till may, and answers whether it is done here. Work that answers no, or fails, is free for
   * every till again.
   */
  async run(
    order: ClaimedOrder,
    action: ClaimedAction,
    work: () => Promise<boolean>,
    { unanswered = 'wait', restMs, waitMs = WAIT_MS }: Options = {},
  ): Promise<boolean> {
    const step = stepOf(order, action);
    const isResting = (this.resting.get(step) ?? 0) > performance.now();
    if (!order.notificationId || this.underWay.has(step) || isResting || this.isDoneUnclaimed(step))
      return false;
    this.underWay.add(step);
    if (restMs) this.resting.set(step, performance.now() + restMs);
    let claim: Claim | null = null;
    let isDone = false;
    try {
      await this.looks.get(step);
      claim = await this.claim(order, action, unanswered, waitMs);
      if (!claim || claim === 'taken') return false;
      const doing = work().catch((error: unknown) => {
        console.error(`[online] ${action} failed`, error);
        return false;
      });
      const isUnclaimed = claim === 'none' && action === 'print';
      isDone = await (isUnclaimed ? this.claimMeanwhile(order, doing) : doing);
      if (isDone && !isUnclaimed) this.forget(step);
      if (isDone) this.resting.set(step, Infinity);
      else if (restMs) this.resting.set(step, performance.now() + restMs);
    } finally {
      this.underWay.delete(step);
    }
    // By now somebody may have it done once more.
    if (!isDone) await this.giveBack(order, action, claim === 'ours' ? claim : 'maybe');
    return isDone;
  }

  isDoneHere(order: ClaimedOrder, action: ClaimedAction): boolean {
    return this.resting.get(stepOf(order, action)) === Infinity;
  }

  /** Whether another till has the work, or has done it; null while nobody says so, or this one is at it. */
  async isElsewhere(order: ClaimedOrder, action: ClaimedAction): Promise<boolean | null> {
    const step = stepOf(order, action);
    if (this.underWay.has(step) || this.looks.has(step) || this.isDoneHere(order, action)) return null;
    const look = this.claim(order, action, 'wait', LATE_CLAIM_WAIT_MS).then(async (claim) => {
      if (claim === 'ours') await this.giveBack(order, action, claim);
      return claim && claim === 'taken';
    });
    this.looks.set(step, look);
    return look.finally(() => this.looks.delete(step));
  }

  /** Whose the work is; null when nobody answers and it has to wait. */
  private async claim(
    order: ClaimedOrder,
    action: ClaimedAction,
    unanswered: Options['unanswered'],
    waitMs: number,
  ): Promise<Claim | null> {
    const step = stepOf(order, action);
    // Two fiscal receipts of one order are worse than none.
    const mayBeTwice = action !== 'fiscal_receipt';
    const kept = this.kept.get(step);
    // The server has not heard yet that this till had failed: whoever wants it printed now waits for no answer.
    const isAtOnce = !!kept && action === 'print' && unanswered === 'work';
    if (kept === 'maybe' && !isAtOnce) await this.giveBack(order, action);
    if (mayBeTwice) this.keep(order, action);
    const askedAt = Date.now();
    let answer = isAtOnce ? 'none' : kept === 'ours' ? kept : await this.ask(order, action, waitMs);
    const hasSlept = Date.now() - askedAt > waitMs + SLEPT_MS;
    if (hasSlept && mayBeTwice) {
      // Another till may have taken the work over meanwhile.
      await this.giveBack(order, action);
      answer = await this.ask(order, action, waitMs);
    }
    if (answer === 'taken') {
      this.forget(step);
      return answer;
    }
    if (answer === 'none' && (unanswered === 'wait' || hasSlept)) {
      if (mayBeTwice) await this.giveBack(order, action);
      return null;
    }
    this.kept.delete(step);
    return answer;
  }

  /** The window that was at this work is gone: whoever is next does it. */
  inherited(ids: readonly string[]): void {
    for (const id of ids) {
      const claim = this.duties.find(id);
      if (!claim) continue;
      const { since, doneAt } = claim;
      if (Math.abs(Date.now() - since) > WANTED_MS) this.duties.end(id);
      else if (doneAt === null) void this.giveBackLate(claim);
      else void this.claimSince(claim, doneAt).then(() => this.duties.end(id));
    }
  }

  /** A claim that was on its way when its window ended arrives later, and would keep every till from the work. */
  private async giveBackLate(claim: ClaimInHand): Promise<void> {
    const { id, action } = claim;
    const step = stepOf(claim, action);
    const isElsewhere = () =>
      this.duties.everywhere().some((one) => one.window !== thisWindow && stepOf(one, one.action) === step);
    const until = performance.now() + MAY_ARRIVE_MS;
    const { session } = this.storage;
    const isSignedIn = () => session === this.storage.session;
    const isWanted = () => isSignedIn() && this.resting.get(step) !== Infinity;
    do {
      if (!this.underWay.has(step) && !isElsewhere()) await this.giveBack(claim, action);
      // Until the minute is over the next window has to do the same, should this one end.
      if (isWanted()) this.duties.keep(claim);
      await pauseFor(GIVE_BACK_AGAIN_MS);
    } while (performance.now() < until && isWanted());
    if (isSignedIn()) this.duties.end(id);
  }

  private keep({ notificationId, platform }: ClaimedOrder, action: ClaimedAction, doneAt?: number): void {
    // Another window of this browser may ask for the same.
    const id = `${notificationId} ${action} ${thisWindow}`;
    this.duties.keep({ id, notificationId, platform, action, since: Date.now(), doneAt: doneAt ?? null });
  }

  private forget(step: string): void {
    for (const { id, action, ...order } of this.duties.own())
      if (stepOf(order, action) === step) this.duties.end(id);
  }

  /** This device has done it, and the server may not have heard of that. */
  private isDoneUnclaimed(step: string): boolean {
    return this.duties
      .everywhere()
      .some(({ doneAt, action, ...order }) => doneAt !== null && stepOf(order, action) === step);
  }

  /** What nobody has claimed the other tills print once more, and this one too after a reload. */
  private async claimMeanwhile(order: ClaimedOrder, printing: Promise<boolean>): Promise<boolean> {
    const failed = new AbortController();
    const asking = this.claimLate(order, Date.now(), failed.signal);
    const isPrinted = await printing;
    if (isPrinted) {
      this.keep(order, 'print', Date.now());
      void asking.then(() => this.forget(stepOf(order, 'print')));
    } else {
      failed.abort();
      this.onTheirWay.set(stepOf(order, 'print'), asking);
    }
    return isPrinted;
  }

  /** After a reload the next till may look at any moment. */
  private async claimSince(order: ClaimedOrder, doneAt: number): Promise<void> {
    if ((await this.ask(order, 'print', LATE_CLAIM_WAIT_MS)) === 'none') await this.claimLate(order, doneAt);
  }

  /** Asks until the server has answered, whatever it says. */
  private async claimLate(order: ClaimedOrder, since: number, signal?: AbortSignal): Promise<void> {
    for (;;) {
      const age = Math.abs(Date.now() - since);
      const turn = LATE_CLAIM_MS.find(({ until }) => age < until);
      if (turn) await pauseFor(turn.pause, signal);
      if (!turn || signal?.aborted) return;
      // A server that restarts may have ended the session, too: it goes on with the next one.
      const isSignedIn = !!this.storage.getAccessToken();
      if (isSignedIn && (await this.ask(order, 'print', LATE_CLAIM_WAIT_MS)) !== 'none') return;
    }
  }

  private ask(order: ClaimedOrder, action: ClaimedAction, waitMs: number): Promise<Claim> {
    const [url, body] = requestFor(order, action, 'claim');
    const read = (data: unknown) => (recordOf(data)?.['claimed'] === true ? 'ours' : 'taken');
    return this.calls
      .post(url, body, read, { ...silently, waitMs })
      .catch((error: unknown) => (isAnsweredNo(error) ? 'taken' : 'none'));
  }

  /** As long as the server has not heard of it, no other till may try. */
  private async giveBack(
    order: ClaimedOrder,
    action: ClaimedAction,
    whose: 'ours' | 'maybe' = 'maybe',
  ): Promise<void> {
    const step = stepOf(order, action);
    const [url, body] = requestFor(order, action, 'release');
    const since = performance.now();
    // What a restarting server refuses without a word it has not done: nobody would ever do the work.
    const isNo = (error: unknown) =>
      error instanceof Refusal && (error.isInWords || performance.now() - since > WORDLESS_MS);
    const release = () =>
      this.calls
        .post(url, body, () => undefined, silently)
        .catch((error: unknown) => {
          if (!isNo(error)) throw error;
        })
        .then(() => {
          // Whoever does it once more has written that down anew.
          if (this.kept.delete(step)) this.forget(step);
        });
    this.kept.set(step, whose);
    // A claim that arrives after it was given back would keep every till from the work.
    await this.onTheirWay.get(step);
    this.onTheirWay.delete(step);
    if (!this.kept.has(step)) return;
    await release().catch(() => void this.retries.untilDone(release, () => this.kept.has(step)));
  }
}

const stepOf = ({ notificationId }: ClaimedOrder, action: ClaimedAction): string =>
  `${notificationId} ${action}`;

const readClaim = (stored: ServerRecord): ClaimInHand => ({
  id: textOf(stored['id']),
  window: textOf(stored['window']),
  rest: textOf(stored['rest']),
  notificationId: textOf(stored['notificationId']),
  platform: (textOf(stored['platform']) || 'qr') as ClaimInHand['platform'],
  action: textOf(stored['action']) as ClaimedAction,
  since: numberOf(stored['since']) ?? Date.now(),
  doneAt: numberOf(stored['doneAt']),
});

/** Printing is claimed where each platform's orders come from. */
function requestFor(
  { notificationId: notification_id, platform }: ClaimedOrder,
  action: ClaimedAction,
  verb: 'claim' | 'release',
): [url: string, body: object] {
  if (action === 'print') return [printing(platform)[verb], { notification_id }];
  const { online_action_claim_url: claim, online_action_release_url: release } = environment;
  return [{ claim, release }[verb], { notification_id, action }];
}

function printing(platform: ClaimedOrder['platform']): Record<'claim' | 'release', string> {
  if (platform === 'qr')
    return { claim: environment.qr_menu_mark_printed_url, release: environment.qr_menu_release_printed_url };
  const family = platform === 'trendyol' || platform === 'reztoran' ? platform : 'deliveryhero';
  return {
    claim: environment[`${family}_print_claim_url`],
    release: environment[`${family}_print_release_url`],
  };
}
