import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  afterNextRender,
  computed,
  effect,
  inject,
  untracked,
} from '@angular/core';
import { Router } from '@angular/router';
import { Checkout } from '../../checkout/checkout';
import { SaleGuard } from '../../checkout/sale/sale-guard';
import { LoyaltyChipComponent } from '../../discounts/loyalty/loyalty-chip.component';
import { PresetReasons } from '../../discounts/preset-reasons';
import { LayoutService } from '../../shell/layout/layout.service';
import { Dialogs } from '../../shell/window/dialogs';
import { DeskContests } from '../../tables/desks/desk-contests';
import { DeskLeavingService, cameFrom } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { NextSale } from '../lines/next-sale';
import { BillBringing } from '../panel/bill-bringing';
import { BasketPanelComponent } from '../panel/basket-panel.component';
import { MobileBasketSheetComponent } from '../panel/mobile-basket-sheet.component';
import { NextSaleChipComponent } from '../panel/next-sale-chip.component';
import { PaymentButtonsComponent } from '../panel/payment-buttons.component';
import { SendOrderButtonComponent } from '../panel/send-order-button.component';
import { UnheardLinesComponent } from '../panel/unheard-lines.component';
import { BasketView } from '../panel/basket-view';
import { ProductBrowserComponent } from '../products/product-browser.component';
import { DeskActionList } from './desk-action-list';
import { DeskActionsComponent } from './desk-actions.component';
import { DeskNameComponent } from './desk-name.component';
import { trackEnteredDesk } from './entered-desk';
import { showOrderToGuest } from './guest-display';
import { PageBack } from './page-back';
import { QuickNotes } from './quick-notes';

/** Whoever closes the desk also goes on to another screen; only when that fails it is left to this one. */
const NO_DESK_MS = 1000;
const PRESETS_AFTER_MS = 300;

/** The order screen: the products, and what the open desk has of them. */
@Component({
  selector: 'app-orders-create-v2',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BasketPanelComponent,
    DeskActionsComponent,
    DeskNameComponent,
    LoyaltyChipComponent,
    MobileBasketSheetComponent,
    NextSaleChipComponent,
    PaymentButtonsComponent,
    ProductBrowserComponent,
    SendOrderButtonComponent,
    UnheardLinesComponent,
  ],
  templateUrl: './orders-create-v2.component.html',
  styleUrl: './orders-create-v2.component.css',
  host: { '[inert]': 'isLeft() || (isAtTerminal() && !nextSale.hasBegun())' },
})
export class OrdersCreateV2Component {
  protected readonly tables = inject(TableService);
  protected readonly layout = inject(LayoutService);
  protected readonly view = inject(BasketView);
  protected readonly actions = inject(DeskActionList);
  protected readonly nextSale = inject(NextSale);
  private readonly contests = inject(DeskContests);
  private readonly leaving = inject(DeskLeavingService);
  private readonly checkout = inject(Checkout);
  private readonly guard = inject(SaleGuard);
  private readonly bills = inject(BillBringing);
  private readonly back = inject(PageBack);
  private readonly router = inject(Router);
  private readonly dialogs = inject(Dialogs);

  /**
   * While a table is given back nobody means it with one more tap. After a sale a market's next customer may have
   * goods on the counter already.
   */
  protected readonly isLeft = computed(
    () => !!this.leaving.leaving() && !this.checkout.isPaying() && !this.nextSale.hasBegun(),
  );
  /** The guest has the word: until then only the toast of the payment takes taps, and a market's products do. */
  protected readonly isAtTerminal = computed(() => this.guard.phase() === 'device');

  constructor() {
    trackEnteredDesk();
    showOrderToGuest();
    this.loadPresets();
    this.runEntryAction();
    // The browser's own buttons lead here without a desk.
    if (!this.tables.getSelectedTable()) this.goBack();
    effect((onCleanup) => {
      if (this.tables.selectedTable()) return;
      const timer = setTimeout(() => this.goBack(), NO_DESK_MS);
      onCleanup(() => clearTimeout(timer));
    });
    // Another till has the table: whoever wanted to send something first has done so.
    effect(() => {
      if (this.contests.leavesLater() && !this.back.hasWork()) untracked(() => void this.contests.sendAway());
    });
    inject(DestroyRef).onDestroy(() => {
      this.dialogs.closeAll();
      const desk = this.tables.getSelectedTable();
      if (desk) void this.back.leave(desk);
    });
  }

  /** The router asks before it opens another screen. */
  mayLeave(): Promise<boolean> {
    return this.back.mayLeave();
  }

  /** For the windows that may open later: the screen itself waits for neither. */
  private loadPresets(): void {
    const [notes, reasons] = [inject(QuickNotes), inject(PresetReasons)];
    const timer = setTimeout(() => {
      void notes.loadQuickNotes();
      reasons.loadAll();
    }, PRESETS_AFTER_MS);
    inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  }

  /** Whoever opens a table from the list of orders may only want its bill, or its money. */
  private runEntryAction(): void {
    const { entryAction } = (history.state ?? {}) as { entryAction?: unknown };
    if (entryAction === 'payment' || this.checkout.hasCollected())
      afterNextRender(() => void this.checkout.openPaymentModal());
    if (entryAction === 'print') afterNextRender(() => void this.bills.bringBill());
  }

  private goBack(): void {
    void this.router.navigateByUrl(cameFrom(), { replaceUrl: true });
  }
}
