import { Injectable, effect, inject, untracked } from '@angular/core';
import { SessionStore } from '../../core/session/session-stores';
import { AutoReceipts } from '../../checkout/pavo/auto-receipts';
import { OnlineOrdersService } from '../store/online-orders.service';
import { AutoAccept } from './auto-accept';
import { AutoClose } from './auto-close';
import { AutoOpen } from './auto-open';
import { AutoPrepare } from './auto-prepare';
import { OrderTickets } from './order-tickets';
import { PlatformPolls } from './platform-polls';

/** Starts what tills do for the orders of platforms without anybody at them, and ends it with the session. */
@Injectable({ providedIn: 'root' })
export class OrderAutomations implements SessionStore {
  private readonly orders = inject(OnlineOrdersService);
  private readonly tickets = inject(OrderTickets);
  private readonly receipts = inject(AutoReceipts);
  private readonly accepting = inject(AutoAccept);
  private readonly preparing = inject(AutoPrepare);
  private readonly closing = inject(AutoClose);
  private readonly opening = inject(AutoOpen);
  private readonly polls = inject(PlatformPolls);
  private timers: ReturnType<typeof setInterval>[] = [];

  constructor() {
    effect(() => {
      this.orders.orders();
      untracked(() => this.followOrders());
    });
  }

  sessionStarted(): void {
    this.receipts.sessionStarted();
    if (this.timers.length) return;
    const every = (seconds: number, task: () => unknown) => setInterval(() => void task(), seconds * 1000);
    this.timers = [
      every(20, () => this.followOrders()),
      every(60, () => this.opening.run()),
      every(5, () => this.polls.run()),
    ];
  }

  connected(): void {
    this.tickets.connected();
  }

  backOnline(): void {
    this.receipts.backOnline();
  }

  sessionEnded(): void {
    this.timers.splice(0).forEach(clearInterval);
    this.tickets.sessionEnded();
  }

  private followOrders(): void {
    void this.accepting.run();
    void this.preparing.run();
    void this.closing.run();
  }
}
