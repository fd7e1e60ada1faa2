/*
 * Checks the toasts on three levels: the bare functions and controllers against ngx-sonner's own
 * list, the rendered toaster against the page, and the toasts that belong to a business against
 * the session. The list in toastState is one for the whole module, so it is emptied before each
 * test, and the clock is faked so that closing times can be stepped. Tests that read the page call
 * TestBed.tick() first, because the toaster and the effects behind it only catch up then.
 */
import { Injector, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { toast, toastState } from 'ngx-sonner';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { UNTIL_DISMISSED, showToastsOf } from '../../core/toasts/lasting-toasts';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { Toasts } from '../../core/toasts/toasts';
import { pushWindow, removeWindow } from '../window/window-stack';
import { installToastIcons } from './install-toast-icons';
import { OrderToast, showOrderToasts } from './order-toast';
import { OrderToastsComponent } from './order-toasts.component';
import { PaymentToastModel, showPaymentToast } from './payment-toast';
import { countdownText } from './payment-toast.component';
import { ToastIconError, ToastIconSuccess } from './toast-icon.component';
import { ToasterComponent } from './toaster.component';
import { UndoToastController } from './undo-toast';

/**
 * The newest toast comes first, so index 0 is always the one shown last; the expected lists below
 * read from newest to oldest.
 */
const shown = () => toastState.toasts();
/**
 * The base that the payment tests spread from. It has neither seconds nor action, so a test that
 * needs a countdown or a button adds them itself.
 */
const waiting: PaymentToastModel = { kind: 'pos', state: 'waiting', title: 'Waiting for the card' };

beforeEach(() => {
  // Others that share this page may have left some.
  toastState.reset();
  // Set before a test shows anything, so that the closing timers of its toasts are started on the
  // faked clock.
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

// The marks are installed twice on purpose: the second call must change nothing. Read from newest
// to oldest, the result is the plain success with its own mark, the success that brought the error
// mark and kept it, then the error.
it('typed toasts carry the mark of their type, unless they bring their own', () => {
  installToastIcons();
  installToastIcons();
  toast.error('No paper');
  toast.success('Saved', { icon: ToastIconError });
  toast.success('Saved');
  expect(shown().map((each) => each.icon)).toEqual([ToastIconSuccess, ToastIconError, ToastIconError]);
});

describe('a payment toast', () => {
  // Without options a waiting toast gets UNTIL_DISMISSED and cannot be swiped away. A duration of
  // 20 seconds is taken as given and makes it dismissible, and a toast that starts as done gets
  // 4000 ms.
  it.each([
    ['waits until it is ended, and cannot be swiped away', 'waiting', {}, UNTIL_DISMISSED, false],
    ['with a time of its own can be swiped away', 'waiting', { duration: 20_000 }, 20_000, true],
    ['that starts out finished closes by itself', 'done', {}, 4000, true],
  ] as const)('%s', (_, state, options, duration, dismissible) => {
    showPaymentToast({ ...waiting, state }, options);
    expect(shown()[0]).toMatchObject({ duration, dismissible });
  });

  // The state in the patch decides how long the ended toast stays: 6000 ms for failed, 3500 ms for
  // done. An empty patch is treated like done.
  it.each([
    ['done', { state: 'done' as const }, 3500],
    ['failed', { state: 'failed' as const }, 6000],
    ['without a word', {}, 3500],
  ])('that ended %s loses its countdown and button, and closes', (_, patch, ms) => {
    const handle = showPaymentToast({ ...waiting, seconds: 30, action: { label: 'Cancel', run: vi.fn() } });
    handle.finish(patch);
    // The patch is spread last so that its state is compared too; the title was not in it and has
    // to survive.
    expect(handle.model()).toMatchObject({
      title: waiting.title,
      seconds: null,
      action: undefined,
      ...patch,
    });
    // Both sides of the limit are tested: for done, the toast is still open after 3499 ms and gone
    // after one more.
    vi.advanceTimersByTime(ms - 1);
    expect(handle.isOpen()).toBe(true);
    vi.advanceTimersByTime(1);
    expect(handle.isOpen()).toBe(false);
    expect(shown()).toEqual([]);
  });

  it('that the person closed leaves a newer one of the same name alone', () => {
    const first = showPaymentToast(waiting, { id: 'desk-4' });
    // Calls the handler by hand, as the library does when a person closes the toast, and then
    // removes the entry. From here on the first handle is over, so its close() must not touch the
    // second toast, although both carry the id desk-4.
    shown()[0].onDismiss?.(shown()[0]);
    toast.dismiss('desk-4');
    showPaymentToast(waiting, { id: 'desk-4' });
    first.close();
    expect(shown()).toHaveLength(1);
  });

  // 65 seconds are one minute and five, with the seconds padded to two digits. Zero is still a
  // time to show, whereas a negative number or null gives no text at all.
  it.each([
    [65, '1:05'],
    [600, '10:00'],
    [0, '0:00'],
    [-1, ''],
    [null, ''],
  ])('counts %s seconds as "%s"', (seconds, text) => expect(countdownText(seconds)).toBe(text));
});

describe('an undo toast', () => {
  // Without an undo the time is the smaller of the given one and 2500 ms: the default 5000 becomes
  // 2500, while 1000 stays. With an undo the given time counts as it is, and an undefined one
  // falls back to 5000.
  it.each([
    ['with nothing to undo is short', undefined, undefined, 2500],
    ['may be shorter still', undefined, 1000, 1000],
    ['leaves time to undo', vi.fn(), undefined, 5000],
    ['takes the time that the screen gives', vi.fn(), 8000, 8000],
  ])('%s', (_, undo, ms, expected) => {
    new UndoToastController().show('Price changed', undefined, undo, ms);
    expect(shown()[0].duration).toBe(expected);
  });

  // The second show() hides the first toast, which leaves one. The wrapped undo hides its own
  // toast before it calls the callback, so the callback finds an empty list and may show a toast
  // of its own that stays.
  it('gives way to the next one, and is gone before the change is taken back', () => {
    const controller = new UndoToastController();
    controller.show('Price changed', '', vi.fn());
    controller.show('Name changed', '', () => {
      expect(shown()).toEqual([]);
      controller.show('Taken back');
    });
    expect(shown()).toHaveLength(1);
    const late = shown()[0];
    controller.data()?.undo?.();
    // The toast that was just undone reports its end late. The controller compares the data
    // object, sees that a newer one is current, and keeps it.
    late.onAutoClose?.(late);
    expect(controller.data()?.title).toBe('Taken back');
    expect(shown()).toHaveLength(1);
    controller.destroy();
    expect(shown()).toEqual([]);
  });
});

const order: OrderToast = {
  id: '1',
  state: 'pending',
  brand: { label: 'Fuudy', color: '' },
  title: 'Fuudy',
  detail: '',
};

// mouseenter does not bubble, but it passes the ancestors on its way down. The toaster stops it
// there, so the list never learns of it and stays collapsed; mousemove gets through and expands
// it.
it('what appears under a resting pointer closes by itself; a pointer that moves there keeps it', () => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const fixture = TestBed.createComponent(ToasterComponent);
  toast.success('Items merged');
  TestBed.tick();
  const list = fixture.nativeElement.querySelector('ol') as HTMLElement;
  const isHeld = (event: string) => {
    list.dispatchEvent(new MouseEvent(event));
    TestBed.tick();
    return list.querySelector('[data-expanded=true]') !== null;
  };
  expect([isHeld('mouseenter'), isHeld('mousemove')]).toEqual([false, true]);
});

it('what can still be undone stays in sight behind a newer message', () => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const fixture = TestBed.createComponent(ToasterComponent);
  // True when no toast is marked as collapsed. That holds for an empty list as well, so a toast
  // has to be on show before the answer means anything.
  const areInSight = () => {
    TestBed.tick();
    return fixture.nativeElement.querySelectorAll('[data-expanded=false]').length === 0;
  };
  // "Saved" has no undo and a limited time, so nothing asks for an answer and the stack stays
  // collapsed. "Price changed" hands its undo over as the toast's action, which makes the toaster
  // expand the whole stack even though "Printed" is newer.
  const controller = new UndoToastController();
  controller.show('Saved');
  toast.success('No paper');
  expect(areInSight()).toBe(false);
  controller.show('Price changed', '', vi.fn());
  toast.success('Printed');
  expect(areInSight()).toBe(true);
});

it('what a business has to deal with is hidden from others, and back with it unless it was settled', () => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const storage = TestBed.inject(TokenStorageService);
  const toasts = TestBed.inject(Toasts);
  const lasting = { duration: Infinity };
  // A payment toast is listed without a title, so its id stands in: the entry "terminal" below.
  const titles = () => {
    TestBed.tick();
    return shown().map(({ title, id }) => title ?? id);
  };
  // The toasts of the business are asked for right away, so that those shown next are already
  // counted as its own before the toaster's effect runs.
  const signIn = (rest_id: string) => {
    storage.beginSession({ email: '', rest_id, rest: { _id: rest_id } });
    showToastsOf(rest_id);
  };
  TestBed.createComponent(ToasterComponent);
  // isAboutPage ties the toast to the page and not to a business, which is why "Offline" is in
  // every list below.
  toasts.error('Offline', { ...lasting, id: 'offline', isAboutPage: true });
  signIn('a');
  toasts.warning('In doubt: Table 1', { ...lasting, id: '1' });
  toasts.warning('In doubt: Table 2', { ...lasting, id: '2' });
  const terminal = showPaymentToast(waiting, { id: 'terminal' });
  toasts.success('Printed');
  expect(titles()).toEqual(['Printed', 'terminal', 'In doubt: Table 2', 'In doubt: Table 1', 'Offline']);

  // Without a session the lasting toasts of business a disappear. "Printed" has an ordinary
  // duration and is not held back.
  storage.clear();
  toasts.error('Your session was closed');
  expect(titles()).toEqual(['Your session was closed', 'Printed', 'Offline']);
  // A lasting toast that arrives while nobody is signed in is not shown, so the count stays at
  // three. It is kept for business a, the last one, and turns up there below.
  toasts.warning('Not booked: Table 3', lasting);
  expect(titles()).toHaveLength(3);
  // Both are settled while they are hidden, so neither may come back with business a.
  toasts.dismiss('1');
  terminal.close();

  signIn('b');
  toasts.warning('Another table', lasting);
  expect(titles()).toEqual(['Another table', 'Your session was closed', 'Printed', 'Offline']);
  signIn('a');
  expect(titles().slice(0, 2)).toEqual(['Not booked: Table 3', 'In doubt: Table 2']);
  expect(titles()).not.toContain('Another table');
});

