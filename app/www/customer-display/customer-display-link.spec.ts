/*
 * Checks which display gets which state, by running the real link against a relay that only
 * records, a faked desktop API or the far end of the display channel. The surroundings have to be
 * in place before the link is injected, since it picks its platform and driver while it is
 * constructed. The tests then start it, change its target, switch or guest, and compare what
 * arrived. Deliveries pass through effects and promises, so an expectation often has to wait for
 * them first.
 */
import { TestBed } from '@angular/core/testing';
import { NEVER } from 'rxjs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { CustomerDisplayLink } from './customer-display-link';
import { CustomerDisplayState } from './customer-display-state';
import { openDisplayChannel } from './link/display-channel';
import { DisplayRelay } from './link/display-relay';

const state = (restName: string, active = true): CustomerDisplayState => ({ active, restName });
const relayed: CustomerDisplayState[] = [];
/**
 * The first tick runs the effect that connects after a changed target or switch, the pause lets
 * awaited calls finish, and the second tick runs effects set off meanwhile. It needs the real
 * clock: under fake timers the pause would not end by itself.
 */
const settle = async () => {
  TestBed.tick();
  await new Promise((resolve) => setTimeout(resolve, 20));
  TestBed.tick();
};

beforeEach(() => {
  relayed.length = 0;
  const relay = {
    posDeviceId: 'till-0001',
    replies: NEVER,
    // Both ways of sending fill one list, so expectations see order and content, but not which of
    // the two was used.
    send: (what: CustomerDisplayState) => relayed.push(what),
    sendLast: (what: CustomerDisplayState) => relayed.push(what),
  };
  TestBed.configureTestingModule({ providers: [{ provide: DisplayRelay, useValue: relay }] });
});

it('opens the second monitor of the desktop application, also one that is plugged in later', async () => {
  const done: string[] = [];
  let monitors = [{ id: 1, name: 'Kasa', width: 1366, height: 768, primary: true }];
  let plugged = () => {};
  const customerDisplay = {
    getDisplays: async () => ({ displays: monitors }),
    // Without an id, monitor 2 is meant. The primary monitor and one that is not plugged in are
    // refused.
    show: async ({ displayId = 2 }) => {
      const ok = monitors.some(({ id, primary }) => id === displayId && !primary);
      done.push(ok ? 'shown' : 'no monitor');
      return { ok };
    },
    push: ({ restName }: CustomerDisplayState) => done.push(restName!),
    hide: async () => done.push('hidden'),
    onDisplaysChanged: (changed: () => void) => (plugged = changed),
  };
  Object.assign(window, { desktopApi: { customerDisplay } });
  onTestFinished(() => void Reflect.deleteProperty(window, 'desktopApi'));

  const link = TestBed.inject(CustomerDisplayLink);
  // The link is not on yet, so this is only kept as the latest state; it comes out once a monitor
  // opens.
  link.show(state('too early'));
  await link.start();
  await settle();
  expect(done).toEqual([]);
  link.setEnabled(true);
  await settle();
  // `splice(0)` empties the list while reading it, so each comparison covers only the steps since
  // the last one.
  expect([done.splice(0), link.isShowing()]).toEqual([['no monitor'], false]);

  monitors = [...monitors, { ...monitors[0], id: 2, primary: false }];
  plugged();
  await settle();
  expect([done.splice(0), link.isShowing(), link.canTakeCustomerInput()]).toEqual([
    ['shown', 'too early'],
    true,
    false,
  ]);
  // The system has numbered its monitors anew since this one was chosen.
  link.setTarget({ kind: 'wired', id: 7, name: 'Kasa' });
  await settle();
  // Id 7 would have given 'no monitor', so 'shown' means that the link opened monitor 2, which
  // still bears the chosen name.
  expect(done.splice(0)).toEqual(['hidden', 'shown', 'too early']);
  // The wired screen is hidden before the new target is stored; the other way round, the link
  // would take leave of the tablet instead.
  link.setTarget({ kind: 'wireless', id: 'tablet', name: 'Tablet' });
  link.show(state('late'));
  await settle();
  expect([done, relayed.at(-1)?.restName]).toEqual([['hidden'], 'late']);
});

it('leaves the house alone on a tablet that hears no more of its till', async () => {
  const link = TestBed.inject(CustomerDisplayLink);
  link.setTarget({ kind: 'wireless', id: 'tablet', name: 'Tablet' });
  await link.start();
  link.show({ ...state('Lale'), desk: { name: 'Masa 2' }, thanks: { total: 5 } });
  // The guest is taken off before the switch is stored, because `disconnect` does nothing once the
  // link is off.
  link.setEnabled(false);
  link.show(state('nobody'));
  await settle();
  // `toEqual` passes over undefined keys, which is how `withoutGuest` leaves the looks that this
  // state lacks.
  expect(relayed.at(-1)).toEqual({ active: false, restName: 'Lale' });

  link.setEnabled(true);
  link.show({ ...state('Lale'), desk: { name: 'Masa 3' } });
  // This can follow at once: a state with a guest is marked and sent before `show` returns, so
  // `leave` already finds this window's mark.
  dispatchEvent(new Event('pagehide'));
  expect(relayed.at(-1)).toEqual({ active: false, restName: 'Lale' });

  link.show({ ...state('Lale'), desk: { name: 'Masa 4' } });
  await link.signOff();
  expect(relayed.at(-1)).toEqual({ active: false, restName: 'Lale' });
});

