/*
 * Lets staff choose what leaves the open desk and where it goes, then has `DeskMoving` carry it
 * out. Taps write to signals for the mode, the chosen lines and advances, `kuver` and the target;
 * `plan` gathers the first of these, and both the sums shown and the final call to `move` are
 * built on it. Control runs from loading a first saloon, through the choice of a desk in it, to
 * `requestMove`, which may put a confirmation before the move. Loading and moving are
 * asynchronous, so both look at the current state again once their answer is there.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  OnInit,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk, byWhom } from '../../checks/desk';
import { SaleGuard } from '../../checkout/sale/sale-guard';
import { countOf } from '../../checks/line-flags';
import { getItemLineTotal } from '../../checks/line-totals';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { getProductImageUrl } from '../../core/menus/product-image';
import { PermissionService } from '../../core/permissions/permission.service';
import { toggled } from '../../core/records/changed-copies';
import { ServerRecord, isSet, textOf } from '../../core/records/server-record';
import { silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { SummaryArtComponent } from '../../shell/drawings/summary-art.component';
import { ImageLazyLoadDirective } from '../../shell/images/image-lazy-load.directive';
import { LayoutService } from '../../shell/layout/layout.service';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { StepperComponent } from '../../shell/widgets/stepper.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { deskState } from '../../tables/desk-menu/desk-states';
import { holdsLines } from '../../tables/desks/desk-farewell';
import { SaloonWithDesks } from '../../tables/saloons/saloon';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { advanceAmount, advancesOf, familyOf, movableItems, moveAmount, totalAfterMove } from './desk-move';
import { DeskMoving } from './desk-moving';

/**
 * The window opens on 'items' for whoever may move single lines, otherwise on 'target'.
 * `requestMove` leads to 'confirm' if the settings ask for it, and a wrong saloon password leads
 * back to 'target'.
 */
type Step = 'items' | 'target' | 'confirm';

/** What goes to another table, and to which: the whole check, or some lines with their share of guests and advances. */
@Component({
  selector: 'app-move-desk-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppNumberPipe,
    BusyButtonComponent,
    CloseButtonComponent,
    EmptyStateComponent,
    IconButtonComponent,
    ImageLazyLoadDirective,
    LineIconComponent,
    NgTemplateOutlet,
    StepperComponent,
    SummaryArtComponent,
    TextFieldComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './move-desk-modal.component.html',
  styleUrls: ['../../shell/window/two-panes.css', './move-desk-modal.component.css'],
})
export class MoveDeskModalComponent implements OnInit {
  protected readonly layout = inject(LayoutService);
  private readonly moving = inject(DeskMoving);
  private readonly guard = inject(SaleGuard);
  /**
   * Tells after an await whether the window still stands: Angular throws when an output emits from
   * a destroyed component.
   */
  private readonly window = inject(DestroyRef);
  private readonly saloonService = inject(SaloonService);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(OrderToasts);
  private readonly permissions = inject(PermissionService);

  readonly desk = input.required<Desk>();
  readonly closed = output<void>();

  protected readonly modes = ['all', 'partial'] as const;
  /**
   * Both permissions are read once, on creation. They must stay above `step` and `mode`, whose
   * first values depend on them: with both, the window starts at 'items' and 'all'; with only this
   * one, at 'target' and 'all'; with only the next, at 'items' and 'partial'.
   */
  protected readonly canMoveAll = this.permissions.can('tasima');
  protected readonly canMovePartial = this.permissions.can('tasima_urun');
  protected readonly hideProductImages = this.settings.shouldHideOrderScreenProductImages();
  /**
   * Read once, so a later value of the basket signal is not picked up here. The chosen set holds
   * these very objects and finds them by identity, which a list of fresh copies would break.
   */
  protected readonly items = movableItems(inject(BasketService).basketItems());
  /**
   * Computed rather than read at once, because a required input has no value yet while the fields
   * are being set up.
   */
  protected readonly advances = computed(() => advancesOf(this.desk()));

  protected readonly step = signal<Step>(this.canMovePartial ? 'items' : 'target');
  protected readonly mode = signal<'all' | 'partial'>(this.canMoveAll ? 'all' : 'partial');
  /**
   * `setMode` leaves both sets empty, also for 'all', where everything counts as chosen without
   * them. They are replaced and not changed in place, since a signal tells its readers only about
   * a new reference.
   */
  private readonly chosenItems = signal<ReadonlySet<BasketItem>>(new Set());
  private readonly chosenAdvances = signal<ReadonlySet<ServerRecord>>(new Set());
  protected readonly kuver = signal(0);
  protected readonly targetSaloonId = signal('');
  /**
   * Follows `targetSaloonId` with a delay: the id changes with the tap, this one when the saloon
   * has loaded. In between, the two may belong to different rooms.
   */
  protected readonly targetSaloon = signal<SaloonWithDesks | null>(null);
  protected readonly loadingSaloon = signal(false);
  protected readonly targetDesk = signal<Desk | null>(null);
  protected readonly password = signal('');
  protected readonly isMoving = signal(false);

