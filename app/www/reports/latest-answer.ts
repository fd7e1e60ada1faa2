import { computed, signal } from '@angular/core';
import { Refusal } from '../core/requests/server-calls';

/** The answer to the newest question. What still comes for an older one is dropped. */
export class LatestAnswer<T> {
  private readonly state = signal<{ value: T | null; isLoading: boolean; hasFailed: boolean }>({
    value: null,
    isLoading: false,
    hasFailed: false,
  });
  private newest = 0;

  readonly value = computed(() => this.state().value);
  readonly isLoading = computed(() => this.state().isLoading);
  readonly hasFailed = computed(() => this.state().hasFailed);

  /** The value of before stays until the answer comes; a server that refuses leaves none. */
  async ask(read: () => Promise<T | null>): Promise<void> {
    this.state.update(({ value }) => ({ value, isLoading: true, hasFailed: false }));
    await this.take(read);
  }

  /**
   * The same question after a change made here: whoever looks at the answer sees nothing but the new figures. When they don't
   * come, the old ones stay, and with them the window in which the change was made.
   */
  again(read: () => Promise<T | null>): Promise<void> {
    return this.take(read, !this.isLoading());
  }

  private async take(read: () => Promise<T | null>, keepsOld = false): Promise<void> {
    const turn = ++this.newest;
    let [value, hasFailed] = [this.value(), false];
    try {
      value = await read();
    } catch (error) {
      if (error instanceof Refusal && !keepsOld) value = null;
      else hasFailed = !keepsOld;
    }
    if (turn === this.newest) this.state.set({ value, isLoading: false, hasFailed });
  }
}
