/*
 * Splits the queue's orders into those being made and those ready, both narrowed by the search,
 * while the counts read the queue directly. PrepQueue is provided here, so the screen and the
 * components inside it share one queue that lives as long as the screen. Pointer and key presses
 * anywhere in the document, and input within the screen, tell the search that somebody is at work.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '../../core/languages/translations';
import { stayAwake } from '../../core/native/stay-awake';
import { toggled } from '../../core/records/changed-copies';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { SettledTapsDirective } from '../../shell/gestures/settled-taps.directive';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { channelLoss } from '../channel-loss';
import { AgeChipComponent } from './age-chip.component';
import { orderSearch } from './order-search';
import { OrderSourceComponent } from './order-source.component';
import { PrepActionsComponent } from './prep-actions.component';
import { PrepItemsComponent } from './prep-items.component';
import { PrepOrder } from './prep-order';
import { PrepQueue } from './prep-queue';
import { dropsInMin, findOrders, itemsLine } from './prep-times';
import { ReadyOrdersComponent } from './ready-orders.component';

type View = 'cards' | 'list';

const VIEW = 'prep_view';

/** The kitchen's screen of a direct sale: what is to be made, and what waits for its guests. */
@Component({
  selector: 'app-orders-prep',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AgeChipComponent,
    CloseButtonComponent,
    EmptyStateComponent,
    HeroBandComponent,
    LineIconComponent,
    OrderSourceComponent,
    PrepActionsComponent,
    PrepItemsComponent,
    ReadyOrdersComponent,
    RouterLink,
    SettledTapsDirective,
    TranslatePipe,
  ],
  providers: [PrepQueue],
  templateUrl: './orders-prep.component.html',
  host: {
    class: 'block min-h-0 flex-1 overflow-y-auto',
    '(document:pointerdown)': 'search.touched()',
    '(document:keydown)': 'search.touched()',
    '(input)': 'search.touched()',
  },
})
export class OrdersPrepComponent {
  protected readonly queue = inject(PrepQueue);
  /**
   * channelLoss injects services, so it has to be called while the component is being built, as in
   * this field.
   */
  private readonly isChannelLost = channelLoss();
  /** What was ordered since may be missing here. */
  protected readonly isOffline = computed(() => this.isChannelLost() || this.queue.isUnread());

  /**
   * Anything but a stored 'list', also nothing at all, opens the cards.
   */
  protected readonly view = signal<View>(readFromDevice(VIEW) === 'list' ? 'list' : 'cards');
  protected readonly views = [
    { value: 'cards', icon: 'grid', text: 'ORDERS_PREP.VIEW_CARDS' },
    { value: 'list', icon: 'list', text: 'ORDERS_PREP.VIEW_LIST' },
  ] as const;
  /**
   * Null while loading keeps orderSearch from noting an unfinished list as known. Noting an empty
   * one would make every order that then loads count as news and end a search typed meanwhile.
   */
  protected readonly search = orderSearch(() => (this.queue.isLoading() ? null : this.queue.orders()));
  protected readonly query = this.search.query;
  protected readonly expanded = signal<ReadonlySet<string>>(new Set());

  private readonly found = computed(() => findOrders(this.queue.orders(), this.query()));
  protected readonly preparing = computed(() => this.found().filter(({ ready }) => !ready));
  protected readonly ready = computed(() => this.found().filter(({ ready }) => ready));
  /** What is to be done doesn't depend on what somebody looks for. */
  protected readonly preparingCount = computed(
    () => this.queue.orders().filter(({ ready }) => !ready).length,
  );
  /**
   * Leaves out a ready order for which dropsInMin gives exactly 0; every other result counts. It
   * asks with the queue's now(), so the number can fall without any change to the orders.
   */
  protected readonly readyCount = computed(
    () =>
      this.queue.orders().filter((order) => order.ready && dropsInMin(order, this.queue.now()) !== 0).length,
  );
  /**
   * A template sees only members of its component, so the imported function gets a field.
   */
  protected readonly itemsLine = itemsLine;

  /** A narrow screen shows one column. */
  protected readonly tab = signal<'preparing' | 'ready'>('preparing');
  /**
   * Has to stand below the two counts, which it reads while the fields are set. It holds the
   * signals and not their values, so the numbers on the tabs stay current.
   */
  protected readonly tabs = [
    { value: 'preparing', text: 'ORDER_SCREEN.PREPARING', count: this.preparingCount },
    { value: 'ready', text: 'ORDER_SCREEN.READY', count: this.readyCount },
  ] as const;

  constructor() {
    stayAwake();
  }

  /**
   * Changes the screen at once and keeps the choice on the device, where the view field reads it
   * the next time the screen opens.
   */
  protected setView(view: View): void {
    this.view.set(view);
    keepOnDevice(VIEW, view);
  }

  protected toggleExpanded(id: string): void {
    this.expanded.update((ids) => toggled(ids, id));
  }

  /**
   * Counts lines and not portions: one line of 3 teas with a note gives 1.
   */
  protected noteCount({ items }: PrepOrder): number {
    return items.filter(({ note }) => note).length;
  }
}
