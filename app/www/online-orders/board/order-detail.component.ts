/*
 * Gathers everything the window of one order shows and decides which actions it offers. The order
 * is read from the store again and again by its id, so step, sums and tools follow while it moves
 * on; what was changed on its table is loaded once and then joins the same sums. The window
 * carries out none of the larger actions itself: it is closed with a wish, and whoever opened it
 * acts on that.
 */
import {
  ChangeDetectionStrategy,
  Component,
  OnInit,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { Desk } from '../../checks/desk';
import {
  OnlineOrder,
  OnlineOrderItem,
  guestNote,
  orderNetTotal,
  stepOf,
} from '../../checks/platforms/online-order';
import { pinOf, shortCode } from '../../checks/platforms/order-codes';
import { addedItems, sumsWith } from '../../checks/platforms/order-table';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { atLeastNow } from '../../core/session/server-clock';
import { canPrintHere } from '../../devices/printing';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { PlatformDesks } from '../desks/platform-desks';
import { NEXT_STEPS } from '../next-step';
import { OrderActions } from '../order-actions';
import { OrderTexts, brandOf } from '../order-texts';
import { OnlineOrdersService } from '../store/online-orders.service';
import { STEPS, STEP_TEXTS } from './order-steps';

/** The digits of a phone number; fewer are none. */
const LEAST_DIGITS = 7;

/** Everything about one order; the window follows it while it moves on. */
@Component({
  selector: 'app-order-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppDatePipe,
    CloseButtonComponent,
    EmptyStateComponent,
    LineIconComponent,
    PlatformLogoComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './order-detail.component.html',
  styleUrl: './order-detail.component.css',
})
export class OrderDetailComponent implements OnInit {
  protected readonly actions = inject(OrderActions);
  protected readonly texts = inject(OrderTexts);
  private readonly orders = inject(OnlineOrdersService);
  private readonly desks = inject(PlatformDesks);

  /** As it was when the window opened. */
  readonly opened = input.required<OnlineOrder>();
  /**
   * False makes the window one to look at: no next step, and none of the three tools.
   */
  readonly canAct = input.required<boolean>();
  /** What goes on without this window. */
  readonly confirmed = output<'advance' | 'table' | 'payment'>();
  readonly closed = output<void>();

  /**
   * Falls back to the order as it was opened when the store doesn't have it, so the window never
   * stands empty.
   */
  protected readonly order = computed(() => this.orders.find(this.opened().notificationId) ?? this.opened());
  /**
   * Null until the answer is there, and the facts are worked out without a table until then.
   */
  private readonly table = signal<Desk | null>(null);
  protected readonly step = computed(() => stepOf(this.order()));
  protected readonly stepText = computed(() => STEP_TEXTS[this.step()]);
  /**
   * The position in STEPS counted from 1: ready gives 2. New, cancelled and expired aren't in it
   * and give 0.
   */
  protected readonly reached = computed(() => STEPS.indexOf(this.step()) + 1);
  /**
   * In the same order as STEPS, since the two are matched by position.
   */
  protected readonly steps = ['KITCHEN', 'READY', 'ROAD', 'DONE'].map((name) => `ORDER_DETAIL.STEP.${name}`);

  protected readonly facts = computed(() => {
    const order = this.order();
    const table = this.table();
    const sums = sumsWith(table, order);
    // Paid online is not enough: if 40 is still to be collected, the order counts as unpaid and
    // the total shown is that 40. With nothing to collect the total is the net total of the order.
    const isPaid = order.payment.isPaidOnline && !sums.toCollect;
    const sold = this.orders.linesAsSold(order);
    // Lines added at the table come after those that were sold, and the count further down
    // includes both.
    const items = table ? [...sold, ...addedItems(table, sold)] : sold;
    return {
      brand: brandOf(order),
      code: shortCode(order),
      pin: pinOf(order),
      ago: this.texts.ago(order.createdAt, atLeastNow()),
      expectedAt: order.expectedAt || order.scheduledAt,
      items,
      count: items.reduce((sum, { count }) => sum + count, 0),
      ...sums,
      isPaid,
      total: isPaid ? orderNetTotal(order) : sums.toCollect,
      delivery: deliveryOf(order),
      call: callLink(order.customer.phone),
    };
  });

  /**
   * Without the right to act nextStep isn't asked at all. An empty text stands for no next step.
   */
  protected readonly next = computed(() => {
    const next = this.canAct() && this.actions.nextStep(this.order(), this.step());
    return next ? NEXT_STEPS[next] : '';
  });
  protected readonly tools = computed(() => {
    const step = this.step();
    const isOnItsWay = step === 'preparing' || step === 'ready' || step === 'onTheWay';
    const order = this.order();
    // Another way of paying is offered only on the way, with the restaurant's own courier, and
    // while the payment isn't locked.
    const mayPay = step === 'onTheWay' && !order.isPlatformCourier && !this.desks.isPaymentLocked(order);
    return {
      print: this.canAct() && canPrintHere() && STEPS.includes(step),
      payment: this.canAct() && mayPay,
      table: this.canAct() && isOnItsWay,
    };
  });

  async ngOnInit(): Promise<void> {
    // Setting the signal makes the facts count again, so the window opens at once and the table's
    // changes appear when they arrive.
    this.table.set(await this.desks.changedTable(this.opened()));
  }

  protected readonly guestNote = guestNote;
  /**
   * A line total of 0 or none is worked out instead: 2 pieces at 30 give 60.
   */
  protected readonly lineTotal = ({ lineTotal, count, price }: OnlineOrderItem) => lineTotal || count * price;
}

/**
 * Brackets, spaces and dashes go, digits and plus signs stay. "12-34 567" becomes tel:1234567,
 * while "12-34 56" is too short and gives an empty text, for no link.
 */
function callLink(phone: string): string {
  const digits = phone.replace(/[^\d+]/g, '');
  return digits.length < LEAST_DIGITS ? '' : `tel:${digits}`;
}

/**
 * The order of the checks matters: pickup is an order with neither a platform courier nor an
 * address, whatever the platform. After that only trendyol tells its own courier from the store's.
 */
function deliveryOf({ platform, isPlatformCourier, addressLines }: OnlineOrder): string {
  if (!isPlatformCourier && !addressLines.length) return 'ORDER_DETAIL.PICKUP';
  if (platform !== 'trendyol') return 'ORDER_DETAIL.DELIVERY';
  return isPlatformCourier ? 'ORDER_DETAIL.COURIER_GO' : 'ORDER_DETAIL.COURIER_STORE';
}
