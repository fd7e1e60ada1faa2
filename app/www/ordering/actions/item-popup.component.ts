import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  untracked,
  viewChild,
} from '@angular/core';
import { BasketItem, SAVED } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { AdisyonItem, isActive } from '../../checks/adisyon-item';
import { DisplayBasketItem } from '../../checks/display-basket';
import {
  countOf,
  getMergedUniqueIds,
  isItemBekle,
  isItemIkram,
  isItemMars,
  isItemOnden,
  lineNoteOf,
} from '../../checks/line-flags';
import { readableNote } from '../../checks/readable-note';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { formatAppDate } from '../../core/formats/app-date';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { recordOf, textOf } from '../../core/records/server-record';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LineIconName } from '../../shell/drawings/line-icons';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { LayoutService } from '../../shell/layout/layout.service';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { WindowComponent } from '../../shell/window/window.component';
import { TableService } from '../../tables/desks/table.service';
import { QuickNotes } from '../screen/quick-notes';
import { ItemAction } from './item-actions';
import { isInNote } from './item-notes';
import { LineActions } from './line-actions';
import { LinePrices } from './line-prices';
import { placeBeside } from './place-beside';

/** The actions with a button of their own; the others have their places below. */
const BUTTONS: Partial<Record<ItemAction, { icon: LineIconName; text: string }>> = {
  mars: { icon: 'flame', text: 'MARS' },
  bekle: { icon: 'pause', text: 'BEKLE' },
  onden: { icon: 'first', text: 'ONDEN' },
  reorder: { icon: 'refresh', text: 'REORDER' },
  ikram: { icon: 'gift', text: 'IKRAM' },
  extras_edit: { icon: 'sliders', text: 'EXTRAS_EDIT' },
};

/**
 * What can be done with a line of the basket: beside its row where there is room, so that the next row is one tap away,
 * else in a sheet. A row that stands for several lines asks first which one is meant.
 */
@Component({
  selector: 'app-item-popup',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppNumberPipe,
    ArrowKeysDirective,
    CloseButtonComponent,
    IconButtonComponent,
    LineIconComponent,
    NgTemplateOutlet,
    TranslatePipe,
    WindowComponent,
  ],
  templateUrl: './item-popup.component.html',
  styleUrl: './item-popup.component.css',
  host: { '(document:click)': 'closeOutside($event)', '(document:keydown.escape)': 'closeByKey($event)' },
})
export class ItemPopupComponent {
  protected readonly layout = inject(LayoutService);
  protected readonly actions = inject(LineActions);
  protected readonly prices = inject(LinePrices);
  protected readonly quickNotes = inject(QuickNotes).productQuickNotes;
  private readonly basket = inject(BasketService);
  private readonly tickets = inject(KitchenTickets);
  private readonly tables = inject(TableService);
  private readonly destroyed = inject(DestroyRef);
  private readonly card = viewChild<ElementRef<HTMLElement>>('card');

  readonly row = input.required<DisplayBasketItem<BasketItem>>();
  /** The row as it stands on the screen. */
  readonly anchor = input.required<HTMLElement>();
  readonly closed = output<void>();

  protected readonly lines = computed(() => {
    const { cart_item_id } = this.row();
    const unique_ids = getMergedUniqueIds(this.row());
    return this.everyLine().filter(
      (line) => line.cart_item_id === cart_item_id || unique_ids.includes(line.unique_id),
    );
  });
  private readonly rowId = computed(() => this.row().cart_item_id);
  /** Each row asks anew. */
  private readonly pickedId = linkedSignal({ source: this.rowId, computation: () => '' });
  /** The one that was picked stays, also when it has left its row: what stands there now is somebody else's dish. */
  protected readonly line = computed(() => {
    const [id, lines] = [this.pickedId(), this.lines()];
    if (id) return this.everyLine().find(({ cart_item_id }) => cart_item_id === id);
    return lines.length === 1 ? lines[0] : undefined;
  });
  protected readonly running = computed(() => {
    const line = this.line();
    return line && this.actions.runningOn(line);
  });
  protected readonly offered = computed(() => {
    const line = this.line();
    return line ? this.actions.offeredFor(line) : [];
  });
  protected readonly buttons = computed(() =>
    this.offered().flatMap((action) => {
      const button = BUTTONS[action];
      return button ? [{ action, ...button }] : [];
    }),
  );