  /** Orders of platforms stand in saloons of their own, where nobody sits. */
  protected readonly saloons = computed(() => this.saloonService.saloons().filter(({ type }) => !type));
  /**
   * Searches the unfiltered list, so a desk whose saloon has a `type` still gets the name of its
   * room.
   */
  protected readonly sourceSaloonName = computed(
    () => this.saloonService.saloons().find(({ _id }) => _id === this.desk().room_id)?.name ?? '',
  );
  /**
   * Filtering `items` keeps the lines in their own order, whatever the order of the taps.
   */
  protected readonly selectedItems = computed(() =>
    this.items.filter((line) => this.mode() === 'all' || this.chosenItems().has(line)),
  );
  /**
   * The target is left out, so that a sum can be worked out before a desk is chosen. Whoever needs
   * one adds it to a copy.
   */
  private readonly plan = computed(() => ({
    source: this.desk(),
    all: this.mode() === 'all',
    items: this.selectedItems(),
    advances: this.advances().filter((advance) => this.isAdvanceChosen(advance)),
    kuver: this.kuver(),
  }));
  protected readonly targetNewTotal = computed(() => {
    const target = this.targetDesk();
    return target ? totalAfterMove({ ...this.plan(), target }) : 0;
  });
  /** A free table owes nothing else: there it is the sum that comes. */
  protected readonly amount = computed(() =>
    this.targetDesk() && !this.targetBusy() ? this.targetNewTotal() : moveAmount(this.plan()),
  );
  /**
   * May stand below `amount`, which reads it: a computed runs when it is first read, not where it
   * is declared.
   */
  protected readonly targetBusy = computed(() => !!this.targetDesk() && this.isBusy(this.targetDesk()!));
  /**
   * Stays false until a desk is chosen, even if the saloon has `is_password` set.
   */
  protected readonly needsPassword = computed(
    () => !!this.targetDesk() && isSet(this.targetSaloon()?.['is_password']),
  );
  /** A check may have only notes and advances yet. */
  protected readonly canFinishItems = computed(
    () => this.mode() === 'all' || this.selectedItems().length > 0,
  );
  /**
   * A password of nothing but spaces counts as missing. Whether it is the right one is compared
   * later, in `confirmDeskMove`.
   */
  protected readonly canMove = computed(
    () => !!this.targetDesk() && this.canFinishItems() && (!this.needsPassword() || !!this.password().trim()),
  );
  /** Whoever has waited long enough may go: the move ends by itself. */
  protected readonly mustStay = computed(() => this.guard.isBusy(this.desk()._id));

  /**
   * Angular templates reach only members of the component, so imported functions have to be held
   * in fields.
   */
  protected readonly advanceAmount = advanceAmount;
  protected readonly lineTotal = getItemLineTotal;
  protected readonly countOf = countOf;

  ngOnInit(): void {
    // The mode itself does not change here. The call is for `kuver`, which starts at 0 and can
    // take the desk's number only now that the input is set.
    this.setMode(this.mode());
    void this.openFirstSaloon();
  }

  /**
   * Drops whatever was chosen before. With a `kuver` of 4 on the desk, 'all' sets 4 and 'partial'
   * starts again from 0.
   */
  protected setMode(mode: 'all' | 'partial'): void {
    this.mode.set(mode);
    this.chosenItems.set(new Set());
    this.chosenAdvances.set(new Set());
    this.kuver.set(mode === 'all' ? this.desk().adisyon.kuver : 0);
  }

  protected isItemChosen(line: BasketItem): boolean {
    return this.mode() === 'all' || this.chosenItems().has(line);
  }

  protected isAdvanceChosen(advance: ServerRecord): boolean {
    return this.mode() === 'all' || this.chosenAdvances().has(advance);
  }

  /**
   * Lines that `familyOf` holds together come and go together, and the tapped line decides which.
   * Say A and B are a family and C stands alone: in 'all' mode a tap on A first chooses A, B and
   * C, then finds A chosen and leaves only C. The next tap on A brings A and B back.
   */
  protected toggleItem(line: BasketItem): void {
    this.leaveAllMode();
    const family = familyOf(line, this.items, this.desk().adisyon);
    this.chosenItems.update((chosen) => {
      const others = [...chosen].filter((one) => !family.includes(one));
      return new Set(chosen.has(line) ? others : [...others, ...family]);
    });
  }

