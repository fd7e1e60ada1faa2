/*
 * Runs the slideshow without a component: one signal plays the media settings, another tells
 * whether nobody is served, and the time is faked. The effects that set and clear its timers run
 * in TestBed.tick(), so a test that changes a signal calls pass(0) before it lets real spans go
 * by. The table at the end tests by itself how messages of players are understood.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { readCustomerDisplayMedia } from '../../core/settings/customer-display-media';
import { heardFromPlayer } from './embedded-player';
import { Slideshow } from './slideshow';

const video = (id: string) => ({ type: 'video', url: `https://youtu.be/${id}` });
const image = (url: string, title = '') => ({ type: 'image', url, title });
const read = (items: object[], intervalMs = 2000) => readCustomerDisplayMedia({ items, intervalMs });

let media: ReturnType<typeof signal<ReturnType<typeof read>>>;
const isIdle = signal(true);
let show: Slideshow;

/**
 * The slideshow injects a service and creates effects in its constructor, so it needs an injection
 * context. The tick afterwards sets the first timer.
 */
const open = (...items: object[]) => {
  media = signal(read(items));
  show = TestBed.runInInjectionContext(() => new Slideshow(media, isIdle));
  TestBed.tick();
};
/**
 * The tick comes after the time, so that the effects see what the timers did and set the next one.
 */
const pass = (ms: number) => {
  vi.advanceTimersByTime(ms);
  TestBed.tick();
};

beforeEach(() => {
  vi.useFakeTimers();
  isIdle.set(true);
});

it('shows one picture after the other, stands still during an order and then goes on', () => {
  open(image('a'), image('b'), image('c'));
  pass(2000);
  expect([show.index(), show.nextImage()]).toEqual([1, 'c']);
  isIdle.set(false);
  pass(0);
  pass(60_000);
  expect(show.index()).toBe(1);
  // The slide gets its whole time again after an order, not what was left of it: the timer was
  // cleared and starts anew with 2000 ms.
  isIdle.set(true);
  pass(0);
  pass(2000);
  expect(show.index()).toBe(2);
});

it('keeps its place and its slides through a new title, and begins anew with another list', () => {
  open(image('a'), image('b'), video('abcdefgh'));
  pass(2000);
  const before = show.slides();
  pass(1500);
  media.set(read([image('a'), image('b', 'Tatlılar'), video('abcdefgh')]));
  pass(0);
  expect([show.current()?.title, show.slides()[2] === before[2]]).toEqual(['Tatlılar', true]);
  // The new title did not restart the timer: 1500 and 500 make the 2000 ms of the slide. The next
  // list has other addresses, and that sets the place back to 0.
  pass(500);
  expect(show.index()).toBe(2);
  media.set(read([image('a'), image('c')]));
  pass(0);
  expect(show.index()).toBe(0);
});

it('waits for the end of a video, but not for one that does not start or breaks', () => {
  open(video('abcdefgh'), image('b'));
  show.videoPlays();
  pass(0);
  // Far beyond the 20 seconds for a start, but within the 30 minutes that a playing video may
  // last.
  pass(25 * 60_000);
  expect(show.index()).toBe(0);
  show.next();
  pass(0);
  expect(show.index()).toBe(1);
  pass(2000);
  // Back at the video after a round, it counts as not yet started, so it is left after exactly
  // 20,000 ms.
  pass(19_999);
  expect(show.index()).toBe(0);
  pass(1);
  expect(show.index()).toBe(1);
  pass(2000);
  show.mediaFailed();
  pass(0);
  pass(1500);
  expect(show.index()).toBe(1);
});

it('shows the picture after a video whose player tells its end twice', () => {
  open(video('abcdefgh'), image('b'), image('c'));
  const origin = 'https://www.youtube-nocookie.com';
  // Both messages tell the same end within a second. If the second one counted as well, "c" would
  // be shown.
  for (const data of [
    { event: 'onStateChange', info: 0 },
    { event: 'infoDelivery', info: { playerState: 0 } },
  ])
    show.hear(new MessageEvent('message', { origin, data }));
  expect(show.current()?.src).toBe('b');
});

it('leaves out what nothing can play, and a slide alone stays', () => {
  // The address gives no slide, so the picture stands alone although the list has two entries: no
  // timer runs, and no next picture is loaded.
  open(image('a'), { type: 'video', url: 'https://example.com/film' });
  pass(60_000);
  expect([show.slides().length, show.index(), show.nextImage()]).toEqual([1, 0, '']);
});

it('greets without its only picture while that does not load, and tries it again', () => {
  open(image('a'));
  show.mediaFailed();
  pass(0);
  expect(show.current()).toBeNull();
  pass(30_000);
  expect(show.current()?.src).toBe('a');
  show.mediaFailed();
  // Another list clears the failure at once, without the wait of 30 seconds.
  media.set(read([image('b')]));
  pass(0);
  expect(show.current()?.src).toBe('b');
});

// Messages come as text or as records. "notvimeo.com" ends like a known host but has no dot before
// that ending, and the origin "null" is no address at all, so neither is heard.
it.each([
  ['https://www.youtube-nocookie.com', '{"event":"infoDelivery","info":{"playerState":1}}', 'playing'],
  ['https://www.youtube.com', { event: 'onStateChange', info: 0 }, 'ended'],
  ['https://player.vimeo.com', '{"event":"finish"}', 'ended'],
  ['https://player.vimeo.com', 'no record', null],
  ['https://notvimeo.com', '{"event":"finish"}', null],
  ['null', '{"event":"finish"}', null],
])('a player at %s says %j', (origin, data, heard) =>
  expect(heardFromPlayer(new MessageEvent('message', { origin, data }))).toBe(heard),
);