  protected readonly badgesOf = badgesOf;
  protected readonly countOf = countOf;
  protected readonly isInNote = isInNote;
  protected readonly lineNoteOf = lineNoteOf;
  protected readonly noteFor = (line: BasketItem) => readableNote(lineNoteOf(line));
  protected readonly addedBy = (line: BasketItem) =>
    [textOf(recordOf(line.user)?.['name']) || '-', formatAppDate(line['_created_at'] ?? line.t)]
      .filter(Boolean)
      .join(' · ');

  constructor() {
    const lineId = computed(() => this.line()?.unique_id ?? '');
    effect(() => {
      const id = lineId();
      untracked(() => this.tickets.noteLine(id));
    });
    this.destroyed.onDestroy(() => this.tickets.noteLine(''));
    effect((onCleanup) => {
      const card = this.card()?.nativeElement;
      if (!card) return;
      const place = () => placeBeside(card, this.anchor());
      place();
      card.focus({ preventScroll: true });
      // It grows with what is said about the line.
      const size = new ResizeObserver(place);
      size.observe(card);
      window.addEventListener('resize', place);
      onCleanup(() => {
        size.disconnect();
        window.removeEventListener('resize', place);
      });
    });
  }

  protected pick(line?: BasketItem): void {
    this.pickedId.set(line?.cart_item_id ?? '');
  }

  protected async run(action: ItemAction, line: BasketItem, note?: string): Promise<void> {
    // It stays in sight when its row stands for several lines afterwards.
    this.pick(line);
    const row = this.rowId();
    await this.actions.runItemAction(action, line, note);
    const isGone = !this.lines().some(({ cart_item_id }) => cart_item_id === line.cart_item_id);
    // Whoever did not wait has another line open by now, and a row that has gone took its card along.
    if (isGone && row === this.rowId() && !this.destroyed.destroyed) this.closed.emit();
  }

  /** A tap on another row opens that one. */
  protected closeOutside({ target }: Event): void {
    const card = this.card()?.nativeElement;
    const isAside = (target as HTMLElement).closest('.app-window, app-toaster, [data-opens-line]');
    if (card && !card.contains(target as Node) && !isAside) this.closed.emit();
  }

  /** Enter has opened the card, and may still be held down: no action has the focus by itself. */
  protected enterByKey(event: Event): void {
    const card = this.card()?.nativeElement;
    if (event.target !== card) return;
    event.preventDefault();
    card?.querySelector<HTMLElement>('.body button')?.focus();
  }

  protected closeByKey({ defaultPrevented }: Event): void {
    if (defaultPrevented || !this.card()) return;
    this.closed.emit();
    this.anchor().querySelector<HTMLElement>('[data-opens-line]')?.focus();
  }

  /** Each by itself, also where the server shows like lines as one. */
  private everyLine(): readonly BasketItem[] {
    const check = this.tables.selectedTable()?.adisyon;
    const isMerged = check?.merged && !this.row().new;
    return isMerged ? check.items.filter(isActive).map(asBasketItem) : this.basket.basketItems();
  }
}

/** A merged check has its single lines beside the basket. */
const asBasketItem = (item: AdisyonItem): BasketItem => ({ ...item, ...SAVED, cart_item_id: item.unique_id });

const badgesOf = (line: BasketItem): string[] =>
  [
    line.is_under_way ? 'SENDING' : line.new && 'NEW',
    isItemOnden(line) && 'ONDEN',
    isItemIkram(line) && 'IKRAM',
    isItemMars(line) && 'MARS',
    isItemBekle(line) && 'BEKLE',
  ].filter((badge) => badge !== false);
