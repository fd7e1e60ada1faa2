/**
 * One run for any number of callers. While it runs, those who come later share one more run after it: the first may
 * have asked before the change that they know of.
 */
export function sharedRun(task: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | null = null;
  let next: Promise<void> | null = null;
  const run = (): Promise<void> => {
    if (!running) return (running = task().finally(() => (running = null)));
    return (next ??= running.then(() => {
      next = null;
      return run();
    }));
  };
  return run;
}
