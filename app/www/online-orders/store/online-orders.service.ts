import { Injectable, computed, inject, signal } from '@angular/core';
import {
  CancelReason,
  OnlineOrder,
  OnlineOrderItem,
  OnlineOrderStatus,
  PlatformRestaurant,
} from '../../checks/platforms/online-order';
import { OrderPlatform, PLATFORMS } from '../../checks/platforms/platforms';
import { Translations } from '../../core/languages/translations';
import { withEntry } from '../../core/records/changed-copies';
import { pauseFor } from '../../core/requests/pause-for';
import { isNoInWords } from '../../core/requests/real-no';
import { NoAnswer } from '../../core/requests/server-calls';
import { failureOf } from '../../core/requests/server-failures';
import { SessionStore } from '../../core/session/session-stores';
import { PlatformTroubles } from '../../tables/saloons/platform-troubles';
import { BranchReading } from './branch-reading';
import { DeskCancel } from './desk-cancel';
import { OrderMove, afterStep, hasTaken } from './order-steps';

/** How a step of an order ended; `message` says why not. */
export interface OnlineActionResult {
  readonly ok: boolean;
  readonly message: string;
  /** The platform itself said no, in words: it may have taken an earlier try whose answer got lost. */
  readonly isRefused?: boolean;
}

export interface PlatformHealth {
  readonly platform: OrderPlatform;
  readonly ok: boolean;
  readonly message: string;
}

/** What this till has done to an order, ahead of what the platform tells. */
interface Mark {
  readonly order: OnlineOrder;
  readonly step: OrderMove;
  /** The step is still on its way. */
  readonly isPending: boolean;
}

/** So long a platform may go on telling the order as it was before a step that it has taken. */
const GUARD_MS = 90_000;
/** How often a till looks whether the platform was asked since. */
const LOOK_MS = 5_000;
/** After a step the order is read again. */
const VERIFY_MS = 2_000;

/** The kitchen cooks meanwhile. */
const REASONS_WAIT_MS = 4_000;

const DONE: OnlineActionResult = { ok: true, message: '' };

/** The orders of all delivery platforms, and what can be done with them. */
@Injectable({ providedIn: 'root' })
export class OnlineOrdersService implements SessionStore {
  private readonly reading = inject(BranchReading);
  private readonly deskCancel = inject(DeskCancel);
  private readonly translations = inject(Translations);

  private readonly marks = signal<ReadonlyMap<string, Mark>>(new Map());
  private readonly underWay = new Map<string, { step: OrderMove; result: Promise<OnlineActionResult> }>();
  private verifyTimer?: ReturnType<typeof setTimeout>;

  /** Each once, as this till has left it. */
  readonly orders = computed<readonly OnlineOrder[]>(() => {
    const orders = new Map<string, OnlineOrder>();
    for (const order of this.reading.orders())
      if (!orders.has(order.notificationId)) orders.set(order.notificationId, order);
    for (const [id, { order, step, isPending }] of this.marks()) {
      // A platform may already have taken it off its list: the kitchen still has to hear of what was rejected.
      const known = orders.get(id) ?? (isPending || step === 'reject' ? order : null);
      if (known) orders.set(id, afterStep(known, step));
    }
    return [...orders.values()].map((order) => {
      const cancelReason = this.reasonInWords(order.platform, order.cancelReason);
      return cancelReason === order.cancelReason ? order : { ...order, cancelReason };
    });
  });

  readonly rests = this.reading.rests;
  readonly syncing = this.reading.isReading;

  /** The platforms whose orders may be out of date, with what to tell people. */
  readonly degradedPlatforms = computed<readonly PlatformHealth[]>(() =>
    [...this.reading.failures()].map(([platform, failure]) => {
      const key = failure === 'offline' ? 'PLATFORM_OFFLINE' : 'PLATFORM_UNAVAILABLE';
      const message = this.say(`NOTIFICATIONS.ONLINE_ORDER_STORE.${key}`, PLATFORMS[platform].label);
      return { platform, ok: false, message };
    }),
  );

  constructor() {
    const troubled = computed(() => new Set(this.reading.failures().keys()));
    inject(PlatformTroubles).follow(troubled);
  }

  sessionStarted(): void {
    this.reading.start();
  }

  /** A platform may have been switched on. */
  accountChanged(): void {
    this.reading.readDue();
  }

  connected(): void {
    this.refresh();
  }

