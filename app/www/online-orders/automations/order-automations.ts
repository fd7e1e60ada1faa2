/*
 * Drives the automations by two means: repeated tasks that run between the start and the end of a
 * session, and an effect that follows the orders at once when they change. Without the effect a
 * new order could wait up to 20 s for its round. Tickets and receipts have no task here and are
 * only told of the session's events.
 */
import { Injectable, effect, inject, untracked } from '@angular/core';
import { SessionStore } from '../../core/session/session-stores';
import { RepeatedTask } from '../../core/time/repeated-task';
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
  private readonly tasks = [
    new RepeatedTask(20_000, () => this.followOrders()),
    new RepeatedTask(60_000, () => this.opening.run()),
    new RepeatedTask(5_000, () => this.polls.run()),
  ];

  constructor() {
    effect(() => {
      this.orders.orders();
      // Untracked, so that signals which the automations read on their way do not become triggers
      // of this effect too.
      untracked(() => this.followOrders());
    });
  }

  sessionStarted(): void {
    this.receipts.sessionStarted();
    for (const task of this.tasks) task.start();
  }

  connected(): void {
    this.tickets.connected();
  }

  backOnline(): void {
    this.receipts.backOnline();
  }

  sessionEnded(): void {
    for (const task of this.tasks) task.stop();
    this.tickets.sessionEnded();
  }

  /**
   * Called by the effect and by the 20 s task, so calls can follow each other closely. None of the
   * three is awaited: a slow answer to one does not hold up the others.
   */
  private followOrders(): void {
    void this.accepting.run();
    void this.preparing.run();
    void this.closing.run();
  }
}
