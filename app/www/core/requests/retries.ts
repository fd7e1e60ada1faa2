import { Injectable, inject } from '@angular/core';
import { TokenStorageService } from '../session/token-storage.service';
import { NoAnswer, Refusal } from './server-calls';

const FIRST_PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 8_000;
/** Whoever waits for an answer goes on without one after this time. */
const ANSWER_MS = 60_000;
/** What the server refuses in words of its own will hardly be granted soon. */
const LONGEST_AFTER_NO_MS = 60_000;

/*
 * Nobody has answered: what now?
 * - It may happen twice, and a person waits: `askAgain`.
 * - It may happen twice, and nobody waits: `Retries`.
 * - It may not, such as a payment or an order: `followWrite` finds out what became of it.
 */

/** Asks once more, then the person hears of it. */
export async function askAgain<T>(ask: () => Promise<T>): Promise<T> {
  try {
    return await ask();
  } catch (error) {
    if (!(error instanceof NoAnswer)) throw error;
    return ask();
  }
}

/** Does again what has failed: soon, then ever later, and at once when the network is back. */
@Injectable({ providedIn: 'root' })
export class Retries {
  private readonly storage = inject(TokenStorageService);
  private readonly sleepers = new Set<() => void>();

  /** Repeats a task that fails until it has succeeded, the session is over, or nobody wants it any more. */
  async untilDone(task: () => Promise<unknown>, isWanted = () => true): Promise<void> {
    const { session } = this.storage;
    for (let pause = FIRST_PAUSE_MS, longest = LONGEST_PAUSE_MS; ; pause = Math.min(2 * pause, longest)) {
      if (session !== this.storage.session || !isWanted()) return;
      try {
        await task();
        // What others wait for may get through as well.
        if (pause > FIRST_PAUSE_MS) this.networkIsBack();
        return;
      } catch (error) {
        longest = error instanceof Refusal && error.isInWords ? LONGEST_AFTER_NO_MS : LONGEST_PAUSE_MS;
        console.warn(`Not done yet, next try in ${pause / 1000} s: ${error}`);
      }
      await this.pause(pause);
    }
  }

  /** Asks until somebody answers; null when nobody does for a minute, or the session ends. */
  async untilAnswered<T>(ask: () => Promise<T>): Promise<T | null> {
    const end = performance.now() + ANSWER_MS;
    let answer: T | null = null;
    const isWanted = () => performance.now() < end;
    await this.untilDone(async () => (answer = await ask()), isWanted);
    return answer;
  }

  pause(ms: number): Promise<void> {
    return new Promise((done) => {
      const end = () => {
        clearTimeout(timer);
        this.sleepers.delete(end);
        done();
      };
      const timer = setTimeout(end, ms);
      this.sleepers.add(end);
    });
  }

  networkIsBack(): void {
    for (const end of [...this.sleepers]) end();
  }
}
