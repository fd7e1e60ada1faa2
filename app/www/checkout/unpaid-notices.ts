import { Injectable, effect, inject, signal } from '@angular/core';
import { CheckIdentity, checkIdentity, sameCheck } from '../checks/check-identity';
import { Desk } from '../checks/desk';
import { ToastOptions, Toasts } from '../core/toasts/toasts';
import { LiveDesks } from '../tables/saloons/live-desks';

/**
 * Messages that hold until a check is paid, such as that its money was not recorded and can be taken again. Whoever took it may
 * be at another table by then, so they stay; and they go by themselves once the check is paid, here or at another till.
 */
@Injectable({ providedIn: 'root' })
export class UnpaidNotices {
  private readonly live = inject(LiveDesks);
  private readonly toasts = inject(Toasts);
  /** By desk. */
  private readonly told = signal<ReadonlyMap<string, CheckIdentity | null>>(new Map());

  constructor() {
    effect(() => {
      if (!this.told().size) return;
      // The desks of another room are known once it is shown.
      const desks = this.live.all().map(({ now }) => now());
      for (const [deskId, check] of this.told()) {
        const now = this.live.find(deskId);
        // The guests may have changed tables.
        const isOpen = !now || [now, ...desks].some((desk) => sameCheck(checkIdentity(desk), check));
        if (!isOpen) this.paid(deskId);
      }
    });
  }

  /** How such a message is shown. */
  untilPaid(desk: Desk): ToastOptions {
    this.told.update((told) => new Map(told).set(desk._id, checkIdentity(desk)));
    return { id: toastAbout(desk._id), duration: Infinity };
  }

  paid(deskId: string): void {
    if (!this.told().has(deskId)) return;
    this.told.update((told) => new Map([...told].filter(([id]) => id !== deskId)));
    this.toasts.dismiss(toastAbout(deskId));
  }
}

const toastAbout = (deskId: string): string => `unpaid-${deskId}`;
