/*
 * Makes orders and items with ready values for tests, and plays the orders service in memory
 * behind the same injection token. A test fills the list through `show`, gives `provider` to
 * Angular, and the code under test then reads the signals and calls the steps. Steps and requests
 * leave a line in `asked` in the order of the calls, so a test can compare the whole array.
 * Accepting, preparing and rejecting share one path, which changes the shown order first and puts
 * the old list back on a refusal.
 */
import { Provider, signal } from '@angular/core';
import {
  CancelReason,
  OnlineOrder,
  OnlineOrderItem,
  OnlineOrderStatus,
  PlatformRestaurant,
} from '../../checks/platforms/online-order';
import { OnlineActionResult, OnlineOrdersService } from '../store/online-orders.service';

/**
 * The given fields are spread last and win. Nothing is worked out from them: with `{ count: 3 }`
 * the `lineTotal` is still 100, so a test that adds up money has to give both.
 */
export const sampleItem = (item: Partial<OnlineOrderItem> = {}): OnlineOrderItem => ({
  id: 'pide',
  name: 'Pide',
  count: 1,
  price: 100,
  lineTotal: 100,
  printer: '',
  note: '',
  options: [],
  ...item,
});

/**
 * Nested objects are replaced whole, so a given `customer` or `payment` must be complete. Two
 * orders in one list need their own `notificationId`, or both are 'n1': `find` gives the first,
 * and a step patches both.
 */
export const sampleOrder = (order: Partial<OnlineOrder> = {}): OnlineOrder => ({
  platform: 'deliveryhero',
  notificationId: 'n1',
  code: 'YS-17',
  restId: '',
  restName: '',
  status: OnlineOrderStatus.pending,
  rawStatus: '',
  isReady: false,
  createdAt: new Date().toISOString(),
  acceptedAt: '',
  expiresAt: '',
  customer: { id: '', name: 'Deniz Kaya', phone: '' },
  items: [sampleItem()],
  note: '',
  restNote: '',
  isPreOrder: false,
  scheduledAt: '',
  expectedAt: '',
  addressLines: [],
  isPlatformCourier: false,
  total: 100,
  discount: 0,
  taxTotal: 0,
  deliveryFee: 0,
  ref: { orderId: '', token: '', chainId: '', remoteId: '' },
  payment: { label: '', methodIndex: null, isPaidOnline: true },
  deskId: '',
  cancelReason: '',
  isRead: false,
  raw: {},
  ...order,
});

/** The orders of a test, and what was asked of the platforms; what it names in `refused` they refuse. */
export class PlayedOrders {
  private readonly all = signal<readonly OnlineOrder[]>([]);
  private readonly busy = signal('');
  readonly orders = this.all.asReadonly();
  readonly syncing = signal(false);
  readonly rests = signal<readonly PlatformRestaurant[]>([]);
  readonly degradedPlatforms = signal<readonly { platform: string }[]>([]);
  readonly asked: string[] = [];
  /**
   * Holds the name of a step, such as 'accept', or for `setRestStatus` a state or the id of a
   * restaurant.
   */
  refused = '';

  /**
   * Hands out this very instance, so the test and the injected code share the same signals.
   */
  readonly provider: Provider = { provide: OnlineOrdersService, useValue: this };

  show(...orders: OnlineOrder[]): void {
    this.all.set(orders);
  }

  find(id: string): OnlineOrder | undefined {
    return this.all().find(({ notificationId }) => notificationId === id);
  }

  linesAsSold({ items }: OnlineOrder): readonly OnlineOrderItem[] {
    return items;
  }

  isPending(id: string): boolean {
    return this.busy() === id;
  }

  isPlatformActive(): boolean {
    return true;
  }

  canPrepare(platform: string): boolean {
    return platform !== 'fuudy';
  }

  cancelReasons(): readonly CancelReason[] {
    return [{ id: '7', text: 'Ürün bitti' }];
  }

  async reasonOnPaper({ cancelReason }: OnlineOrder): Promise<string> {
    return cancelReason;
  }

  reasonInWords(_: string, reason: string): string {
    return reason;
  }

  askForReasons(): void {
    if (!this.cancelReasons().length) this.refresh();
  }

  async refreshNow(): Promise<void> {
    this.asked.push('refresh');
  }

  async askAbout({ notificationId }: OnlineOrder): Promise<OnlineOrder | undefined> {
    await this.refreshNow();
    return this.find(notificationId);
  }

  refresh(): void {
    this.asked.push('refresh');
  }

  accept(order: OnlineOrder): Promise<OnlineActionResult> {
    return this.step('accept', order, { status: OnlineOrderStatus.accepted });
  }

  /**
   * Only the flag changes here; the status stays as it was.
   */
  prepare(order: OnlineOrder): Promise<OnlineActionResult> {
    return this.step('prepare', order, { isReady: true });
  }

  reject(order: OnlineOrder): Promise<OnlineActionResult> {
    return this.step('reject', order, { status: OnlineOrderStatus.cancelled });
  }

  async openDesk({ notificationId }: OnlineOrder): Promise<string> {
    this.asked.push(`desk ${notificationId}`);
    return `desk-${notificationId}`;
  }

  async setRestStatus({ id }: { id: string }, state: string, minutes?: number): Promise<OnlineActionResult> {
    // Minutes are left out when absent or 0: 'closed' for 'r1' with 30 gives 'closed 30 r1',
    // without them 'closed r1'.
    this.asked.push([state, ...(minutes ? [minutes] : []), id].join(' '));
    return { ok: ![state, id].includes(this.refused), message: '' };
  }

  /** As the real one it shows the step before the platform has answered. */
  private async step(
    name: string,
    order: OnlineOrder,
    patch: Partial<OnlineOrder>,
  ): Promise<OnlineActionResult> {
    const { notificationId: id } = order;
    // Kept whole for the way back: on a refusal this list replaces whatever was shown in the
    // meantime.
    const before = this.all();
    this.asked.push(`${name} ${id}`);
    this.busy.set(id);
    this.show(...before.map((one) => (one.notificationId === id ? { ...one, ...patch } : one)));
    // Leaves a moment in which the changed order and its pending id can be seen. Under fake timers
    // the clock has to be moved on by 20 ms.
    await new Promise((done) => setTimeout(done, 20));
    // Read after the wait, so a test may still set it while the step is under way.
    const ok = this.refused !== name;
    if (!ok) this.show(...before);
    this.busy.set('');
    return { ok, message: '' };
  }
}
