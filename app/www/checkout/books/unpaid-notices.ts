import { Injectable, effect, inject, signal } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CheckIdentity, checkIdentity, sameCheck } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { ToastOptions } from '../../core/toasts/toasts';
import { LiveDesks } from '../../tables/saloons/live-desks';

/**
 * Messages that hold until a check is paid, such as that its money was not recorded and can be taken again. Whoever took it may
 * be at another table by then, so they stay; and they go by themselves once the check is paid, here or at another till.
 */
@Injectable({ providedIn: 'root' })
export class UnpaidNotices {
  private readonly live = inject(LiveDesks);
  private readonly toasts = inject(OrderToasts);
  /** By desk. */
  private readonly told = signal<ReadonlyMap<string, Unpaid>>(new Map());

  constructor() {
    effect(() => {
      if (!this.told().size) return;
      // The desks of another room are known once it is shown.
      const desks = this.live.all().map(({ now }) => now());
      for (const [deskId, { check, room }] of this.told()) {
        const now = this.live.find(deskId);
        // A table that was made for the check goes with it: its room is there without it.
        const isKnown = now || desks.some(({ room_id }) => room_id === room);
        // The guests may have changed tables.
        const isThere = (desk: Desk | null) => !!desk && sameCheck(checkIdentity(desk), check);
        const isOpen = !isKnown || [now, ...desks].some(isThere);
        if (!isOpen) this.paid(deskId);
      }
    });
  }

  /** How such a message is shown. */
  untilPaid(desk: Desk): ToastOptions {
    this.told.update((told) =>
      new Map(told).set(desk._id, { check: checkIdentity(desk), room: desk.room_id }),
    );
    return { id: toastAbout(desk._id), duration: Infinity };
  }

  /** The server has written the money down, and yet something on the check is left to pay. */
  sayNotClosed(desk: Desk): void {
    const name = desk.name.trim();
    const key = name ? 'DESK_PAID_NOT_CLOSED_NAMED' : 'DESK_PAID_NOT_CLOSED';
    this.toasts.always.warning(`NOTIFICATIONS.GLOBAL_SOCKET.${key}`, { name }, this.untilPaid(desk));
  }

  paid(deskId: string): void {
    if (!this.told().has(deskId)) return;
    this.told.update((told) => new Map([...told].filter(([id]) => id !== deskId)));
    this.toasts.dismiss(toastAbout(deskId));
  }
}

interface Unpaid {
  check: CheckIdentity | null;
  room: string;
}

const toastAbout = (deskId: string): string => `unpaid-${deskId}`;
