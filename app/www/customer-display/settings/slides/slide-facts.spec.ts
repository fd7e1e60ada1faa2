/*
 * Runs each link through the check, the description and the thumbnail, so one row shows how all
 * three judge it.
 */
import { expect, it } from 'vitest';
import { checkVideo, slideMeta, thumbnailOf } from './slide-facts';

// The spaces around the Vimeo link are trimmed by the check, and a file ending counts in capitals
// and before a query. slideMeta does not validate, so the refused link still reads as a file.
it.each([
  ['https://youtu.be/abc_-6', 'VIDEO_OK_YOUTUBE', 'META_YOUTUBE', 'abc_-6'],
  ['https://www.youtube.com/shorts/dQw4w9WgXcQ', 'VIDEO_OK_YOUTUBE', 'META_YOUTUBE', 'dQw4w9WgXcQ'],
  [' https://vimeo.com/123456 ', 'VIDEO_OK_VIMEO', 'META_VIMEO', ''],
  ['https://house.test/Menu.MP4?v=2', 'VIDEO_OK_FILE', 'META_FILE', ''],
  ['https://house.test/menu', 'VIDEO_BAD', 'META_FILE', ''],
])('the link %s', (url, check, meta, id) => {
  const slide = { type: 'video' as const, url, order: 0, title: '', subtitle: '' };
  const key = (name: string) => `SETTINGS.CUSTOMER_DISPLAY.${name}`;
  expect(checkVideo(url)).toEqual({ isOk: check !== 'VIDEO_BAD', text: key(check) });
  expect(slideMeta(slide, 6)).toEqual([key(meta)]);
  expect(thumbnailOf(slide)).toBe(id && `https://img.youtube.com/vi/${id}/hqdefault.jpg`);
});
