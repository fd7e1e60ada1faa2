/*
 * Checks which addresses become a file or an embedded player, and which are refused, along with
 * the repeat setting of a single YouTube video.
 */
import { expect, it } from 'vitest';
import { toDisplayMediaSource } from './media-source';

it.each([
  [' https://a.test/film.MP4?v=2 ', 'file https://a.test/film.MP4?v=2'],
  [
    'https://www.youtube.com/watch?v=dQw4-9_gXcQ&t=5',
    'iframe https://www.youtube-nocookie.com/embed/dQw4-9_gXcQ',
  ],
  ['https://youtube.com/shorts/abcdef', 'iframe https://www.youtube-nocookie.com/embed/abcdef'],
  ['youtu.be/abcdef', 'iframe https://www.youtube-nocookie.com/embed/abcdef'],
  ['https://vimeo.com/video/1234', 'iframe https://player.vimeo.com/video/1234'],
  ['https://notyoutube.com/watch?v=abcdefgh', undefined],
  ['https://vimeo.com/channels', undefined],
  ['', undefined],
])('plays %s', (address, player) => {
  const source = toDisplayMediaSource(address);
  // Player options are cut off an iframe address to compare the video alone; a file keeps its
  // query, as `?v=2` in the first row shows.
  const src = source?.kind === 'iframe' ? source.src.split('?')[0] : source?.src;
  expect(source ? `${source.kind} ${src}` : undefined).toBe(player);
});

it('lets a video repeat only where it is alone', () => {
  // YouTube repeats one video only as a playlist of itself, so both parameters must come together.
  const queries = [true, false].map((loop) => toDisplayMediaSource('youtu.be/abcdef', { loop })!.src);
  expect(queries.map((query) => query.includes('loop=1&playlist=abcdef'))).toEqual([true, false]);
});