  backOnline(): void {
    this.refresh();
  }

  sessionEnded(): void {
    clearTimeout(this.verifyTimer);
    this.marks.set(new Map());
    this.reading.stop();
  }

  /** The order as this till has left it, while its platform lists it. */
  find(id: string): OnlineOrder | undefined {
    return this.orders().find(({ notificationId }) => notificationId === id);
  }

  /** The dishes with all that the guest chose. */
  linesAsSold(order: OnlineOrder): readonly OnlineOrderItem[] {
    return this.reading.adapterOf(order.platform).linesAsSold(order);
  }

  /** An order while one of its steps is on its way to the platform. */
  isPending(notificationId: string): boolean {
    return this.marks().get(notificationId)?.isPending ?? false;
  }

  /** The business takes new orders there. Some that came before may still be open where it does not. */
  isPlatformActive(platform: OrderPlatform): boolean {
    return this.reading.isActive(platform);
  }

  canPrepare(platform: OrderPlatform): boolean {
    return this.reading.adapterOf(platform).canPrepare;
  }

  cancelReasons(platform: OrderPlatform): readonly CancelReason[] {
    return this.reading.reasonsOf(platform);
  }

  /** Of some reasons nobody tells more than their ids. */
  reasonInWords(platform: OrderPlatform, reason: string): string {
    return (reason && this.cancelReasons(platform).find(({ id }) => id === reason)?.text) || reason;
  }

  /** The same for paper, which nobody corrects: a page that has just started waits a moment for the platform's words. */
  async reasonOnPaper({ platform, cancelReason }: OnlineOrder): Promise<string> {
    if (cancelReason) await Promise.race([this.reading.reasonsRead(platform), pauseFor(REASONS_WAIT_MS)]);
    return this.reasonInWords(platform, cancelReason);
  }

  /** Somebody is about to choose one: a platform that has not told any yet is asked again. */
  askForReasons(platform: OrderPlatform): void {
    if (!this.cancelReasons(platform).length) this.refresh(platform);
  }

  /** A screen shows how the branches are; `release` follows when it is left. */
  retain(): void {
    this.reading.retain();
  }

  release(): void {
    this.reading.release();
  }

  /** Reads the orders of one platform again, soon, or all branches with their orders. */
  refresh(platform?: OrderPlatform): void {
    void this.reading.readSoon(platform);
  }

  /** Reads the orders of one platform now, or of all, and answers when that has ended. */
  refreshNow(platform?: OrderPlatform): Promise<void> {
    return this.reading.readNow(platform);
  }

  /** The order as its platform tells it right now; undefined where it tells of none, or does not answer. */
  async askAbout({ notificationId: id, platform }: OnlineOrder): Promise<OnlineOrder | undefined> {
    const since = performance.now();
    await this.refreshNow(platform);
    return (this.reading.lastAskedFor(id) ?? -1) < since ? undefined : this.find(id);
  }

  accept(order: OnlineOrder): Promise<OnlineActionResult> {
    return this.take(order, 'accept');
  }

  prepare(order: OnlineOrder): Promise<OnlineActionResult> {
    if (this.canPrepare(order.platform)) return this.take(order, 'prepare');
    return Promise.resolve({
      ok: false,
      message: this.say('NOTIFICATIONS.ONLINE_ORDER_STORE.NO_READY_STEP'),
    });
  }

  dispatch(order: OnlineOrder): Promise<OnlineActionResult> {
    return this.take(order, 'dispatch');
  }

  complete(order: OnlineOrder): Promise<OnlineActionResult> {
    return this.take(order, 'complete');
  }

  /** What was ordered comes off the order's table too. This till sees to it, unless another one was faster. */
  reject(order: OnlineOrder, reason: CancelReason): Promise<OnlineActionResult> {
    const { promise: isRejected, resolve } = Promise.withResolvers<boolean>();
    void this.deskCancel.run(order, reason.text, isRejected);
    const result = this.take(order, 'reject', reason);
    void result.then(({ ok }) => resolve(ok));
    return result;
  }

  /** The server has said so. Not every platform goes on listing what is over. */
  cancelledThere(notificationId: string, cancelReason: string): void {
    this.reading.change(notificationId, { status: OnlineOrderStatus.cancelled, cancelReason });
  }

