/*
 * Shows the check of the selected desk and lets its lines be opened, deleted and counted from the
 * keyboard. Rows come from BasketView, payments from PaymentsTaken and the desk from TableService;
 * most of what the template reads is computed from their signals. The panel itself holds the
 * opened line and the segment in view, and a new visit or an added line turns that segment back to
 * the desk. Plus and minus go through countByKey to LineCounting, and the newest unsent line is
 * scrolled into sight after rendering.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  linkedSignal,
  viewChild,
} from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { CheckTotals } from '../../basket/check-totals';
import { PaymentsTaken } from '../../basket/payments-taken';
import { DisplayBasketItem } from '../../checks/display-basket';
import { getMergedUniqueIds, isDivider } from '../../checks/line-flags';
import { Checkout } from '../../checkout/checkout';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { OrderSending } from '../../sending/order-sending';
import { LayoutService } from '../../shell/layout/layout.service';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { topWindow } from '../../shell/window/window-stack';
import { TableService, ofVisit } from '../../tables/desks/table.service';
import { isDeletable } from '../actions/item-actions';
import { ItemPopupComponent } from '../actions/item-popup.component';
import { LineActions } from '../actions/line-actions';
import { LineAdding } from '../lines/line-adding';
import { TrendyolEticaretDeskPanelComponent } from '../marketplace/trendyol-eticaret-desk-panel.component';
import { BasketDividerComponent } from './basket-divider.component';
import { BasketItemRowComponent } from './basket-item-row.component';
import { BasketSummaryComponent } from './basket-summary.component';
import { BasketView } from './basket-view';
import { BillButtonsComponent } from './bill-buttons.component';
import { DeskNoteCardComponent } from './desk-note-card.component';
import { LineCounting } from './line-counting';
import { NextSaleChipComponent } from './next-sale-chip.component';
import { PaidListComponent } from './paid-list.component';
import { SendOrderButtonComponent } from './send-order-button.component';
import { UnheardLinesComponent } from './unheard-lines.component';

/** What the open desk has, what of it is new, and what it costs; beside the products, or in a sheet over them. */
@Component({
  selector: 'app-basket-panel',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppNumberPipe,
    BasketDividerComponent,
    BasketItemRowComponent,
    BasketSummaryComponent,
    BillButtonsComponent,
    DeskNoteCardComponent,
    EmptyStateComponent,
    NextSaleChipComponent,
    ItemPopupComponent,
    PaidListComponent,
    SendOrderButtonComponent,
    TranslatePipe,
    TrendyolEticaretDeskPanelComponent,
    UnheardLinesComponent,
  ],
  templateUrl: './basket-panel.component.html',
  styleUrl: './basket-panel.component.css',
  host: { '(document:keydown)': 'countByKey($event)' },
})
export class BasketPanelComponent {
  protected readonly view = inject(BasketView);
  protected readonly layout = inject(LayoutService);
  protected readonly adding = inject(LineAdding);
  protected readonly actions = inject(LineActions);
  private readonly mayDelete = inject(PermissionService).can$('urun_silme');
  protected readonly isDivider = isDivider;
  protected readonly totals = inject(CheckTotals);
  protected readonly payments = inject(PaymentsTaken);
  /** Nothing on the check may change under the payment's hands. */
  protected readonly isPaying = inject(Checkout).isPaying;
  private readonly counting = inject(LineCounting);
  private readonly basket = inject(BasketService);
  private readonly sending = inject(OrderSending);
  private readonly tables = inject(TableService);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');

  protected readonly isInDoubt = computed(() =>
    this.sending.isInDoubt(this.tables.selectedTable()?._id ?? ''),
  );
  /** Its order stands behind the check; '' for every other desk. */
  protected readonly marketplaceDeskId = computed(() => {
    const desk = this.tables.selectedTable();
    return desk?.['online_platform'] === 'trendyol_eticaret' ? desk._id : '';
  });
  /**
   * 0 as long as no payments are loaded, which also keeps the paid segment from showing.
   */
  protected readonly deskPaymentCount = computed(() => this.payments.deskPayments()?.payments.length ?? 0);
  /** The row whose line somebody works on, as it is now. */
  protected readonly opened = ofVisit<{ id: string; anchor: HTMLElement } | null>(null);
  /**
   * Only the id is remembered and the row is looked up again at each change, so the popup never
   * works on an outdated copy. A line that is gone gives undefined. During a payment the id is
   * false and matches no row, though opened itself keeps its value.
   */
  protected readonly openedRow = computed(() => {
    const id = !this.isPaying() && this.opened()?.id;
    return this.view.displayBasketItems().find((row) => row.cart_item_id === id);
  });
  /** A newly added line is seen at once, whatever was looked at before. */
  protected readonly basketSegment = linkedSignal<{ visit: number; pending: number }, 'desk' | 'paid'>({
    // The earlier choice survives only within the same visit and while the pending count does not
    // grow. With 'paid' chosen, going from 3 pending to 2 keeps it, while 2 to 3 or another visit
    // gives 'desk'. On the first run there is no earlier value, which gives 'desk' as well.
    source: () => ({ visit: this.tables.visit(), pending: this.view.pendingOrderItemCount() }),
    computation: ({ visit, pending }, before) =>
      before && before.source.visit === visit && before.source.pending >= pending ? before.value : 'desk',
  });
  /**
   * The choice alone is not enough: if the payments drop to 0, the desk is shown although 'paid'
   * is still set.
   */
  protected readonly showPaidSegment = computed(
    () => this.basketSegment() === 'paid' && this.deskPaymentCount() > 0,
  );

