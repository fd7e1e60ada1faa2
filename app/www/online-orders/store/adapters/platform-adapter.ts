import { inject } from '@angular/core';
import {
  CancelReason,
  OnlineOrder,
  OnlineOrderItem,
  PlatformRestaurant,
} from '../../../checks/platforms/online-order';
import { PlatformContext, linesAsSold } from '../../../checks/platforms/order-record';
import { OrderPlatform, isPlatformSwitchOn } from '../../../checks/platforms/platforms';
import { Translations } from '../../../core/languages/translations';
import { ServerRecord, listOf, recordOf, recordsOf, textOf } from '../../../core/records/server-record';
import { Refusal, ServerCalls, silently } from '../../../core/requests/server-calls';
import { RestSettings } from '../../../core/session/session-records';
import { TokenStorageService } from '../../../core/session/token-storage.service';

/** The steps that only go forward. */
export type OrderAdvance = 'accept' | 'prepare' | 'dispatch' | 'complete';

/** The addresses of one platform; what it can't do has none. */
interface PlatformUrls extends Partial<Record<OrderAdvance, string>> {
  orders: string;
  reject: string;
  openDesk: string;
  rests?: string;
  reasons?: string;
  setRestStatus?: string;
}

/** The server asks the platform, which takes its time. */
const options = { ...silently, waitMs: 25_000 };

/** How the server is asked about the orders of one platform, and told what happens to them. */
export abstract class PlatformAdapter {
  protected readonly storage = inject(TokenStorageService);
  protected readonly translations = inject(Translations);
  private readonly calls = inject(ServerCalls);

  abstract readonly platform: OrderPlatform;
  /** What an order may be cancelled for while the server names nothing. */
  readonly usualReasons: readonly CancelReason[] = [];
  protected abstract readonly urls: PlatformUrls;

  /** The branches of the business there, also while the platform is switched off. Follows the settings. */
  abstract contexts(): readonly PlatformContext[];
  protected abstract readOrder(record: ServerRecord, context: PlatformContext): OnlineOrder;
  protected abstract advanceBody(order: OnlineOrder, step: OrderAdvance): object;
  protected abstract rejectBody(order: OnlineOrder, reason: CancelReason): object;
  protected abstract deskBody(order: OnlineOrder): object;

  /** The business takes new orders there. */
  isOn(): boolean {
    return isPlatformSwitchOn(this.settings(), this.platform, 'enabled');
  }

  get canPrepare(): boolean {
    return this.urls.prepare !== undefined;
  }

  linesAsSold(order: OnlineOrder): readonly OnlineOrderItem[] {
    return linesAsSold(order, (record, context) => this.readOrder(record, context));
  }

  fetchOrders(context: PlatformContext): Promise<OnlineOrder[]> {
    return this.list(this.urls.orders, this.query(context), (record) => this.readOrder(record, context));
  }

  async fetchRests(context: PlatformContext): Promise<PlatformRestaurant[]> {
    const { rests } = this.urls;
    return rests
      ? this.list(rests, this.query(context), (record) => this.readRest(record, context))
      : Promise.resolve([]);
  }

  async fetchCancelReasons(): Promise<CancelReason[]> {
    const { reasons } = this.urls;
    const all = reasons ? await this.list(reasons, {}, (record) => this.readReason(record)) : [];
    return all.filter(({ id }) => id);
  }

  async advance(order: OnlineOrder, step: OrderAdvance): Promise<void> {
    const url = this.urls[step];
    if (!url) throw new Refusal({ message: this.say('NO_READY_STEP') });
    await this.put(url, this.advanceBody(order, step));
  }

  async reject(order: OnlineOrder, reason: CancelReason): Promise<void> {
    await this.put(this.urls.reject, this.rejectBody(order, reason));
  }

  /** Gives the desk's id. */
  openDesk(order: OnlineOrder): Promise<string> {
    const rest_id = order.restId || this.storage.getRestId();
    const body = { rest_id, notification_id: order.notificationId, ...this.deskBody(order) };
    return this.calls.post(this.urls.openDesk, body, (data) => textOf(recordOf(data)?.['_id']), options);
  }

  async setRestStatus(rest: PlatformRestaurant, state: string, closingMinutes?: number): Promise<void> {
    const { setRestStatus } = this.urls;
    if (!setRestStatus) throw new Refusal({ message: this.say('REST_STATUS_ELSEWHERE') });
    if (!rest.platformRestaurantId) throw new Refusal({ message: this.say('REST_UNKNOWN') });
    const { remoteId: remote_id, platformRestaurantId } = rest;
    const body = { remote_id, platformRestaurantId, availabilityState: state };
    const answer = await this.put(setRestStatus, { ...body, ...this.restBody(rest, state, closingMinutes) });
    this.checkRestStatus(state, recordOf(answer) ?? {});
  }

  protected query({ restId: rest_id, remoteId: remote_id }: PlatformContext): Record<string, string> {
    return { rest_id, remote_id };
  }

  protected readRest(_record: ServerRecord, _context: PlatformContext): PlatformRestaurant {
    throw new Error('This platform has no branches to read');
  }

  protected readReason(record: ServerRecord): CancelReason {
    return { id: textOf(record['id']), text: textOf(record['text']) || textOf(record['id']) };
  }

  protected restBody(_rest: PlatformRestaurant, _state: string, _closingMinutes?: number): object {
    return {};
  }

  /** Some platforms say yes and leave the branch as it was. */
  protected checkRestStatus(_wanted: string, _answer: ServerRecord): void {
    // Most have no more to say than yes.
  }

  protected settings(): RestSettings {
    return this.storage.getRest()?.settings ?? {};
  }

  /** The branches that a setting lists, with the names of the fields that identify them. */
  protected branchesIn(
    list: unknown,
    read: (entry: ServerRecord) => { remoteId: string; chainId?: string },
  ): PlatformContext[] {
    const restId = this.storage.getRestId();
    if (!restId) return [];
    return listOf(list)
      .map((value) => recordOf(value) ?? {})
      .map((entry) => ({ restId, chainId: '', restName: textOf(entry['rest_name']), ...read(entry) }));
  }

  protected say(key: string, platform = ''): string {
    return this.translations.text(`NOTIFICATIONS.ONLINE_ORDER_STORE.${key}`, { platform });
  }

  private put(url: string, body: object): Promise<unknown> {
    return this.calls.put(url, body, (data) => data, options);
  }

  private list<T>(
    url: string,
    params: Record<string, string>,
    read: (record: ServerRecord) => T,
  ): Promise<T[]> {
    const filled = Object.fromEntries(Object.entries(params).filter(([, value]) => value));
    return this.calls.get(url, filled, (data) => recordsOf(data).map(read), options);
  }
}

/** Some platforms count their reasons, and want the number back as one. */
export const asNumber = (id: string): number | string => Number(id) || id;
