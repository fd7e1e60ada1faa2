/*
 * Offers up to two buttons, each shown or hidden by settings: one reports the order as ready, the
 * other prints the check. The component only decides when they are seen and enabled; the work is
 * done by PickupReady and BillBringing, whose busy signals come back to disable the buttons.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { Checkout } from '../../checkout/checkout';
import { TranslatePipe } from '../../core/languages/translations';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { PickupReady } from '../../sending/pickup-ready';
import { TableService } from '../../tables/desks/table.service';
import { BasketView } from './basket-view';
import { BillBringing } from './bill-bringing';

/** Calls the order on the pickup board, and brings the check to the table. */
@Component({
  selector: 'app-bill-buttons',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    @if (showReadyButton()) {
      <button type="button" class="btn" [disabled]="ready.isMarkingReady()" (click)="markReady()">
        {{ 'ORDERS_V2.BUTTONS.READY' | translate }}
      </button>
    }
    @if (!settings.isReceiptPrintDisabled()) {
      <button
        type="button"
        class="btn"
        [disabled]="isOff()"
        [attr.aria-busy]="bringing.isPrinting()"
        (click)="bringing.bringBill()"
      >
        {{ 'ORDERS_V2.BUTTONS.RECEIPT' | translate }}
      </button>
    }
  `,
  styles: `
    button {
      flex: 1;
      padding-inline: 0.5rem;
    }
  `,
  host: { class: 'contents' },
})
export class BillButtonsComponent {
  protected readonly settings = inject(RestSettingsService);
  protected readonly ready = inject(PickupReady);
  protected readonly bringing = inject(BillBringing);
  private readonly checkout = inject(Checkout);
  private readonly view = inject(BasketView);
  private readonly tables = inject(TableService);

  /**
   * The unit count leaves dividers out, so a check with nothing but a divider keeps the button
   * off. Unsent lines do count: a single new one is enough to enable it.
   */
  protected readonly isOff = computed(
    () => this.bringing.isPrinting() || this.checkout.isPaying() || !this.view.deskItemUnitCount(),
  );
  /** A board that takes every order by itself, and a shop without one, need no word from the till. */
  protected readonly showReadyButton = computed(
    () => !this.settings.isDogrudanSatisEnabled() && !this.settings.isOrderScreenHidden(),
  );

  /**
   * The desk is read at the moment of the tap. Nothing waits for the result here; isMarkingReady
   * tells the template that the call is under way.
   */
  protected markReady(): void {
    void this.ready.markOrderScreenReady(this.tables.getSelectedTable());
  }
}