  /** A guest is paying by phone right now: how much, who, and for how long still. */
  protected readonly onlinePendingLabel = computed(() => {
    const pending = this.payments.onlinePending();
    if (!pending) return '';
    // Rounded up and never below 1: 61 seconds read as 2 minutes, 10 seconds as 1. An empty part,
    // such as a missing payer, is filtered out below so that no separator is left hanging.
    const n = Math.max(1, Math.ceil(pending.seconds_left / 60));
    return [
      this.translations.text('ORDERS_V2.PAID_VIEW.ONLINE_PENDING'),
      this.currency.format(pending.amount),
      pending.payer,
      this.translations.text('ORDERS_V2.PAID_VIEW.MINUTES', { n }),
    ]
      .filter(Boolean)
      .join(' · ');
  });

  constructor() {
    // Kept outside the effect so that each run can compare with the one before. A changed count
    // leaves the last unique_id as it is and does not scroll; an emptied basket gives undefined
    // and does not scroll either.
    let newest: string | undefined;
    // Runs after rendering because the row of a new line has to be in the DOM before it can be
    // scrolled to.
    afterRenderEffect(() => {
      const before = newest;
      newest = this.basket.unsentItems().at(-1)?.unique_id;
      if (newest && newest !== before) this.scrollBasketToBottom();
    });
  }

  /** Of several lines in one row nobody could say which one goes. */
  protected canDeleteRow(row: DisplayBasketItem<BasketItem>): boolean {
    const desk = this.tables.selectedTable();
    // Both signs of a merged row are checked, the group key and the number of ids behind it;
    // either one is enough to refuse deletion.
    const isOne = !row._merge_group_key && getMergedUniqueIds(row).length < 2;
    return isOne && !!desk && this.mayDelete() && isDeletable(row, desk);
  }

  protected isItemOnlinePaying(line: BasketItem): boolean {
    const keys = this.payments.onlinePending()?.keys;
    // A merged row counts as being paid as soon as one of the lines behind it is among the keys.
    return !!keys?.size && [line.unique_id, ...getMergedUniqueIds(line)].some((id) => keys.has(id));
  }

  /** Plus and minus count the newest line. In the search they are letters, unless the next letter begins a new one. */
  protected countByKey(event: KeyboardEvent): void {
    const { key, ctrlKey, altKey, metaKey, target } = event;
    // Longer key names such as Enter are not part of '+-' and fall out here. An open window, like
    // the one for typing a quantity, keeps plus and minus to itself.
    if (!'+-'.includes(key) || ctrlKey || altKey || metaKey || topWindow()) return;
    if (target instanceof HTMLInputElement && !isWhollySelected(target)) return;
    // Searched from the end of the rows as displayed. New dividers are passed over, since they
    // have no count to change.
    const newest = this.view.displayBasketItems().findLast((row) => row.new && !isDivider(row));
    if (!newest) return;
    // Comes only after all the early returns, so a key that counts nothing keeps its normal
    // effect. It has to stand before the check for repeats: a held plus counts once, and its
    // repeats are swallowed too.
    event.preventDefault();
    // In the search a held key goes on typing.
    if (event.repeat) return;
    if (key === '+') void this.counting.increaseCount(newest);
    else this.counting.decreaseCount(newest);
  }

  /** From line to line, whatever in the row has the focus. */
  protected step(event: Event, way: 1 | -1): void {
    const lines = [...this.list().nativeElement.querySelectorAll<HTMLElement>('[data-opens-line]')];
    const row = (event.target as HTMLElement).closest('[role=listitem]');
    // From the line at index 2, way 1 leads to index 3. If the focus is in no known row, findIndex
    // gives -1, so 1 leads to the first line and -1 to none.
    const next = lines[lines.findIndex((line) => row?.contains(line)) + way];
    // Past either end there is no line, so the focus stays and the event keeps its normal effect.
    if (!next) return;
    event.preventDefault();
    next.focus();
  }

  protected showDeskPayments(): void {
    this.basketSegment.set('paid');
    // Back to the top, since the list may still be scrolled down to the newest line.
    this.list().nativeElement.scrollTop = 0;
  }

  private scrollBasketToBottom(): void {
    // The list is taken once and does not follow later changes, so the delayed call aims at the
    // same row as the first. Without rows both calls do nothing.
    const rows = this.list().nativeElement.querySelectorAll('[role=listitem]');
    const show = () => rows[rows.length - 1]?.scrollIntoView({ block: 'end' });
    show();
    // Rows get their height only once they come into sight, one frame later.
    requestAnimationFrame(() => requestAnimationFrame(show));
  }
}

/**
 * An empty field counts as wholly selected (0 to 0), so plus and minus work while the search has
 * no text. With 'çay' the selection has to run from 0 to 3. Input types without a text selection
 * report null and therefore keep the key.
 */
const isWhollySelected = ({ value, selectionStart, selectionEnd }: HTMLInputElement): boolean =>
  selectionStart === 0 && selectionEnd === value.length;
