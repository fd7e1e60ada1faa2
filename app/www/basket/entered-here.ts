import { WritableSignal, inject, signal } from '@angular/core';
import { TableService, ofVisit } from '../tables/desks/table.service';
import { LiveDesks } from '../tables/saloons/live-desks';

/** A fact about the open desk that this till learned before the server did. To be made where services are injected. */
export class EnteredHere<T> {
  private readonly tables = inject(TableService);
  private readonly live = inject(LiveDesks);
  private readonly last = ofVisit<Entry<T> | null>(null);

  /** Null when the check itself tells. */
  now(): Entry<T> | null {
    const entry = this.last();
    return entry?.isNewerThan(this.tables.linesAsked()) ? entry : null;
  }

  /** What is in force, when `saved` stands on the check. */
  over(saved: T): T {
    const entry = this.now();
    return entry ? entry.value() : saved;
  }

  enter(value: T): Entry<T> {
    const entry = new Entry(signal(value), () => this.live.ask());
    this.last.set(entry);
    return entry;
  }
}

export class Entry<T> {
  /** Readings that were asked for from this moment on count instead. */
  private readonly until = signal(Infinity);

  constructor(
    readonly value: WritableSignal<T>,
    private readonly moment: () => number,
  ) {}

  isNewerThan(reading: number): boolean {
    return reading < this.until();
  }

  /** The server does not have it yet. */
  isNew(): boolean {
    return this.until() === Infinity;
  }

  /** The server has said yes, and may show it in another form. */
  settle(kept: T = this.value()): void {
    this.value.set(kept);
    this.until.set(this.moment());
  }

  /** It did not come into force, unless the server has it already. */
  drop(): void {
    if (this.isNew()) this.until.set(0);
  }
}
