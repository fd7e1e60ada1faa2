/*
 * Keeps two separate counts of running requests, normal and overlay, and turns each into a stream
 * of busy or not. A `hide` has to carry the same argument as its `show`, or it lowers the other
 * count.
 */
import { Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

/** Counts the running requests and tells the loading views when the first begins and the last ends. */
@Injectable({ providedIn: 'root' })
export class LoadingService {
  private readonly normal = new BusyFlag();
  private readonly overlay = new BusyFlag();

  readonly loading$ = this.normal.busy.asObservable();
  readonly overlayLoading$ = this.overlay.busy.asObservable();

  show(overlay = false): void {
    (overlay ? this.overlay : this.normal).up();
  }

  hide(overlay = false): void {
    (overlay ? this.overlay : this.normal).down();
  }

  reset(): void {
    this.normal.reset();
    this.overlay.reset();
  }
}

class BusyFlag {
  readonly busy = new BehaviorSubject(false);
  private running = 0;

  up(): void {
    if (this.running === 0) this.busy.next(true);
    this.running++;
  }

  down(): void {
    // A request that began before `reset` may still end after it, so the count stops at zero.
    this.running = Math.max(0, this.running - 1);
    if (this.running === 0) this.busy.next(false);
  }

  reset(): void {
    this.running = 0;
    this.busy.next(false);
  }
}
