/*
 * Drives the paired display with a faked socket and a faked server and judges it by its text
 * alone. The faked channel keeps one subject for each event name and makes it when the event is
 * first asked for, so a test can push with next() only after the display has been created and has
 * subscribed. Pushes pass through readDisplayState() as in real use. The tests about time fake
 * only the timeouts and call detectChanges() themselves, because the effects that set the timers
 * run there.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { environment } from '../../core/requests/environment';
import { PairedDisplayComponent } from './paired-display.component';

const order = (name: string) => ({ active: true, desk: { name }, items: [{ name: 'Çay', lineTotal: '30' }] });

let events: Record<string, Subject<unknown>>;
let display: ComponentFixture<PairedDisplayComponent>;
const shown = async () => {
  await display.whenStable();
  return (display.nativeElement as HTMLElement).textContent;
};

beforeEach(() => {
  events = {};
  const channel = {
    connected: signal(true),
    connect: () => undefined,
    fromEvent: (event: string) => (events[event] ??= new Subject()),
    emit: () => undefined,
  };
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe = () => {};
      disconnect = () => {};
    },
  );
  // Has to be stored before the display is created: it lets the display start out paired, and one
  // that is not paired drops every push.
  localStorage.setItem('customer_display_token', 't');
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: PrimarySocketService, useValue: channel },
    ],
  });
});

it('believes what it was told last, not a slower answer, and forgets its guest when it is removed', async () => {
  display = TestBed.createComponent(PairedDisplayComponent);
  const server = TestBed.inject(HttpTestingController);
  const [question] = server.match(`${environment.apiUrl}/public/customer_display/state`);
  // Lets the clock move on, so that the push is stamped clearly later than the question. An answer
  // counts only if its question was asked after the last push, so "Masa 3" is dropped.
  await new Promise((resolve) => setTimeout(resolve, 5));
  events['customer_display_state'].next({ state: order('Masa 8') });
  question.flush({ status: true, data: { state: order('Masa 3'), name: 'Tablet' } });
  await vi.waitFor(async () => expect(await shown()).toContain('Masa 8'));

  events['customer_display_revoked'].next({});
  expect(await shown()).not.toMatch(/Masa|Çay/);
  // A push that arrives after the removal must not bring the guest back: the display is no longer
  // paired, so the pairing panel stays with its warning.
  events['customer_display_state'].next({ state: order('Masa 8') });
  expect(await shown()).toContain('PAIR_REMOVED');
});

it('shows the house alone when its till is heard no more, if that till says that it is there', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  display = TestBed.createComponent(PairedDisplayComponent);
  const tell = (at?: number) => events['customer_display_state'].next({ state: { ...order('Masa 8'), at } });
  const isShown = () => {
    display.detectChanges();
    return (display.nativeElement as HTMLElement).textContent.includes('Masa 8');
  };
  const seen = [];
  // Each pair is the till's stamp and the seconds that pass after it. Stamp 2 has 80 seconds
  // behind it, then 20 more without a restart, which makes 100 and is over the limit of 90. Stamp
  // 3 brings the order back. Without a stamp no timer is set, so even 600 seconds change nothing.
  for (const [at, seconds] of [
    [1, 60],
    [2, 80],
    // What the server has kept says nothing new.
    [2, 20],
    [2, 0],
    [3, 0],
    [undefined, 600],
  ] as const) {
    tell(at);
    // Runs the effects, so that the timer for this stamp is set before the time moves.
    isShown();
    vi.advanceTimersByTime(seconds * 1000);
    seen.push(isShown());
  }
  expect(seen).toEqual([true, true, false, false, true, true]);
});

it('ends its thanks by itself, since the till may be off by then', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  display = TestBed.createComponent(PairedDisplayComponent);
  const thank = (total: number) =>
    events['customer_display_state'].next({ state: { active: false, thanks: { total } } });
  const isThanked = () => {
    display.detectChanges();
    return (display.nativeElement as HTMLElement).textContent.includes('PAID');
  };
  thank(300);
  expect(isThanked()).toBe(true);
  vi.advanceTimersByTime(5000);
  // Equal thanks do not start the time anew: 5000 and 3000 make 8000 ms since the first ones.
  // Counted from here it would be 3000, and the thanks would still stand.
  thank(300);
  isThanked();
  vi.advanceTimersByTime(3000);
  thank(300);
  expect(isThanked()).toBe(false);
  // Another total makes other thanks, which are shown for a time of their own.
  thank(80);
  expect(isThanked()).toBe(true);
});
