import { listOf, recordOf, textOf } from '../../core/records/server-record';
import { ServerJob } from './server-job';

const WORDS = ['running', 'completed', 'completed_with_errors', 'failed'] as const;

/** The products on their way to Qapera, as this device keeps them. */
export interface QaperaSync {
  /** Whose they are: somebody else may sign in here next. */
  readonly restId: string;
  /** '' until the server has taken the job. */
  readonly jobId: string;
  /** "idle" stands for every word that this till does not know. */
  readonly status: 'starting' | (typeof WORDS)[number] | 'idle';
  readonly total: number;
  readonly processed: number;
  readonly remaining: number;
  readonly success: number;
  readonly failed: number;
  readonly currentItemId: string;
  readonly syncedItemIds: readonly string[];
  /** Translated. */
  readonly lastMessage: string;
  readonly startedAt: string;
  readonly minimized: boolean;
}

export function newSync(restId: string, total: number, lastMessage: string): QaperaSync {
  return {
    restId,
    jobId: '',
    status: 'starting',
    total,
    processed: 0,
    remaining: total,
    success: 0,
    failed: 0,
    currentItemId: '',
    syncedItemIds: [],
    lastMessage,
    startedAt: '',
    minimized: true,
  };
}

export function applyJob(sync: QaperaSync, { record, ...job }: ServerJob, lastMessage: string): QaperaSync {
  const count = (name: string) => Number(record[name]) || 0;
  return {
    ...sync,
    jobId: job.id,
    status: WORDS.find((word) => word === job.status) ?? 'idle',
    total: job.total,
    processed: job.processed,
    remaining: count('remaining_count'),
    success: count('success_count'),
    failed: job.failed,
    currentItemId: textOf(record['current_item_id']),
    syncedItemIds: listOf(record['synced_item_ids']).map(textOf),
    lastMessage,
    startedAt: textOf(record['started_at']),
  };
}

/** Gives the key of what there is to say about a job, and in front of it what the server says itself. */
export function wordsOf({ status, record }: ServerJob): { own: string; key: string } {
  const own = textOf(recordOf(listOf(record['results']).at(-1))?.['message']);
  if (status === 'completed') return { own: '', key: 'ALL_SYNCED' };
  if (status === 'completed_with_errors') return { own, key: 'COMPLETED_WITH_ERRORS' };
  if (status === 'failed') return { own, key: 'JOB_STOPPED' };
  return record['current_item_id'] ? { own: '', key: 'SENDING_ITEM' } : { own, key: 'RUNNING' };
}
