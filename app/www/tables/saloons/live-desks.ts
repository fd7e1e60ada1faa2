import { Injectable, Signal, WritableSignal, computed, signal } from '@angular/core';
import { readAdisyon } from '../../checks/adisyon';
import { Desk, DeskStatus } from '../../checks/desk';
import { sameRecord } from '../../core/records/same-record';
import { Changes } from '../../core/records/server-record';

/** A desk that this till follows. Whoever reads `now` is redrawn when this desk changes, and only then. */
export interface LiveDesk {
  readonly _id: string;
  readonly now: Signal<Desk>;
  /** When the question left whose answer the lines of the check are. */
  readonly linesAsked: Signal<number>;
}

interface Entry extends LiveDesk {
  readonly now: WritableSignal<Desk>;
  readonly linesAsked: WritableSignal<number>;
  /** When the question left whose answer the desk shows. */
  asked: number;
}

type Status = Pick<Desk, 'status' | 'locked_by'>;

/** A status that this till itself gives a desk has to reach the server first. */
interface Writing {
  /** Until this has ended, the server may still answer with the old status; any other one is news. */
  written?: Promise<unknown>;
  /** What the server has until then, if that may be something else than the tile shows. */
  old?: Status;
}

interface StatusNews extends Status {
  /** When this till heard of it. */
  heard: number;
  /** Questions that left before this moment may be answered with an older status. */
  since: number;
  /** The other tills know it too. */
  isPublic: boolean;
  old?: Status;
  /** When the question left whose answer was not the old status any more. */
  otherwise?: number;
}

/**
 * The desks that this till follows: those of the saloon on the screen, and the one that is open here. Events and its own
 * hand overtake the server's answers, so whatever was learned after a question left stands against its answer.
 */
@Injectable({ providedIn: 'root' })
export class LiveDesks {
  private readonly entries = signal<readonly Entry[]>([]);
  private byId = new Map<string, Entry>();
  /** The desk that is open here may stand in another saloon. */
  private open: Entry | null = null;
  private readonly news = new Map<string, StatusNews>();
  private moment = 0;
  private shown = 0;

  /** The desks of the saloon, in the server's order. Changes only when desks come, go or move. */
  readonly all: Signal<readonly LiveDesk[]> = this.entries.asReadonly();
  readonly busyCount = computed(
    () => this.entries().filter(({ now }) => now().status !== DeskStatus.free).length,
  );

  /** To be noted when a question leaves, and handed in with its answer. */
  ask(): number {
    return ++this.moment;
  }

  find(deskId: string): Desk | null {
    return this.entryOf(deskId)?.now() ?? null;
  }

  /** The desk stands in the saloon on the screen, and counts there: the one that is open here may stand in another. */
  isShown(deskId: string): boolean {
    return this.byId.has(deskId);
  }

  /** Takes the desks of a saloon in place of those shown. */
  show(desks: readonly Desk[], asked: number): void {
    if (asked < this.shown) return;
    this.shown = asked;
    const before = this.entries();
    const entries = desks.map((desk) => this.take(desk, asked));
    this.byId = new Map(entries.map((entry) => [entry._id, entry]));
    // Whoever gives a desk back has to know that it was seen otherwise, also when a colleague has it by now.
    for (const [deskId, { since, otherwise }] of this.news)
      if (since < asked && !otherwise) this.news.delete(deskId);
    if (entries.length !== before.length || entries.some((entry, i) => entry !== before[i]))
      this.entries.set(entries);
  }

  /** Takes an answer about one desk, and says what it means by now. */
  merge(desk: Desk, asked: number): Desk {
    const entry = this.entryOf(desk._id);
    if (entry) this.update(entry, desk, asked);
    return this.withNews(desk, asked);
  }

  /** Follows the desk that opens here, whatever saloon is shown, until the next one opens. */
  follow(desk: Desk, asked: number): LiveDesk {
    return (this.open = this.take(desk, asked));
  }

  unfollow(): void {
    this.open = null;
  }

  /** What this till changed on a desk, until the server's next answer. */
  patch(deskId: string, patch: Changes<Desk>): void {
    this.entryOf(deskId)?.now.update((desk) => ({ ...desk, ...patch }));
  }

  setStatus(deskId: string, status: number, lockedBy: string, { written, old }: Writing = {}): void {
    const heard = this.ask();
    const since = written ? Infinity : heard;
    old ??= this.find(deskId) ?? undefined;
    const news: StatusNews = { status, locked_by: lockedBy, heard, since, isPublic: !written, old };
    this.news.set(deskId, news);
    this.entryOf(deskId)?.now.update((desk) => withStatus(desk, news));
    const end = () => void (news.since = this.ask());
    written?.then(end, end);
  }

  /** The last that was heard of the desk's status, or done to it here, unless a reading has confirmed it since. */
  newsOf(deskId: string): Readonly<StatusNews> | undefined {
    return this.news.get(deskId);
  }

  clear(): void {
    this.shown = 0;
    this.byId.clear();
    this.entries.set([]);
  }

  private entryOf(deskId: string): Entry | undefined {
    return this.byId.get(deskId) ?? (this.open?._id === deskId ? this.open : undefined);
  }

  private take(desk: Desk, asked: number): Entry {
    const known = this.entryOf(desk._id);
    if (known) this.update(known, desk, asked);
    return (
      known ?? {
        _id: desk._id,
        now: signal(this.withNews(desk, asked), { equal: sameRecord }),
        linesAsked: signal(asked),
        asked,
      }
    );
  }

  private update(entry: Entry, desk: Desk, asked: number): void {
    if (asked < entry.asked) return;
    entry.asked = asked;
    const isWhole = !desk.adisyon.is_summary;
    entry.now.set(this.withNews(isWhole ? desk : withKnownLines(desk, entry.now()), asked));
    if (isWhole) entry.linesAsked.set(asked);
  }

  private withNews(desk: Desk, asked: number): Desk {
    const news = this.news.get(desk._id);
    if (!news || news.since <= asked) return desk;
    if (news.heard < asked && !hasSameStatus(desk, news.old)) {
      news.since = news.otherwise = asked;
      return desk;
    }
    return withStatus(desk, news, asked < news.heard);
  }
}

/** A room may bring only the totals of its checks: they say nothing about the lines. */
function withKnownLines(desk: Desk, known: Desk): Desk {
  if (known.adisyon.is_summary) return desk;
  const { total_price, remaining_total } = desk.adisyon;
  return { ...desk, adisyon: { ...known.adisyon, total_price, remaining_total } };
}

/** The server may name nobody. */
const hasSameStatus = ({ status, locked_by }: Desk, old?: Status): boolean =>
  !old || (status === old.status && (locked_by || old.locked_by) === old.locked_by);

/** Whoever frees a desk has closed its check as it was known until then. */
function withStatus(desk: Desk, { status, locked_by }: StatusNews, isOlder = true): Desk {
  const closed = status === DeskStatus.free && isOlder && { adisyon: readAdisyon(null) };
  return { ...desk, status, locked_by, ...closed };
}
