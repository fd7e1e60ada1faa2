import { serverDay, serverNow } from '../session/server-clock';

/** Both days are included. */
export interface ReportDays {
  from: string;
  to: string;
}

const DAY_MS = 86_400_000;

/**
 * Looks for a closed check that was there at a moment, page by page; null when the reports don't have it. They list it under
 * the date on which its business day began, and somebody may have forgotten for weeks to end that. Without a moment only the
 * last days count: check numbers begin anew each day.
 */
export async function findInReports<T>(
  moment: number,
  read: (days: ReportDays, page: number) => Promise<{ found: T | undefined; hasMore: boolean }>,
  { lastDaysOnly = false } = {},
): Promise<T | null> {
  const age = moment ? (serverNow() - moment) / DAY_MS : 0;
  const before = (days: number) => serverDay(-age - days);
  const last = { from: before(3), to: serverDay(1) };
  const older = [
    { from: before(10), to: before(4) },
    { from: before(31), to: before(11) },
  ];
  for (const days of moment && !lastDaysOnly ? [last, ...older] : [last])
    for (let page = 1, hasMore = true; hasMore; page++) {
      const answer = await read(days, page);
      if (answer.found) return answer.found;
      hasMore = answer.hasMore;
    }
  return null;
}
