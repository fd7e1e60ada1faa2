import { computed, signal } from '@angular/core';

export interface Page<T> {
  rows: readonly T[];
  hasMore: boolean;
}

interface Shown<Q, T> extends Page<T> {
  question: Q | null;
  isLoading: boolean;
  failure: unknown;
}

/**
 * A list that comes from the server page by page as one scrolls. The newest question wins, whatever is still on its way for
 * an older one; every further page asks exactly that question.
 *
 *   readonly list = new PagedList<Query, Customer>(
 *     (query, skip) => this.book.find({ ...query, skip }),
 *     ({ _id }) => _id,
 *   );
 *   void this.list.ask({ search });
 */
export class PagedList<Q, T> {
  private readonly shown = signal<Shown<Q, T>>({
    question: null,
    rows: [],
    hasMore: false,
    isLoading: false,
    failure: null,
  });
  /** Counts the questions: an answer to an older one is nobody's any more. */
  private newest = 0;
  /** What the server has given, with rows that stood here already: it counts from there. */
  private read = 0;
  /** What was added and deleted here since the newest question left: its answer does not know. */
  private added: readonly T[] = [];
  private deleted: readonly string[] = [];

  readonly rows = computed(() => this.shown().rows);
  readonly hasMore = computed(() => this.shown().hasMore);
  readonly isLoading = computed(() => this.shown().isLoading);
  /** Why the last page did not come; the next attempt clears it. */
  readonly failure = computed(() => this.shown().failure);

  constructor(
    private readonly readPage: (question: Q, skip: number) => Promise<Page<T>>,
    private readonly idOf: (row: T) => string,
  ) {}

  /** Another question: its rows replace those of before. */
  ask(question: Q): Promise<void> {
    this.read = 0;
    this.shown.update((shown) => ({ ...shown, question, rows: [], hasMore: false }));
    return this.load(0);
  }

  /** The same question from the start, after something was added or deleted. What stands here stays until then. */
  async again(): Promise<void> {
    if (this.shown().question !== null) await this.load(0);
  }

  /** The next page; also after one that did not come. */
  async more(): Promise<void> {
    const { question, hasMore, isLoading, failure } = this.shown();
    if (question !== null && !isLoading && (hasMore || failure)) await this.load(this.read);
  }

  /** A row that was added, wherever the server has it: the person shall see it. */
  putFirst(row: T): void {
    this.added = [row, ...this.added];
    this.shown.update((shown) => ({ ...shown, rows: this.joined([row], shown.rows) }));
  }

  /** A row that has changed, or without `change` one that is gone. */
  update(id: string, change?: (row: T) => T): void {
    const updated = (rows: readonly T[]) =>
      change
        ? rows.map((row) => (this.idOf(row) === id ? change(row) : row))
        : rows.filter((row) => this.idOf(row) !== id);
    const { rows } = this.shown();
    const left = updated(rows);
    // The server's pages have moved up with it, unless it stood on none yet.
    this.read = Math.max(0, this.read - (rows.length - left.length));
    this.added = updated(this.added);
    if (!change) this.deleted = [...this.deleted, id];
    this.shown.update((shown) => ({ ...shown, rows: left }));
  }

  private async load(skip: number): Promise<void> {
    const { question } = this.shown();
    const turn = ++this.newest;
    [this.added, this.deleted] = [[], []];
    this.shown.update((shown) => ({ ...shown, isLoading: true, failure: null }));
    try {
      const page = await this.readPage(question as Q, skip);
      if (turn !== this.newest) return;
      const found = page.rows.filter((row) => !this.deleted.includes(this.idOf(row)));
      this.read = skip ? this.read + page.rows.length : found.length;
      this.shown.update((shown) => ({
        ...shown,
        rows: this.joined(skip ? shown.rows : this.added, found),
        hasMore: page.hasMore,
        isLoading: false,
      }));
    } catch (failure) {
      if (turn === this.newest) this.shown.update((shown) => ({ ...shown, isLoading: false, failure }));
    }
  }

  /** Whoever was added meanwhile has moved the others down: some come twice. */
  private joined(known: readonly T[], found: readonly T[]): readonly T[] {
    const ids = new Set(known.map(this.idOf));
    return [...known, ...found.filter((row) => !ids.has(this.idOf(row)))];
  }
}
