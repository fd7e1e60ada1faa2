import { Injectable, Signal, WritableSignal, computed, signal } from '@angular/core';
import { readAdisyon } from '../../checks/adisyon';
import { Desk, DeskStatus } from '../../checks/desk';
import { sameRecord } from './same-record';

/** A desk of the saloon on the screen. Whoever reads `now` is redrawn when this desk changes, and only then. */
export interface LiveDesk {
  readonly _id: string;
  readonly now: Signal<Desk>;
}

interface Entry extends LiveDesk {
  readonly now: WritableSignal<Desk>;
  /** When the question left whose answer the desk shows. */
  asked: number;
}

interface StatusNews extends Pick<Desk, 'status' | 'locked_by'> {
  /** When this till heard of it. */
  heard: number;
  /** Questions that left before this moment may be answered with an older status. */
  since: number;
}

/**
 * The desks of the saloon on the screen, as this till knows them. Events and its own hand overtake the server's
 * answers, so whatever was learned after a question left stands against its answer.
 */
@Injectable({ providedIn: 'root' })
export class LiveDesks {
  private readonly entries = signal<readonly Entry[]>([]);
  private byId = new Map<string, Entry>();
  private readonly news = new Map<string, StatusNews>();
  private moment = 0;
  private shown = 0;

  /** In the server's order. Changes only when desks come, go or move. */
  readonly all: Signal<readonly LiveDesk[]> = this.entries.asReadonly();
  readonly busyCount = computed(
    () => this.entries().filter(({ now }) => now().status !== DeskStatus.free).length,
  );

  /** To be noted when a question leaves, and handed in with its answer. */
  ask(): number {
    return ++this.moment;
  }

  find(deskId: string): Desk | null {
    return this.byId.get(deskId)?.now() ?? null;
  }

  /** Takes the desks of a saloon in place of those shown. */
  show(desks: readonly Desk[], asked: number): void {
    if (asked < this.shown) return;
    this.shown = asked;
    const before = this.entries();
    const entries = desks.map((desk) => {
      const known = this.byId.get(desk._id);
      if (known) this.update(known, desk, asked);
      return (
        known ?? { _id: desk._id, now: signal(this.withNews(desk, asked), { equal: sameRecord }), asked }
      );
    });
    this.byId = new Map(entries.map((entry) => [entry._id, entry]));
    for (const [deskId, { since }] of this.news) if (since < asked) this.news.delete(deskId);
    if (entries.length !== before.length || entries.some((entry, i) => entry !== before[i]))
      this.entries.set(entries);
  }

  /** Takes an answer about one desk, and says what it means by now. */
  merge(desk: Desk, asked: number): Desk {
    const entry = this.byId.get(desk._id);
    if (entry) this.update(entry, desk, asked);
    return this.withNews(desk, asked);
  }

  /** What this till changed on a desk, until the server's next answer. */
  patch(deskId: string, patch: Partial<Desk>): void {
    this.byId.get(deskId)?.now.update((desk) => ({ ...desk, ...patch }));
  }

  /** A status that is still being written stands against every answer until `written` has ended. */
  setStatus(deskId: string, status: number, lockedBy: string, written?: Promise<unknown>): void {
    const heard = this.ask();
    const news = { status, locked_by: lockedBy, heard, since: written ? Infinity : heard };
    this.news.set(deskId, news);
    this.byId.get(deskId)?.now.update((desk) => withStatus(desk, news));
    const end = () => void (news.since = this.ask());
    written?.then(end, end);
  }

  clear(): void {
    this.shown = 0;
    this.byId.clear();
    this.entries.set([]);
  }

  private update(entry: Entry, desk: Desk, asked: number): void {
    if (asked < entry.asked) return;
    entry.asked = asked;
    entry.now.set(this.withNews(desk, asked));
  }

  private withNews(desk: Desk, asked: number): Desk {
    const news = this.news.get(desk._id);
    if (!news || news.since <= asked) return desk;
    return withStatus(desk, news, asked < news.heard);
  }
}

/** Whoever frees a desk has closed its check as it was known until then. */
function withStatus(desk: Desk, { status, locked_by }: StatusNews, isOlder = true): Desk {
  const closed = status === DeskStatus.free && isOlder && { adisyon: readAdisyon(null) };
  return { ...desk, status, locked_by, ...closed };
}
