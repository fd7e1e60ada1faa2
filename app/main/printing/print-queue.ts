const lastJobs = new Map<string, Promise<unknown>>();

/**
 * Runs the job after every job queued earlier under the same key, whether those succeeded or not, and answers
 * with this job's own outcome. Jobs under different keys run side by side.
 */
export function enqueuePrint<T>(key: string, job: () => Promise<T>): Promise<T> {
  const before = lastJobs.get(key) ?? Promise.resolve();
  const mine = before.then(job, job);
  const leave = () => {
    if (lastJobs.get(key) === mine) lastJobs.delete(key);
  };
  lastJobs.set(key, mine);
  mine.then(leave, leave);
  return mine;
}
