/*
 * Works through a batch of items in the background while others watch its progress. startJob puts
 * a Job into the caller's map and returns it at once; the loop it leaves running keeps changing
 * that same object, so whoever fetches it with jobOf reads the current counts. Items go one by
 * one, in order, and a Refusal marks its item as failed without stopping the rest.
 */
import { newId } from './ids.ts';
import type { Fields } from './records.ts';
import { Refusal } from './refusal.ts';

export interface Job extends Fields {
  job_id: string;
  status: 'running' | 'completed' | 'completed_with_errors' | 'failed';
  total_count: number;
  processed_count: number;
  failed_count: number;
  message: string;
}

/** How long all of it takes, so that people see a job work. */
const workMs = 4000;

/**
 * The timer is unref'd, so a job that is still waiting does not keep the process alive.
 */
const wait = (ms: number): Promise<void> => new Promise((done) => void setTimeout(done, ms).unref());

/** Works on one item after the other, after its answer. An item may be refused; without any, the job fails. */
export function startJob<T extends { _id: string }>(
  jobs: Map<string, Job>,
  items: readonly T[],
  work: (item: T) => void,
  message = '',
): Job {
  const now = () => new Date().toISOString();
  const synced: string[] = [];
  const results: Fields[] = [];
  const job: Job = {
    job_id: newId(),
    status: 'running',
    total_count: items.length,
    processed_count: 0,
    remaining_count: items.length,
    success_count: 0,
    failed_count: 0,
    message,
    current_item_id: '',
    synced_item_ids: synced,
    results,
    started_at: now(),
    updated_at: now(),
    finished_at: '',
  };
  jobs.set(job.job_id, job);
  void (async () => {
    for (const item of items) {
      job['current_item_id'] = item._id;
      // Eight items wait 500 ms each. The wait comes before the work, so startJob has returned
      // before the first item is touched.
      await wait(workMs / items.length);
      try {
        work(item);
        synced.push(item._id);
      } catch (error) {
        // Only a Refusal counts as an item's failure; other errors leave the loop.
        if (!(error instanceof Refusal)) throw error;
        results.push({ item_id: item._id, message: error.message });
      }
      job.processed_count++;
      job.failed_count = results.length;
      const remaining_count = job.total_count - job.processed_count;
      Object.assign(job, { remaining_count, success_count: synced.length, updated_at: now() });
    }
    if (!items.length) await wait(workMs / 4);
    job.status = !items.length ? 'failed' : results.length ? 'completed_with_errors' : 'completed';
    Object.assign(job, { current_item_id: '', finished_at: now() });
  })();
  return job;
}

export function jobOf(jobs: Map<string, Job>, id: unknown): Job {
  const job = jobs.get(String(id));
  if (!job) throw new Refusal('Senkron işi bulunamadı.');
  return job;
}
