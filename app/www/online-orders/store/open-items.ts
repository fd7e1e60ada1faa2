import { inject, signal } from '@angular/core';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RepeatedTask } from '../../core/time/repeated-task';

interface Source<T> {
  readonly url: string;
  readonly everyMs: number;
  read(data: unknown): readonly T[];
  /** It is not open any more, whoever has dealt with it. */
  gone?(id: string): void;
  /** The server has listed what it had not told this till in time; never what was open as the session began. */
  found?(items: readonly T[]): void;
}

/** What guests have sent, as the server lists it until somebody of the business has dealt with it, on any till. */
export class OpenItems<T extends { readonly id: string }> {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);

  private readonly items = signal<readonly T[]>([]);
  /** Dealt with here, while an answer on its way may still list them. */
  private readonly done = new Map<string, T | undefined>();
  /** The last question before this till heard of an item: the answer to it may know nothing of that item. */
  private readonly heardAfter = new Map<string, number>();
  private readonly poll: RepeatedTask;
  private asked = 0;
  private hasRead = false;

  readonly all = this.items.asReadonly();

  constructor(private readonly source: Source<T>) {
    this.poll = new RepeatedTask(source.everyMs, () => this.load());
  }

  start(): void {
    this.poll.start();
    void this.load();
  }

  stop(): void {
    this.poll.stop();
    this.asked++;
    this.hasRead = false;
    this.done.clear();
    this.show([]);
  }

  /** Without an answer, what is known stays. Answers whether there was one. */
  async load(): Promise<boolean> {
    if (!this.storage.getRest()?._id) return false;
    const question = ++this.asked;
    const { url, read } = this.source;
    const listed = await this.calls
      .get(url, { rest_id: this.calls.restId() }, read, silently)
      .catch(() => null); // The next poll may fare better.
    if (!listed || question !== this.asked) return false;
    const ids = new Set(listed.map(({ id }) => id));
    const known = new Set(this.items().map(({ id }) => id));
    const found = this.hasRead ? listed.filter(({ id }) => !known.has(id) && !this.done.has(id)) : [];
    this.hasRead = true;
    for (const id of this.done.keys()) if (!ids.has(id)) this.done.delete(id);
    const arrivedMeanwhile = this.items().filter(
      ({ id }) => !ids.has(id) && (this.heardAfter.get(id) ?? 0) >= question,
    );
    this.show([...arrivedMeanwhile, ...listed.filter(({ id }) => !this.done.has(id))]);
    this.source.found?.(found);
    return true;
  }

  /** It has arrived right now. False when it was known before. */
  add(item: T): boolean {
    if (this.done.has(item.id) || this.items().some(({ id }) => id === item.id)) return false;
    this.heardAfter.set(item.id, this.asked);
    this.items.update((all) => [item, ...all]);
    return true;
  }

  /** Somebody has dealt with it. */
  remove(id: string): void {
    this.done.set(id, this.items().find((item) => item.id === id) ?? this.done.get(id));
    this.show(this.items().filter((item) => item.id !== id));
  }

  /** The server has not said that it heard of that. Answers whether the item is still open, as far as anybody knows. */
  async bringBack(id: string): Promise<boolean> {
    const item = this.done.get(id);
    this.done.delete(id);
    if (item) this.items.update((all) => [item, ...all]);
    return !(await this.load()) || this.items().some((one) => one.id === id);
  }

  private show(items: readonly T[]): void {
    const ids = new Set(items.map(({ id }) => id));
    for (const { id } of this.items()) {
      if (ids.has(id)) continue;
      this.heardAfter.delete(id);
      this.source.gone?.(id);
    }
    this.items.set(items);
  }
}