it('tells a tablet again and again that its guest is there, and leaves it to another window of the till', async () => {
  // Has to come before `start`, which sets the repeating going.
  vi.useFakeTimers();
  const link = TestBed.inject(CustomerDisplayLink);
  link.setTarget({ kind: 'wireless', id: 'tablet', name: 'Tablet' });
  await link.start();
  const toldIn = async (seconds: number) => {
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(0);
    // Drops the first delivery, so that only repeats are counted: one every 20 seconds makes 3 in
    // 60.
    relayed.length = 0;
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return relayed.map(({ restName }) => restName);
  };
  expect(await toldIn(60)).toEqual([]);
  link.show(state('a guest'));
  expect(await toldIn(60)).toEqual(Array(3).fill('a guest'));
  // The mark is read anew at each repeat, so another window's name in it is enough to silence this
  // one.
  localStorage.setItem('customer_display_window', 'other');
  expect(await toldIn(60)).toEqual([]);
});

/** Another window of this till has its guest on the display. */
function takeDisplayElsewhere(): void {
  // The mark alone does not make a display taken: its window must also be alive, which this held
  // lock stands for.
  const held = [{ name: 'kavro-window-other', mode: 'exclusive' }];
  vi.stubGlobal('navigator', { ...navigator, locks: { query: async () => ({ held }), request: vi.fn() } });
  localStorage.setItem('customer_display_window', 'other');
}

it('does not wipe the guest of another window of the same till from their display', async () => {
  takeDisplayElsewhere();
  const link = TestBed.inject(CustomerDisplayLink);
  link.setTarget({ kind: 'wireless', id: 'tablet', name: 'Tablet' });
  await link.start();
  // News without a guest does not take a display over, so the living other window keeps it.
  link.show(state('idle', false));
  await settle();
  expect(relayed).toEqual([]);
  link.show(state('a guest here'));
  // The guest before has moved the mark to this window, so now even a state without one gets
  // through.
  link.show(state('who has left', false));
  await settle();
  expect(relayed.map(({ restName }) => restName)).toEqual(['a guest here', 'who has left']);
});

it('finds the display windows that are open already, and hears what is typed there', async () => {
  const window = openDisplayChannel()!;
  onTestFinished(() => window.close());
  const heard: unknown[] = [];
  // Plays the display window: it answers the link's 'who' with 'ready', upon which the link counts
  // it as open and delivers the state kept before the start.
  window.onmessage = ({ data }) => {
    heard.push(data.type);
    if (data.type === 'who') window.postMessage({ type: 'ready' });
  };
  const link = TestBed.inject(CustomerDisplayLink);
  link.setEnabled(true);
  link.show(state('a guest'));
  await link.start();
  await vi.waitFor(() => expect(heard).toContain('state'));
  expect([link.browserWindowOpen(), link.canTakeCustomerInput()]).toEqual([true, true]);
  const reply = { id: 'a', action: 'skip' };
  const replies: unknown[] = [];
  // Subscribed before the reply is posted, since a plain Subject does not repeat what it has
  // already sent.
  link.loyaltyReplies.subscribe((one) => replies.push(one));
  window.postMessage({ type: 'loyalty_reply', reply });
  await vi.waitFor(() => expect(replies).toEqual([reply]));
});

it('leaves a display to the window whose guest is shown, and follows when that one closes', async () => {
  const window = openDisplayChannel()!;
  onTestFinished(() => window.close());
  const shown: unknown[] = [];
  window.onmessage = ({ data }) => data.type === 'state' && shown.push(data.state.restName);
  const link = TestBed.inject(CustomerDisplayLink);
  link.setEnabled(true);
  await link.start();
  link.show(state('Masa 1'));
  await vi.waitFor(() => expect(shown).toContain('Masa 1'));
  takeDisplayElsewhere();
  shown.length = 0;
  // 'ready' only makes the link connect again, which is no news of a guest, so it respects the
  // other window's mark.
  window.postMessage({ type: 'ready' });
  await settle();
  expect(shown).toEqual([]);
  // 'free' counts as news: the guest still kept here takes the display, although the mark still
  // names the other window.
  window.postMessage({ type: 'free' });
  await vi.waitFor(() => expect(shown).toContain('Masa 1'));
});
