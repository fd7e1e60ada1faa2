/*
 * Runs readByPages through a real PagedList against a pretended server, to show that no row is
 * skipped or read twice.
 */
import { expect, it } from 'vitest';
import { PagedList } from '../shell/lists/paged-list';
import { readByPages } from './read-by-pages';

// Of 130 rows, pages of 50 take three reads. With at most 40, the first page sets the size to 40,
// so skipping 40 leads to page 2, and four reads suffice.
it.each([
  ['gives what it is asked for', 50, [1, 2, 3]],
  ['never gives more than 40 at once', 40, [1, 2, 3, 4]],
])('reads every row of a server that %s', async (_, most, pages) => {
  const all = Array.from({ length: 130 }, (_, i) => i);
  const asked: number[] = [];
  const list = new PagedList<string, number>(
    readByPages(async (_question: string, page, limit) => {
      asked.push(page);
      const size = Math.min(limit, most);
      return { rows: all.slice((page - 1) * size, page * size), hasMore: page * size < all.length };
    }),
    String,
  );
  await list.ask('');
  while (list.hasMore()) await list.more();
  expect([list.rows(), asked]).toEqual([all, pages]);
});
