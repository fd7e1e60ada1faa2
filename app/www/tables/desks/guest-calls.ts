import { Injectable, Signal, computed, signal } from '@angular/core';

type CallsByDesk = ReadonlyMap<string, ReadonlySet<string>>;

const none: CallsByDesk = new Map();

/** What guests ask for at each desk ("waiter", "bill"). Whoever hears the guests says where that is known. */
@Injectable({ providedIn: 'root' })
export class GuestCalls {
  private readonly source = signal<Signal<CallsByDesk> | null>(null);

  readonly byDesk = computed(() => this.source()?.() ?? none);

  follow(source: Signal<CallsByDesk>): void {
    this.source.set(source);
  }
}
