import { Injectable, Signal, computed, signal } from '@angular/core';

const none: ReadonlySet<string> = new Set();

/** The platforms whose orders may be out of date. Whoever reads the platforms says where that is known. */
@Injectable({ providedIn: 'root' })
export class PlatformTroubles {
  private readonly source = signal<Signal<ReadonlySet<string>> | null>(null);

  readonly platforms = computed(() => this.source()?.() ?? none);

  follow(source: Signal<ReadonlySet<string>>): void {
    this.source.set(source);
  }
}
