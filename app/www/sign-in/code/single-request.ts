import { inject, signal } from '@angular/core';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { Refusal } from '../../core/requests/server-calls';

/** One request of a form at a time. The form explains a refusal; of an answer that got lost the person is told here. */
export class SingleRequest {
  private readonly failures = inject(FailureToasts);
  private readonly running = signal(false);
  readonly busy = this.running.asReadonly();

  async send<T>(request: () => Promise<T>): Promise<{ data: T } | Refusal | null> {
    if (this.running()) return null;
    this.running.set(true);
    try {
      return { data: await request() };
    } catch (error) {
      if (error instanceof Refusal) return error;
      this.failures.tell(error);
      return null;
    } finally {
      this.running.set(false);
    }
  }
}
