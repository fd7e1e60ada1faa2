/*
 * Checks how the customer display setting is read from loose input and how it is cut down for
 * storing, including the defaults that replace unusable values.
 */
import { expect, it } from 'vitest';
import { readCustomerDisplayMedia, storedCustomerDisplayMedia } from './customer-display-media';

it('shows what has an address, in its order, and is off when nothing does', () => {
  const items = [
    { url: ' b.png ', order: 2 },
    { title: 'no address' },
    { url: 'a.mp4', type: 'video', order: '1' },
  ];
  // The order '1' counts as a number and puts the video first. An interval of 500 is under the
  // minimum and becomes 6000, and 'red' is dropped because it is no hex colour.
  const media = readCustomerDisplayMedia({
    enabled: true,
    items,
    intervalMs: 500,
    colors: { accent: '#abc', darkBg: 'red' },
  });
  expect(media.items.map(({ url, type }) => [url, type])).toEqual([
    ['a.mp4', 'video'],
    ['b.png', 'image'],
  ]);
  expect(media).toMatchObject({ enabled: true, intervalMs: 6000, style: 'luks', colors: { accent: '#abc' } });
  expect(readCustomerDisplayMedia({ enabled: true, items: [{ url: ' ' }] }).enabled).toBe(false);
});

it('stores short texts and whole milliseconds', () => {
  const media = readCustomerDisplayMedia({
    intervalMs: 1500.4,
    items: [{ url: 'a', title: 'x'.repeat(90) }],
  });
  const stored = storedCustomerDisplayMedia(media);
  expect([stored.intervalMs, stored.items[0].title.length, stored.colors]).toEqual([1500, 80, {}]);
});
