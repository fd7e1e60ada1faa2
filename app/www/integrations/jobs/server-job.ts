import { ServerRecord, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { Refusal } from '../../core/requests/server-calls';
import { ServerFailure, failureOf } from '../../core/requests/server-failures';

/** Work that the server goes on with by itself, as it tells about it. */
export interface ServerJob {
  readonly id: string;
  /** Any other word than those of `isOver` means that it goes on. */
  readonly status: string;
  readonly total: number;
  readonly processed: number;
  readonly failed: number;
  readonly message: string;
  /** With what only some jobs tell. */
  readonly record: ServerRecord;
}

/** So long after an answer, or after none, the server is asked again. */
const PAUSE_MS = 1500;

export const isDone = ({ status }: ServerJob): boolean =>
  status === 'completed' || status === 'completed_with_errors';

export const isOver = (job: ServerJob): boolean => isDone(job) || job.status === 'failed';

/** Null when the server names no job. */
export function readJob(data: unknown): ServerJob | null {
  const record = recordOf(data);
  return (
    record && {
      id: textOf(record['job_id']),
      status: textOf(record['status']),
      total: numberOf(record['total_count']) ?? 0,
      processed: numberOf(record['processed_count']) ?? 0,
      failed: numberOf(record['failed_count']) ?? 0,
      message: textOf(record['message']),
      record,
    }
  );
}

export const percentOf = ({ total, processed }: Pick<ServerJob, 'total' | 'processed'>): number =>
  total > 0 ? Math.min(100, Math.round((processed / total) * 100)) : 0;

/**
 * Asks about a job until the server says that it is over, or that there is none: a line that breaks ends no job. `hear` gets
 * every answer, and every failure.
 */
export async function followJob(
  ask: () => Promise<ServerJob | null>,
  hear: (news: ServerJob | ServerFailure) => void,
  signal: AbortSignal,
): Promise<void> {
  while (!signal.aborted) {
    const news = await ask().catch(failureOf);
    if (signal.aborted) return;
    if (news) hear(news);
    if (news instanceof Refusal || (news && !(news instanceof ServerFailure) && isOver(news))) return;
    await pauseFor(PAUSE_MS);
  }
}
