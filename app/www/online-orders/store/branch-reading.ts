import { Injectable, computed, inject, signal } from '@angular/core';
import {
  CancelReason,
  OnlineOrder,
  PlatformRestaurant,
  ageCountsFrom,
  isTerminalStatus,
} from '../../checks/platforms/online-order';
import { PlatformContext } from '../../checks/platforms/order-record';
import { OrderPlatform } from '../../checks/platforms/platforms';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { withEntry } from '../../core/records/changed-copies';
import { sameRecord } from '../../core/records/same-record';
import { pauseFor } from '../../core/requests/pause-for';
import { NoAnswer, Refusal } from '../../core/requests/server-calls';
import { atLeastNow } from '../../core/session/server-clock';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RepeatedTask } from '../../core/time/repeated-task';
import { DeliveryHeroAdapter } from './adapters/deliveryhero.adapter';
import { FuudyAdapter } from './adapters/fuudy.adapter';
import { MigrosYemekAdapter } from './adapters/migrosyemek.adapter';
import { PlatformAdapter } from './adapters/platform-adapter';
import { ReztoranAdapter } from './adapters/reztoran.adapter';
import { TrendyolAdapter } from './adapters/trendyol.adapter';

const TICK_MS = 5_000;
/** The server tells of every new order. This is for what it has not told. */
const POLL_MS = 120_000;
/** While nobody tells, or the last answer did not come. */
const CAREFUL_POLL_MS = 20_000;
const RESTS_AGE_MS = 300_000;
/** While somebody looks at the branches themselves. */
const WATCHED_RESTS_AGE_MS = 20_000;
/** So long a platform that was switched off has orders that matter. */
const LEFT_OPEN_MS = 12 * 60 * 60_000;
/** A busy evening brings many events at once. */
const PAUSE_MS = 250;

/** A branch of the business on a platform. */
interface Branch {
  readonly key: string;
  readonly adapter: PlatformAdapter;
  readonly context: PlatformContext;
  /** New orders come from there. Those that came before somebody has switched it off are still to be finished. */
  readonly isOn: boolean;
}

/** What is known of a branch. */
interface Known {
  readonly orders: readonly OnlineOrder[];
  /** When they were asked for, by a clock that nobody moves. */
  readonly askedAt: number;
  readonly rests: readonly PlatformRestaurant[];
  /** Why its last reading failed. */
  readonly failure: 'offline' | 'unavailable' | null;
}

const nothing: Known = { orders: [], askedAt: 0, rests: [], failure: null };

/**
 * Reads the branches of the business on all platforms, each by itself: one that does not answer keeps what is known of it,
 * and takes nothing from the others. Of several answers that overtake each other the newest counts.
 */
@Injectable({ providedIn: 'root' })
export class BranchReading {
  private readonly storage = inject(TokenStorageService);
  private readonly socket = inject(PrimarySocketService);
  private readonly adapters: Readonly<Record<OrderPlatform, PlatformAdapter>> = {
    deliveryhero: inject(DeliveryHeroAdapter),
    trendyol: inject(TrendyolAdapter),
    migrosyemek: inject(MigrosYemekAdapter),
    fuudy: inject(FuudyAdapter),
    reztoran: inject(ReztoranAdapter),
  };

  private readonly known = signal<ReadonlyMap<string, Known>>(new Map());
  private readonly reasons = signal<ReadonlyMap<OrderPlatform, readonly CancelReason[]>>(new Map());
  private readonly running = signal(0);
  private readonly branches = computed<readonly Branch[]>(() =>
    Object.values(this.adapters).flatMap((adapter) =>
      adapter.contexts().map((context) => {
        const key = [adapter.platform, context.restId, context.chainId, context.remoteId].join(' ');
        return { key, adapter, context, isOn: adapter.isOn() };
      }),
    ),
  );

  private readonly open = computed(() => this.branches().filter(({ isOn }) => isOn));

  readonly orders = computed(() => this.branches().flatMap((branch) => this.ordersOf(branch)));
  readonly rests = computed(() => this.open().flatMap(({ key }) => this.of(key).rests));
  readonly isReading = computed(() => this.running() > 0);
  readonly failures = computed(() => {
    const failed = this.open().flatMap(({ key, adapter: { platform } }) => {
      const { failure } = this.of(key);
      return failure ? [[platform, failure] as const] : [];
    });
    return new Map(failed);
  });

