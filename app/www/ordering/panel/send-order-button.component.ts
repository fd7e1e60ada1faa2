/*
 * Draws a button with the number of units that are ready and, on a click, sends the order of the
 * selected table. The click takes the desk and its visit, sends, and then leaves the desk if
 * nothing unsent remains. What it shows and decides by is held in the injected services, so the
 * component keeps no state of its own.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { OrderSending } from '../../sending/order-sending';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { BasketView } from './basket-view';

/** Sends what is new to the kitchen, and takes the waiter on to the next table. */
@Component({
  selector: 'app-send-order-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppNumberPipe, BusyButtonComponent, TranslatePipe],
  template: `
    @let units = view.readyToSendCount();
    @let isSending = sending.isSending();
    <app-busy-button
      type="button"
      [look]="units || isSending ? 'btn-primary' : ''"
      [busy]="isSending"
      [disabled]="!units && !isSending"
      (click)="createOrder()"
    >
      {{ 'ORDERS_V2.BUTTONS.SUBMIT_ORDER' | translate }}
      @if (units) {
        <span class="badge">{{ units | appNumber }}</span>
      }
    </app-busy-button>
  `,
  styles: `
    .badge {
      min-width: 1.75rem;
      height: 1.75rem;
      background: var(--color-primary-content);
      color: var(--color-primary);
      font-size: 1rem;
    }
  `,
  host: { class: 'block' },
})
export class SendOrderButtonComponent {
  protected readonly view = inject(BasketView);
  protected readonly sending = inject(OrderSending);
  private readonly basket = inject(BasketService);
  private readonly tables = inject(TableService);
  private readonly leaving = inject(DeskLeavingService);

  protected async createOrder(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    // Taken before the wait, to be compared after it: a waiter who has gone on to another visit
    // while the order was under way is not moved again.
    const visit = this.tables.visit();
    if (!desk || !this.view.readyToSendCount()) return;
    // Any answer but 'sent' ends it here, and the waiter stays at the table.
    if ((await this.sending.send(desk)) !== 'sent') return;
    // Whoever added something meanwhile is not done with the table.
    const isDone = !this.basket.unsentItems().length;
    if (isDone && visit === this.tables.visit()) await this.leaving.leave(desk, 'ordered');
  }
}
