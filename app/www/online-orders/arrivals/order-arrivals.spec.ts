/*
 * Drives OrderArrivals through played orders and checks which toasts it offers and when it rings.
 * The chime, the order actions, the feed, the inbox, the login and the storage are stubs, some
 * backed by signals or by a settings object that the tests change. A test sets these up, calls
 * tell() to show a list of orders and run the effects, moves the fake clock with after() where
 * time matters, and then reads the toasts. The stubs are shared between tests, so beforeEach puts
 * them back before it builds a new service.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { AuthService } from '../../core/session/auth.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { OrderToastComponent } from '../../shell/toasts/order-toast.component';
import { HoldButtonComponent } from '../../shell/widgets/hold-button.component';
import { PlayedOrders, sampleOrder } from '../testing/sample-orders';
import { InboxDoor } from '../inbox/inbox-door';
import { NotificationFeed } from '../inbox/notification-feed';
import { OrderActions } from '../order-actions';
import { Chime } from './chime';
import { OrderArrivals } from './order-arrivals';

const ring = vi.fn<Chime['ring']>();
let orders: PlayedOrders;
let arrivals: OrderArrivals;
/**
 * Signals, because the service reads them inside its computed values and effects, which run again
 * when a test sets them.
 */
const isUnlocked = signal(true);
const isUnread = signal(true);
const settings: Record<string, unknown> = {};

beforeEach(() => {
  vi.useFakeTimers();
  // take() calls catch on what ring() returns, so the mock needs a promise; after a bare reset it
  // would return undefined.
  ring.mockReset().mockResolvedValue();
  isUnlocked.set(true);
  isUnread.set(true);
  // The storage stub hands out this same object, so it is emptied in place.
  for (const key of Object.keys(settings)) delete settings[key];
  orders = new PlayedOrders();
  const actions = {
    isBusy: ({ notificationId }: OnlineOrder) => orders.isPending(notificationId),
    accept: async (order: OnlineOrder) => (await orders.accept(order)).ok,
    reject: async (order: OnlineOrder) => (await orders.reject(order)).ok,
  };
  TestBed.configureTestingModule({
    providers: [
      orders.provider,
      { provide: Chime, useValue: { ring } },
      { provide: OrderActions, useValue: actions },
      {
        provide: NotificationFeed,
        useValue: { isOrderUnread: () => isUnread(), markOrderRead: async () => undefined },
      },
      { provide: InboxDoor, useValue: { isOpen: () => false } },
      { provide: AuthService, useValue: { isPersonnelLoggedIn: isUnlocked } },
      {
        provide: TokenStorageService,
        useValue: { getRest: () => ({ _id: 'r1', settings }), getPersonnel: () => null },
      },
    ],
  });
  // The constructor registers the effects here, but they wait for the first tick.
  arrivals = TestBed.inject(OrderArrivals);
});
afterEach(() => vi.useRealTimers());

/**
 * Ids go by position: the first patch is n0 in each call, so a second call with one patch speaks
 * of the same order again.
 */
function tell(...patches: Partial<OnlineOrder>[]): void {
  orders.show(...patches.map((patch, i) => sampleOrder({ notificationId: `n${i}`, ...patch })));
  TestBed.tick();
}
async function after(ms: number): Promise<void> {
  await vi.advanceTimersByTimeAsync(ms);
  TestBed.tick();
}
const states = () => arrivals.toasts().map(({ state }) => state);

it('tells of a new order once, and of none that somebody has dealt with or read', () => {
  const batch = [{}, { status: 1 }, { isRead: true }, { expiresAt: new Date(0).toISOString() }] as const;
  tell(...batch);
  // A platform may lose sight of it for a moment, or has no more to say of what was cancelled.
  tell();
  // The arrival is kept but hidden, since a pending order that the list lacks is not known. When
  // it returns, its id is already seen, so the toast comes back without a second ring.
  expect(states()).toEqual([]);
  tell(...batch);
  expect(states()).toEqual(['pending']);
  expect(ring).toHaveBeenCalledOnce();
});

it('is silent only for platforms whose sound is off', () => {
  settings['trendyol_sesli_uyari'] = false;
  tell({ platform: 'trendyol' });
  expect(ring).not.toHaveBeenCalled();
  // n0 was seen before and n1 is muted, so n2 alone causes the ring.
  tell({ platform: 'trendyol' }, { platform: 'trendyol' }, { platform: 'fuudy' });
  expect(ring).toHaveBeenCalledOnce();
});

it('asks the platform once more for reasons that it has not told yet when somebody rejects from the toast', () => {
  vi.spyOn(orders, 'cancelReasons').mockReturnValue([]);
  tell({});
  const fixture = TestBed.createComponent(OrderToastComponent);
  fixture.componentRef.setInput('toast', arrivals.toasts()[0]);
  fixture.componentRef.setInput('isExpanded', true);
  fixture.detectChanges();
  fixture.debugElement.query(By.directive(HoldButtonComponent)).triggerEventHandler('held');
  expect(orders.asked).toEqual(['refresh']);
});

it('a locked till is heard at once and shows the order after the PIN', () => {
  isUnlocked.set(false);
  tell({});
  expect(ring).toHaveBeenCalledOnce();
  expect(states()).toEqual([]);
  isUnlocked.set(true);
  expect(states()).toEqual(['pending']);
});

it('shows nothing after the PIN that somebody has read in the inbox meanwhile', () => {
  isUnlocked.set(false);
  tell({});
  isUnread.set(false);
  // Must run before the unlocking: follow() drops read orders only while the toasts are held back.
  TestBed.tick();
  isUnlocked.set(true);
  expect(states()).toEqual([]);
});

it.each([
  ['accepted', { status: 1 }],
  ['cancelled', { status: -1 }],
  ['expired', { expiresAt: new Date(0).toISOString() }],
] as const)('an order that was %s elsewhere says so and goes', async (outcome, patch) => {
  tell({});
  tell(patch);
  await after(1000);
  expect(states()).toEqual([outcome]);
  // An outcome stays for 6000 ms, and by now 8000 have passed.
  await after(7000);
  expect(states()).toEqual([]);
});

it.each([
  ['accept', '', 'accepted', '#YS-17'],
  ['accept', 'accept', 'pending', expect.stringContaining('YS-17')],
  ['reject', '', 'rejected', '#YS-17 · Ürün bitti'],
  ['reject', 'reject', 'pending', expect.stringContaining('YS-17')],
] as const)('waits for the platform’s word on %s (refused: "%s")', async (step, refused, state, detail) => {
  orders.refused = refused;
  tell({});
  arrivals.toasts()[0][step]?.('7');
  await after(1);
  // While the answer is under way, follow() settles no outcome.
  expect(arrivals.toasts()[0]).toMatchObject({ state: 'pending', isBusy: true });
  await after(1000);
  expect(arrivals.toasts()[0]).toMatchObject({ state, detail });
});

it('an order that no till has accepted by itself after 15 s can be accepted by hand', async () => {
  settings['deliveryhero_otomatik_onay'] = true;
  tell({});
  expect(arrivals.toasts()[0].accept).toBeUndefined();
  // The wait ends when 15,000 ms are reached, not exceeded: the check is a strict "less than".
  await after(15_000);
  expect(arrivals.toasts()[0].accept).toBeDefined();
});
