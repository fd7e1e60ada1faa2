/*
 * Renders the whole customer display and reads back the text that a guest would see. Before each
 * test the set-up stubs the resize observer, loads a few English texts and creates a fresh
 * component in the shared view. A test then sets inputs through show and looks up parts of the
 * page with textOf, which evens out white space so that line breaks in a template do not matter.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { setCurrentLocale } from '../../core/languages/current-locale';
import { Translations } from '../../core/languages/translations';
import { CustomerDisplayViewComponent } from './customer-display-view.component';

/**
 * The net stays at 300 although 100 is paid, so a view that took the payment off again would show
 * 200.
 */
const totals = { subtotal: 300, kdv: 27.27, discount: 0, paid: 100, net: 300 };
/**
 * A line total of 0 beside 2 × 80 shows whether a zero is kept or replaced by 160.
 */
const line = { name: 'Kahve', count: 2, unitPrice: 80, lineTotal: 0, note: '', imageUrl: '' };
/**
 * The title is a single space, which has to count as no title.
 */
const slide = { key: 'a', kind: 'image', src: 'a.jpg', title: ' ', subtitle: '' };

let view: ComponentFixture<CustomerDisplayViewComponent>;

beforeEach(() => {
  // The order's list creates a ResizeObserver after its first render; this one does not call back,
  // so nothing scrolls here.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  TestBed.inject(Translations).use('en', {
    CUSTOMER_DISPLAY_PAGE: { WELCOME: 'Welcome', PAID: '{{amount}} paid', THANKS: 'Thank you' },
    ORDERS_V2: { SUMMARY: { PAID: 'Paid', REMAINING: 'Remaining' } },
    ORDER_DETAIL: { GRAND_TOTAL: 'Grand Total' },
  });
  setCurrentLocale('en');
  view = TestBed.createComponent(CustomerDisplayViewComponent);
});

afterEach(() => setCurrentLocale('tr'));

/**
 * Inputs that are not named keep their values, so a second call within a test is a change to the
 * same screen.
 */
function show(inputs: object) {
  for (const [name, value] of Object.entries(inputs)) view.componentRef.setInput(name, value);
  view.detectChanges();
  return view.nativeElement as HTMLElement;
}

const textOf = (page: HTMLElement, part: string) =>
  page.querySelector(part)?.textContent?.replace(/\s+/g, ' ').trim();

it('says what is left to pay, without taking off again what was paid', () => {
  const page = show({ mode: 'order', items: [line], totals, motion: false });
  expect(textOf(page, '.remaining')).toBe('Remaining₺300.00');
  expect(textOf(page, '.net')).toBe('Grand Total₺300.00');
  expect(textOf(page, '.price')).toBe('₺0.00');
  expect(textOf(page, '.desk dd')).toBe('—');
});

it('counts from one total to the next, and never up from nothing', () => {
  const frames: FrameRequestCallback[] = [];
  vi.stubGlobal('requestAnimationFrame', (frame: FrameRequestCallback) => frames.push(frame));
  // The queue is emptied before its frames run, so a frame that a step asks for waits for the next
  // call.
  const at = (ms: number) => {
    frames.splice(0).forEach((frame) => frame(ms));
    view.detectChanges();
    return textOf(view.nativeElement, '.net app-price');
  };
  show({ mode: 'order', totals: { ...totals, net: 600 } });
  expect(at(0)).toBe('₺600.00');
  show({ totals: { ...totals, net: 640 } });
  // Counting starts at 1000 and lasts 700 ms. At 1350 half the time is gone, the easing gives 1 -
  // 0.5³ = 0.875, and 600 + 40 × 0.875 is 635.
  expect([at(1000), at(1350), at(1700)]).toEqual(['₺600.00', '₺635.00', '₺640.00']);
});

it.each([
  ['an untitled picture in the quiet look', { look: 'luks', slide }, undefined],
  ['an untitled picture elsewhere', { look: 'sade', slide }, 'Welcome'],
  ['no picture', { look: 'luks', showOverlay: false }, 'Welcome'],
  ['pictures alone', { look: 'sade', slide, showOverlay: false }, undefined],
  ['a screen that it does not know', { look: 'canli', mode: 'menu' }, 'Welcome'],
])('greets over %s', (_, inputs, title) => expect(textOf(show(inputs), 'h1')).toBe(title));

it.each([
  ['sade', '₺600.00 paid · Kart'],
  ['luks', '₺600.00 paid'],
])('thanks in the look "%s"', (look, paid) =>
  expect(textOf(show({ look, mode: 'thanks', thanksTotal: 600, thanksMethod: 'Kart' }), 'p')).toBe(paid),
);

it('plays a video on while its texts or the order of a guest change', () => {
  const video = { ...slide, kind: 'file', src: 'a.mp4' };
  // The same element must come back, because a newly built one would start the video from its
  // beginning.
  const player = show({ slide: video }).querySelector('video');
  expect(show({ slide: { ...video, title: 'New' }, totals }).querySelector('video')).toBe(player);
});
