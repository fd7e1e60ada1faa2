/*
 * Shows up to two notices about dishes that wait for a kitchen ticket: one for other tables, with
 * a button that opens a question, and one for the selected table, with a button that decides on
 * them. Both leave out tables with a payment under way, by the same check. The component stores
 * nothing: both values are derived from the services, and a notice vanishes when its value is
 * empty or zero.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { PendingPayments } from '../../checkout/stored-payments/pending-payments';
import { TranslatePipe } from '../../core/languages/translations';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { WaitingDishesQuestion } from '../../sending/waiting-dishes-question';
import { TableService } from '../../tables/desks/table.service';

/** Says what the kitchen has no ticket for, such as after a refused card, while somebody can still do something about it. */
@Component({
  selector: 'app-unheard-lines',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    @if (others(); as tables) {
      <div class="flex items-center gap-3 px-4 py-2" role="status">
        <p class="flex-1 text-balance">{{ 'ORDERS_V2.ALERTS.HELD_ELSEWHERE' | translate: { tables } }}</p>
        <button type="button" class="btn" (click)="ask()">
          {{ 'ORDERS_V2.ALERTS.HELD_SHOW' | translate }}
        </button>
      </div>
    }
    @if (count(); as count) {
      <div class="flex items-center gap-3 px-4 py-2" role="status">
        <p class="flex-1 font-semibold text-balance">
          {{ 'ORDERS_V2.ALERTS.HELD_HERE' | translate: { count } }}
        </p>
        <button type="button" class="btn" (click)="print()">
          {{ 'ORDERS_V2.ALERTS.HELD_PRINT' | translate }}
        </button>
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      background: color-mix(in oklab, var(--color-warning) 15%, var(--color-base-100));
    }
  `,
})
export class UnheardLinesComponent {
  private readonly tables = inject(TableService);
  private readonly tickets = inject(KitchenTickets);
  private readonly question = inject(WaitingDishesQuestion);
  private readonly pendingPayments = inject(PendingPayments);

  /** What waits for a payment that is still under way starts with its money. */
  protected readonly count = computed(() => {
    const desk = this.tables.selectedTable();
    // No desk, a payment under way and nothing waiting all give zero, which the template takes as
    // no notice.
    return !desk || this.isPaying(desk._id) ? 0 : this.tickets.waitingOn(desk);
  });
  protected readonly others = computed(() => {
    const desk = this.tables.selectedTable();
    const waiting = desk ? [...this.tickets.waitingBeside(desk)] : [];
    // With tables A and B waiting and B being paid, the text is just "A".
    return waiting
      .filter(([deskId]) => !this.isPaying(deskId))
      .map(([, name]) => name)
      .join(', ');
  });

  protected print(): void {
    const desk = this.tables.getSelectedTable();
    if (desk) this.tickets.decideOn(desk, true);
  }

  protected ask(): void {
    // The check goes along as a function, so that the question can judge payments by the same rule
    // as the notices.
    void this.question.ask((deskId) => this.isPaying(deskId), { isWanted: true });
  }

  private isPaying(deskId: string): boolean {
    // Every state but 'none' counts as paying.
    return this.pendingPayments.paymentOf(deskId) !== 'none';
  }
}