  /** When each branch was last asked for its orders, and for how it is itself, by a clock that nobody moves. */
  private readonly askedAt = new Map<string, number>();
  /** The turn of the newest answer to each question. */
  private readonly answered = new Map<string, number>();
  private readonly wanted = new Set<string>();
  /** Their reasons for cancelling are on the way. */
  private readonly askingWhy = new Map<OrderPlatform, Promise<void>>();
  /** The screens that show the branches. */
  private watchers = 0;
  private isPausing = false;
  private turns = 0;
  private readonly timer = new RepeatedTask(TICK_MS, () => this.readDue());

  start(): void {
    this.timer.start();
    this.readDue();
  }

  stop(): void {
    this.timer.stop();
    this.wanted.clear();
    this.askedAt.clear();
    this.answered.clear();
    this.known.set(new Map());
    this.reasons.set(new Map());
  }

  /** A screen shows the branches: until its `release` they are read often. */
  retain(): void {
    if (++this.watchers === 1) void this.readSoon();
  }

  release(): void {
    this.watchers = Math.max(0, this.watchers - 1);
  }

  adapterOf(platform: OrderPlatform): PlatformAdapter {
    return this.adapters[platform];
  }

  isActive(platform: OrderPlatform): boolean {
    return this.open().some(({ adapter }) => adapter.platform === platform);
  }

  /** Some platforms leave it to the till to know why an order may be cancelled. */
  reasonsOf(platform: OrderPlatform): readonly CancelReason[] {
    return this.reasons().get(platform) ?? this.adapterOf(platform).usualReasons;
  }

  /** Ends when nobody is asking for them any more. */
  reasonsRead(platform: OrderPlatform): Promise<void> {
    return this.askingWhy.get(platform) ?? Promise.resolve();
  }

  /** Reads what may be out of date: new branches, and those that were not read for a while. */
  readDue(): void {
    const now = performance.now();
    const isDue = (question: string, age: number) => now - (this.askedAt.get(question) ?? -Infinity) >= age;
    for (const branch of this.branchesOf()) {
      const isQuiet = !this.socket.connected() || this.of(branch.key).failure;
      if (isDue(branch.key, isQuiet ? CAREFUL_POLL_MS : POLL_MS)) {
        void this.readOrders(branch);
      }
      if (branch.isOn && isDue(restsOf(branch), this.watchers ? WATCHED_RESTS_AGE_MS : RESTS_AGE_MS))
        void this.readRests(branch);
    }
  }

  /** Reads the orders of one platform soon, or those of all with their branches. */
  async readSoon(platform?: OrderPlatform): Promise<void> {
    for (const branch of this.branchesOf(platform)) {
      this.wanted.add(branch.key);
      if (!platform && branch.isOn) void this.readRests(branch);
    }
    if (this.isPausing) return;
    this.isPausing = true;
    while (this.wanted.size) {
      const branches = this.branches().filter(({ key }) => this.wanted.has(key));
      this.wanted.clear();
      for (const branch of branches) void this.readOrders(branch);
      await pauseFor(PAUSE_MS);
    }
    this.isPausing = false;
  }

  /** Ends when every branch has answered, or has not. */
  async readNow(platform?: OrderPlatform): Promise<void> {
    await Promise.all(this.branchesOf(platform).map((branch) => this.readOrders(branch)));
  }

  /** Reads how a branch itself is. */
  async readRestNow({ platform, id }: PlatformRestaurant): Promise<void> {
    const tells = ({ key }: Branch) => this.of(key).rests.some((rest) => rest.id === id);
    await Promise.all(
      this.branchesOf(platform)
        .filter(tells)
        .map((branch) => this.readRests(branch)),
    );
  }

  /** When the platform was asked for what is known of the order; null when it tells of none. */
  lastAskedFor(notificationId: string): number | null {
    const tells = ({ orders }: Known) => orders.some((order) => order.notificationId === notificationId);
    return [...this.known().values()].find(tells)?.askedAt ?? null;
  }