  /** The desk that the server opens for the order, or has opened before; null when that failed. */
  async openDesk(order: OnlineOrder): Promise<string | null> {
    const { platform, notificationId } = order;
    let deskId = await this.reading
      .adapterOf(platform)
      .openDesk(order)
      .catch(() => '');
    if (deskId) this.reading.change(notificationId, { deskId });
    else {
      await this.reading.readNow(platform);
      deskId = this.told(notificationId)?.deskId ?? '';
    }
    return deskId || null;
  }

  async setRestStatus(
    rest: PlatformRestaurant,
    state: string,
    closingMinutes?: number,
  ): Promise<OnlineActionResult> {
    const { platform, id } = rest;
    const result = await this.reading
      .adapterOf(platform)
      .setRestStatus(rest, state, closingMinutes)
      .catch((error: unknown) => error ?? new NoAnswer());
    await this.reading.readRestNow(rest);
    const now = this.rests().find((one) => one.platform === platform && one.id === id);
    const isDone = state === 'OPEN' ? now?.isOpen : now?.availabilityState.startsWith('CLOSED');
    const isLost = result instanceof NoAnswer && isDone;
    return result && !isLost ? this.failed(result) : DONE;
  }

  /** A second tap hears what becomes of the first; another step waits for it. */
  private take(order: OnlineOrder, step: OrderMove, reason?: CancelReason): Promise<OnlineActionResult> {
    const id = order.notificationId;
    const earlier = this.underWay.get(id);
    if (earlier?.step === step) return earlier.result;
    const result = this.takeAfter(earlier?.result, order, step, reason).finally(() => {
      if (this.underWay.get(id)?.result === result) this.underWay.delete(id);
    });
    this.underWay.set(id, { step, result });
    return result;
  }

  private async takeAfter(
    earlier: Promise<unknown> | undefined,
    order: OnlineOrder,
    step: OrderMove,
    reason?: CancelReason,
  ): Promise<OnlineActionResult> {
    if (earlier) await earlier;
    const { notificationId: id, platform } = order;
    const before = this.marks().get(id) ?? null;
    const adapter = this.reading.adapterOf(platform);
    this.mark(id, { order, step, isPending: true });
    try {
      if (step === 'reject') await adapter.reject(order, reason!);
      else await adapter.advance(order, step);
    } catch (error) {
      // The answer may have got lost, and the no may mean that somebody was faster.
      const known = this.told(id);
      await this.reading.readNow(platform);
      const now = this.told(id);
      // Some platforms tell no more of what is over, but a no in words may tell that it ended otherwise.
      const isGone = known && !now && (step === 'complete' || step === 'reject') && !isNoInWords(error);
      if (!isGone && !(now && hasTaken(now, step))) {
        if (before) this.guard(id, before);
        else this.mark(id, null);
        return this.failed(error);
      }
    }
    this.guard(id, { order, step, isPending: false });
    clearTimeout(this.verifyTimer);
    this.verifyTimer = setTimeout(() => this.refresh(), VERIFY_MS);
    return DONE;
  }

  /** The order as its platform tells it. */
  private told(id: string): OnlineOrder | undefined {
    return this.reading.orders().find(({ notificationId }) => notificationId === id);
  }

  private mark(id: string, mark: Mark | null): void {
    this.marks.update((all) => withEntry(all, id, mark));
  }

  /** From now on only for a while, and until the platform was asked after that: an older answer knows nothing of the step. */
  private guard(id: string, mark: Mark): void {
    this.mark(id, mark);
    const end = performance.now() + GUARD_MS;
    const look = () => {
      if (this.marks().get(id) !== mark) return;
      const askedAt = this.reading.lastAskedFor(id);
      const now = this.told(id);
      const isTold = !!now && hasTaken(now, mark.step);
      if (!isTold && askedAt !== null && askedAt < end) setTimeout(look, LOOK_MS);
      else this.mark(id, null);
    };
    setTimeout(look, GUARD_MS);
  }

  private failed(error: unknown): OnlineActionResult {
    const failure = failureOf(error);
    const isOffline = failure instanceof NoAnswer && failure.connectionBroke;
    const otherwise = this.say(
      `NOTIFICATIONS.ONLINE_ORDER_HTTP.${isOffline ? 'CHECK_CONNECTION' : 'GENERIC_ERROR'}`,
    );
    return { ok: false, message: failure.message || otherwise, isRefused: isNoInWords(failure) };
  }

  private say(key: string, platform = ''): string {
    return this.translations.text(key, { platform });
  }
}