  protected toggleAdvance(advance: ServerRecord): void {
    this.leaveAllMode();
    this.chosenAdvances.update((chosen) => toggled(chosen, advance));
  }

  protected async chooseSaloon(saloonId: string): Promise<void> {
    if (!saloonId || saloonId === this.targetSaloonId()) return;
    // Written before the await, because each call compares its own id with this signal afterwards
    // to learn whether it has been overtaken.
    this.targetSaloonId.set(saloonId);
    // The desk and the password belong to the room that is being left.
    this.targetDesk.set(null);
    this.password.set('');
    this.loadingSaloon.set(true);
    // A failed request becomes undefined, which is told apart from a loaded saloon below.
    const saloon = await this.saloonService.peekSaloon(saloonId, silently).catch(() => undefined);
    // The last tap counts.
    if (saloonId !== this.targetSaloonId()) return;
    // An overtaken call has returned by now, so it cannot end the loading display of the newer
    // one.
    this.loadingSaloon.set(false);
    if (saloon !== undefined) return this.targetSaloon.set(saloon);
    this.toasts.error('ORDERS_V2.ALERTS.SALOON_LOAD_FAILED');
    // The tables of the room before are still shown, and another tap on this one tries again.
    this.targetSaloonId.set(this.targetSaloon()?._id ?? '');
  }

  /**
   * A desk with an obstacle is refused with a message, and the target chosen before stays. The
   * saloon must have loaded by the time a desk can be tapped.
   */
  protected chooseDesk(desk: Desk): void {
    const obstacle = this.moving.obstacleAt(desk, this.targetSaloon()!);
    if (obstacle) this.toasts.error(obstacle, byWhom(desk));
    else this.targetDesk.set(desk);
  }

  /**
   * With confirmation switched on it takes two calls: the first only shows 'confirm', the second
   * finds that step and moves. Without it the first call moves.
   */
  protected requestMove(): void {
    if (!this.canMove()) return;
    const asksFirst = this.settings.shouldConfirmMove();
    if (asksFirst && this.step() !== 'confirm') this.step.set('confirm');
    else void this.confirmDeskMove();
  }

  protected stateOf(desk: Desk) {
    return deskState(desk.status);
  }

  /**
   * Asks whether lines lie on the desk, not whether a request is running for it: that is
   * `mustStay`.
   */
  protected isBusy(desk: Desk): boolean {
    return holdsLines(desk);
  }

  protected totalOf(desk: Desk | null): number {
    return desk?.adisyon.remaining_total ?? 0;
  }

  protected imageUrlOf(line: BasketItem): string {
    return getProductImageUrl(line['imageURL']);
  }

  /**
   * Checks first and locks afterwards, so a wrong password leaves `isMoving` untouched and the
   * user can try again at once.
   */
  private async confirmDeskMove(): Promise<void> {
    const target = this.targetDesk();
    const saloon = this.targetSaloon();
    if (!target || !saloon || this.isMoving()) return;
    const password = this.needsPassword() ? this.password().trim() : '';
    // The saloon may carry its password under either name, and the first filled one counts. If
    // both are blank nothing is compared here, and the typed password goes along to `move` all the
    // same.
    const wanted = textOf(saloon['password']) || textOf(saloon['sifre']);
    if (this.needsPassword() && wanted && wanted !== password) {
      this.toasts.error('ORDERS_V2.ALERTS.SALOON_PASSWORD_WRONG');
      return this.step.set('target');
    }
    // Set before the await, so that a second tap during the move returns at the guard above.
    this.isMoving.set(true);
    const hasMoved = await this.moving.move({ ...this.plan(), target, password });
    this.isMoving.set(false);
    // A failed move keeps the window open with its choices.
    if (hasMoved && !this.window.destroyed) this.closed.emit();
  }

  /**
   * Prefers the desk's own room, then the selected saloon, then the first in the list. With r1, r2
   * and r3 on offer, a desk in r9 and r2 selected, r2 opens. If there are no saloons,
   * `chooseSaloon` gets an empty id and returns at once.
   */
  private async openFirstSaloon(): Promise<void> {
    if (!this.saloons().length) await this.saloonService.fetchSaloons().catch(() => undefined); // Told.
    const ids = this.saloons().map(({ _id }) => _id);
    const near = [this.desk().room_id, this.saloonService.selectedSaloonId()].find((id) => ids.includes(id));
    await this.chooseSaloon(near ?? ids[0] ?? '');
  }

  /** Whoever takes one line off the whole check moves all others. */
  private leaveAllMode(): void {
    // A choice already made line by line must not be overwritten with everything. `kuver` is left
    // as it was in either case.
    if (this.mode() === 'partial') return;
    this.mode.set('partial');
    this.chosenItems.set(new Set(this.items));
    this.chosenAdvances.set(new Set(this.advances()));
  }
}
