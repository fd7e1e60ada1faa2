/*
 * Works out what a board card shows for a platform order and passes on what staff do with it. The
 * order and the shared clock come in as inputs; the step is derived from both, and the next
 * action, the swipe sides, the progress and the countdown follow from the step. Going forward is
 * sent straight to OrderActions, while going back opens the window for a rejection first. The card
 * itself keeps just two bits of state: which side is uncovered and whether all items are unfolded.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { OnlineOrder, stepOf } from '../../checks/platforms/online-order';
import { pinOf, shortCode } from '../../checks/platforms/order-codes';
import { changedTable, sumsWith } from '../../checks/platforms/order-table';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { canPrintHere } from '../../devices/printing';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LineIconName } from '../../shell/drawings/line-icons';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { HoldButtonComponent } from '../../shell/widgets/hold-button.component';
import { LiveDesks } from '../../tables/saloons/live-desks';
import { NEXT_STEPS, canReject } from '../next-step';
import { OrderActions } from '../order-actions';
import { OrderTexts, brandOf, timeLeft } from '../order-texts';
import { OrderWindows } from './order-windows';
import { STEPS, STEP_TEXTS } from './order-steps';
import { SwipeSide, SwipeToActDirective } from './swipe-to-act.directive';

const ITEMS = 3;
const LAST_MINUTES = 2;

/** An order on the board: what it is, and what staff do with it next, by button or by a swipe. */
@Component({
  selector: 'app-order-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppDatePipe,
    HoldButtonComponent,
    LineIconComponent,
    PlatformLogoComponent,
    SwipeToActDirective,
    TranslatePipe,
  ],
  templateUrl: './order-card.component.html',
  styleUrl: './order-card.component.css',
  host: { '[attr.data-step]': 'step()' },
})
export class OrderCardComponent {
  protected readonly actions = inject(OrderActions);
  protected readonly windows = inject(OrderWindows);
  private readonly texts = inject(OrderTexts);
  private readonly live = inject(LiveDesks);

  readonly order = input.required<OnlineOrder>();
  /** In milliseconds; the same for all cards. */
  readonly now = input.required<number>();

  /**
   * Depends on the clock as well as on the order, so a card can change its step without any new
   * data from the server.
   */
  protected readonly step = computed(() => stepOf(this.order(), this.now()));
  /**
   * An empty answer from nextStep is passed through, so the same value also tells whether there is
   * a way forward. Accepting is marked apart from the other steps.
   */
  protected readonly next = computed(() => {
    const next = this.actions.nextStep(this.order(), this.step());
    return next && { isAccept: next === 'accept', text: NEXT_STEPS[next] };
  });
  protected readonly isBusy = computed(() => this.actions.isBusy(this.order()));
  /**
   * The three steps of the lane for finished orders. The progress above four segments is a
   * different matter: done lights all four, cancelled and expired none, as they aren't in STEPS.
   */
  protected readonly isOver = computed(() => ['done', 'cancelled', 'expired'].includes(this.step()));
  /** How many of the four segments are lit. */
  protected readonly progress = computed(() => STEPS.indexOf(this.step()) + 1);
  protected readonly canPrint = computed(() => canPrintHere() && STEPS.includes(this.step()));
  /**
   * No side is offered while an action on this order runs, so a swipe can't start a second one.
   * Otherwise forward needs a next step and back needs a step that can still be rejected.
   */
  protected readonly sides = computed<SwipeSide[]>(() =>
    this.isBusy() ? [] : [...(this.next() ? ['forward' as const] : []), ...this.backwards()],
  );
  protected readonly uncovered = signal<SwipeSide | null>(null);

  protected readonly facts = computed(() => {
    const order = this.order();
    return {
      brand: brandOf(order),
      customer: this.texts.customer(order),
      code: shortCode(order),
      pin: pinOf(order),
      total: this.texts.total(order),
      payment: this.texts.payment(order),
      // A card asks the server for nothing: the window does.
      toCollect: sumsWith(changedTable(order, this.live.find(order.deskId)), order).toCollect,
    };
  });
  protected readonly left = computed(() => {
    // In the other steps no deadline is looked up and the countdown is null.
    const waits = this.step() === 'new' || this.step() === 'expired';
    const left = waits ? timeLeft(this.order(), this.now()) : null;
    if (!left) return null;
    // Rounded up, so that a started minute still counts: 125,000 ms gives 3 and is not short,
    // 120,000 ms gives 2 and is.
    const minutes = Math.ceil(left.ms / 60_000);
    return { ...left, minutes, isShort: minutes <= LAST_MINUTES };
  });
  protected readonly ago = computed(() => this.texts.ago(this.order().createdAt, this.now()));

  protected readonly isWhole = signal(false);
  /** One more line takes no more room than the button that would hide it. */
  protected readonly hidden = computed(() => {
    // With five items two are left over, so three are shown and two hidden. With four the one left
    // over is shown too, and this gives 0.
    const more = this.order().items.length - ITEMS;
    return more > 1 ? more : 0;
  });
  protected readonly items = computed(() =>
    this.hidden() && !this.isWhole() ? this.order().items.slice(0, ITEMS) : this.order().items,
  );

  /** What is said where nobody here has anything to do. */
  protected readonly rest = computed<{ icon: LineIconName; text: string }>(() => {
    const step = this.step();
    if (step === 'ready' || step === 'onTheWay')
      return { icon: 'scooter', text: 'ORDER.WITH_PLATFORM_COURIER' };
    // What remains for the cross is new, cancelled and expired; the two steps with a courier have
    // returned above.
    const icon = step === 'done' ? 'check' : step === 'preparing' ? 'chef' : 'close';
    return { icon, text: STEP_TEXTS[step] };
  });

  /**
   * Neither call is awaited: the card learns of the progress through isBusy and the new order it
   * is given.
   */
  protected act(side: SwipeSide): void {
    if (side === 'forward') void this.actions.advance(this.order());
    else void this.windows.reject(this.order());
  }

  private backwards(): SwipeSide[] {
    return canReject(this.step()) ? ['back'] : [];
  }
}
