import { Page } from '../shell/lists/paged-list';

/** Enough for a few screens: a thumb flies past hundreds of rows. */
export const PAGE = 50;

/** For lists whose server counts pages, from 1. It may give less at once than it is asked for. */
export function readByPages<Q, T>(
  read: (question: Q, page: number, limit: number) => Promise<Page<T>>,
): (question: Q, skip: number) => Promise<Page<T>> {
  let size = PAGE;
  return async (question, skip) => {
    if (!skip) size = PAGE;
    const page = await read(question, Math.ceil(skip / size) + 1, size);
    if (!skip && page.hasMore) size = page.rows.length || PAGE;
    return page;
  };
}
