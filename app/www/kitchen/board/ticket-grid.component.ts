/*
 * Draws one tile for each ticket and hands the stylesheet two numbers: the length of each label,
 * and the columns of the whole grid.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { BoardTicket } from './tickets';

/** Numbers to look for, each as large as it fits. */
@Component({
  selector: 'app-ticket-grid',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @for (ticket of tickets(); track ticket.id) {
      <div class="tile">
        <span [style.--length]="ticket.label.length">{{ ticket.label }}</span>
      </div>
    }
  `,
  styleUrl: './ticket-grid.component.css',
  host: { '[style.--columns]': 'columns()' },
})
export class TicketGridComponent {
  /**
   * Tiles are tracked by id, so two tickets should not share one.
   */
  readonly tickets = input.required<readonly BoardTicket[]>();
  readonly columns = input(2);
}