  /** What is known before the next reading. */
  change(notificationId: string, change: Partial<OnlineOrder>): void {
    const changed = (order: OnlineOrder) =>
      order.notificationId === notificationId ? { ...order, ...change } : order;
    this.known.update(
      (all) => new Map([...all].map(([key, one]) => [key, { ...one, orders: one.orders.map(changed) }])),
    );
  }

  private async readOrders({ key, adapter, context, isOn }: Branch): Promise<void> {
    // Whoever hears of an order may want to reject it: the reasons can't wait for the next poll.
    this.readReasons(adapter);
    this.running.update((count) => count + 1);
    const askedAt = performance.now();
    await this.ask(key, () => adapter.fetchOrders(context), {
      answer: (now) => {
        const orders = likeBefore(this.of(key).orders, now);
        this.learn(key, { orders, askedAt, failure: null });
      },
      failure: (error) => {
        const isOffline = error instanceof NoAnswer && error.connectionBroke;
        if (isOn) this.learn(key, { failure: isOffline ? 'offline' : 'unavailable' });
        // Its keys may be gone: nobody asks there again.
        else if (error instanceof Refusal) this.learn(key, {});
      },
    });
    this.running.update((count) => count - 1);
  }

  private readRests(branch: Branch): Promise<void> {
    const { key, adapter, context } = branch;
    return this.ask(restsOf(branch), () => adapter.fetchRests(context), {
      answer: (rests) => this.learn(key, { rests }),
    });
  }

  private readReasons(adapter: PlatformAdapter): void {
    const { platform } = adapter;
    if (this.reasons().has(platform) || this.askingWhy.has(platform)) return;
    const asking = this.ask(platform, () => adapter.fetchCancelReasons(), {
      answer: (reasons) => reasons.length && this.reasons.update((all) => withEntry(all, platform, reasons)),
    }).finally(() => this.askingWhy.delete(platform));
    this.askingWhy.set(platform, asking);
  }

  private async ask<T>(
    question: string,
    request: () => Promise<T>,
    then: { answer: (answer: T) => unknown; failure?: (error: unknown) => void },
  ): Promise<void> {
    const { session } = this.storage;
    const turn = ++this.turns;
    const isNews = () => session === this.storage.session && turn > (this.answered.get(question) ?? 0);
    this.askedAt.set(question, performance.now());
    try {
      const answer = await request();
      if (!isNews()) return;
      this.answered.set(question, turn);
      then.answer(answer);
    } catch (error) {
      if (isNews()) then.failure?.(error);
    }
  }

  private branchesOf(platform?: OrderPlatform): readonly Branch[] {
    return this.branches().filter(
      (branch) => (!platform || branch.adapter.platform === platform) && this.isFollowed(branch),
    );
  }

  /** One that is off is read once, and on while orders are open there. */
  private isFollowed(branch: Branch): boolean {
    const isAnyOpen = () => this.ordersOf(branch).some(({ status }) => !isTerminalStatus(status));
    return branch.isOn || !this.known().has(branch.key) || isAnyOpen();
  }

  private ordersOf({ key, isOn }: Branch): readonly OnlineOrder[] {
    const { orders } = this.of(key);
    const isOld = (order: OnlineOrder) => atLeastNow() - ageCountsFrom(order) > LEFT_OPEN_MS;
    return isOn ? orders : orders.filter((order) => !isOld(order));
  }

  private of(key: string): Known {
    return this.known().get(key) ?? nothing;
  }

  private learn(key: string, news: Partial<Known>): void {
    this.known.update((all) => withEntry(all, key, { ...(all.get(key) ?? nothing), ...news }));
  }
}

const restsOf = ({ key }: Branch): string => `${key} itself`;

/** An order that has not changed stays the same object: nothing that shows it is drawn again. */
function likeBefore(before: readonly OnlineOrder[], now: readonly OnlineOrder[]): readonly OnlineOrder[] {
  const known = new Map(before.map((order) => [order.notificationId, order]));
  return now.map((order) => {
    const same = known.get(order.notificationId);
    return same && sameRecord(same, order) ? same : order;
  });
}