// The orders are shown last, yet they are listed last too, where the oldest toasts stand. Their
// arrival also turns the two earlier toasts from collapsed to expanded.
it('orders that are back on the screen stand below what was said before, and hide none of it', () => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const fixture = TestBed.createComponent(ToasterComponent);
  const read = () => {
    TestBed.tick();
    const toasts = fixture.nativeElement.querySelectorAll('[data-sonner-toast]') as Iterable<HTMLElement>;
    return Array.from(toasts, ({ textContent, dataset }) => [textContent.trim(), dataset['expanded']]);
  };
  toast.success('Saved');
  toast.error('No paper');
  expect(read()).toEqual([
    ['No paper', 'false'],
    ['Saved', 'false'],
  ]);
  const list = signal([order]);
  const options = { list, openList: vi.fn(), dismissed: vi.fn(), injector: TestBed.inject(Injector) };
  showOrderToasts(options);
  expect(read()).toEqual([
    ['No paper', 'true'],
    ['Saved', 'true'],
    [expect.stringContaining('Fuudy'), 'true'],
  ]);
});

// The card is there only as long as no window is on the stack. That stack is shared by the whole
// module, so removing the window also leaves it empty for other tests.
it('an order that waits is one line while somebody works in a window', () => {
  const fixture = TestBed.createComponent(OrderToastsComponent);
  fixture.componentRef.setInput('list', signal([order]));
  const cards = () => {
    fixture.detectChanges();
    return fixture.nativeElement.querySelectorAll('app-order-toast').length;
  };
  const window = { element: document.createElement('div'), dismiss: vi.fn() };
  expect(cards()).toBe(1);
  pushWindow(window);
  expect(cards()).toBe(0);
  removeWindow(window);
  expect(cards()).toBe(1);
});
