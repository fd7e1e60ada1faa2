/*
 * Lets a person choose the options of one product and sends it out, priced and with its note,
 * through `confirmed`. Taps change `chosen`, which holds the bare choices; `item` is worked out
 * from it and the typed note, and the groups, flaws and final order are read from `item`. Ordering
 * is held back while `validateItem` finds a flaw, and the first one is then brought into view. The
 * rules of choosing and pricing are in `complex-item`; this class connects them to the screen.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { LineRecord } from '../../checks/line-record';
import { ilaveName } from '../../checks/options/ilaveler';
import {
  ProductAlternate,
  ProductIlave,
  ProductSorgu,
  ReceteItem,
  SorguType,
  isSameChoice,
} from '../../checks/options/option-records';
import { isSingleChoice } from '../../checks/options/sorgus';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { MenuService } from '../../core/menus/menu.service';
import { getProductImageUrl } from '../../core/menus/product-image';
import { MotionPreferenceService } from '../../core/motion/motion-preference.service';
import { textOf } from '../../core/records/server-record';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { ImageLazyLoadDirective } from '../../shell/images/image-lazy-load.directive';
import { KeyboardStateService } from '../../shell/layout/keyboard-state.service';
import { WindowComponent } from '../../shell/window/window.component';
import {
  ComplexItem,
  answerSorgu,
  customerNoteOf,
  getAlternatePrice,
  isSorguFull,
  limitsOf,
  openComplexItem,
  reGenerateItem,
  removableRecete,
  toggleAlternate,
  toggleIlave,
  toggleReceteRemoval,
} from './complex-item';
import {
  NO_GROUP,
  getIlaveGroupLimits,
  ilaveGroupOf,
  isIlaveGroupMaxReached,
  isLimited,
} from './free-extras';
import { OptionButtonComponent } from './option-button.component';
import { Flaw, validateItem } from './validate-item';

/**
 * Portion, extras, questions, what is left out, and a note: everything that makes a product one guest's own. Answers with
 * the product as it is ordered.
 */
@Component({
  selector: 'app-complex-item-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    ArrowKeysDirective,
    ImageLazyLoadDirective,
    LineIconComponent,
    OptionButtonComponent,
    TranslatePipe,
    WindowComponent,
  ],
  templateUrl: './complex-item-modal.component.html',
  styleUrl: './complex-item-modal.component.css',
})
export class ComplexItemModalComponent {
  private readonly translations = inject(Translations);
  private readonly keyboard = inject(KeyboardStateService);
  private readonly motion = inject(MotionPreferenceService);
  private readonly injector = inject(Injector);
  /**
   * Can be read once the view exists; before that, a required query throws.
   */
  private readonly options = viewChild.required<ElementRef<HTMLElement>>('options');
  protected readonly hideProductImage = inject(RestSettingsService).shouldHideOrderScreenProductImages();

  readonly mode = input.required<'add' | 'edit'>();
  /** With its base price in `_price`. An edited line has its own choices on top of the menu's. */
  readonly product = input.required<LineRecord>();
  /**
   * Leaving out is hidden by an explicit false alone; undefined allows it like true.
   */
  readonly allowReceteRemoval = input<boolean | undefined>(true);
  readonly confirmed = output<ComplexItem>();
  readonly closed = output<void>();

  private readonly isEdit = computed(() => this.mode() === 'edit');
  /**
   * Starts again from the product when `product` or `mode` changes, and takes the person's changes
   * in between.
   */
  private readonly chosen = linkedSignal(() => openComplexItem(this.product(), this.isEdit()));
  protected readonly itemNote = linkedSignal(() => (this.isEdit() ? customerNoteOf(this.product()) : ''));
  /**
   * Must not be written back into `chosen`: `reGenerateItem` leaves out `kept`, so the price an
   * edited line was sold for would be lost with the next tap.
   */
  protected readonly item = computed(() => reGenerateItem(this.chosen(), this.itemNote()));

  protected readonly description = computed(() => textOf(this.product()['desc']));
  protected readonly hasPictures = inject(MenuService).hasPictures;
  protected readonly imageUrl = computed(() => getProductImageUrl(this.product()['imageURL']));
  protected readonly recete = computed(() =>
    this.allowReceteRemoval() === false ? [] : removableRecete(this.item()),
  );
  protected readonly groups = computed(() => {
    // The place in the whole list is noted before grouping, because `toggleIlave` needs that one
    // and not the place within the group.
    const extras = this.item().ilaveler.map((extra, at) => ({ extra, at, name: ilaveName(extra) }));
    const groups = Map.groupBy(extras, ({ extra }) => ilaveGroupOf(extra));
    // Plain `sort` goes by character codes, not by the Turkish alphabet: a group "Üstüne" comes
    // after one that begins with Z.
    return [...groups.keys()].sort().map((key) => {
      const members = groups.get(key)!;
      const records = members.map(({ extra }) => extra);
      return { key, members, hint: this.groupHint(records), isFull: isIlaveGroupMaxReached(records) };
    });
  });

  /** What the last try to order ran into, as long as it stands in the way. */
  private readonly refused = signal<Flaw['at'] | null>(null);
  private readonly flaws = computed(() =>
    validateItem(this.item(), this.translations.text('MENU.ILAVE_URUNLER')),
  );
  /**
   * Looked up afresh with each change, so the message goes away as soon as the choice is made,
   * without another try to order.
   */
  protected readonly flaw = computed(() => this.flaws().find(({ at }) => at === this.refused()));

  protected readonly NO_GROUP = NO_GROUP;
  protected readonly priceOf = getAlternatePrice;
  protected readonly isSingleChoice = isSingleChoice;
  protected readonly isSorguFull = isSorguFull;

  protected toggleRecete(row: ReceteItem): void {
    // `toggleReceteRemoval` finds the row by identity, so it must be handed the very object from
    // the current item, not a copy.
    this.chosen.update((item) => toggleReceteRemoval(item, row));
  }

  protected toggleAlternate(portion: ProductAlternate): void {
    this.chosen.update((item) => toggleAlternate(item, portion));
  }

  protected toggleIlave(at: number): void {
    // Goes by place: the extras on screen have been through `applyFreeExtras`, those in `chosen`
    // have not. Both lists must keep the same order.
    this.chosen.update((item) => toggleIlave(item, at));
  }

  protected answer(at: number, type: SorguType): void {
    this.chosen.update((item) => answerSorgu(item, at, type));
  }

  protected isAnswer(question: ProductSorgu, type: SorguType): boolean {
    // A single choice is kept in the question's `value`, several answers as `checked` marks on the
    // types.
    return isSingleChoice(question) ? isSameChoice(type, question.value) : !!type.checked;
  }

  protected hintOf(question: ProductSorgu): string {
    const { min, max } = limitsOf(question);
    const least = this.translations.text('MENU_ITEM.MINIMUM', { value: min });
    // A `max` of 0 means no upper limit: 1 and 2 give both texts, 1 and 0 the minimum alone.
    return max ? `${least} - ${this.translations.text('MENU_ITEM.MAXIMUM', { value: max })}` : least;
  }

  /** Orders, or leads to the first thing that is missing. */
  protected confirm(): void {
    const [flaw] = this.flaws();
    // Set before the way out below, so that a successful try also clears an earlier refusal.
    this.refused.set(flaw?.at ?? null);
    if (!flaw) return this.confirmed.emit(this.item());
    // The flawed block gets its mark with the next render and can't be found before. A click
    // handler runs outside an injection context, hence the injector.
    afterNextRender(() => this.showFlaw(), { injector: this.injector });
  }

  /** Enter answers an open question; everywhere else it orders. */
  protected enter(event: Event): void {
    const target = event.target as HTMLElement;
    // "sorgu-block-1" splits into an empty part and "1". Outside such a section `at` is undefined,
    // its number is NaN, and no question is found, so Enter orders.
    const [, at] = target.closest('section')?.id.split('sorgu-block-') ?? [];
    const question = this.chosen().sorgus[Number(at)];
    // Leaves the event alone, so that the focused button is pressed by it and gives the answer.
    if (question && isSingleChoice(question) && !question.value) return;
    event.preventDefault();
    // With the on-screen keyboard open, the first Enter just puts it away.
    if (this.keyboard.open()) target.blur();
    else this.confirm();
  }

  private showFlaw(): void {
    const block = this.options().nativeElement.querySelector('.flawed');
    // Focus alone would jump to the button and spoil the smooth scrolling that follows.
    block?.querySelector('button')?.focus({ preventScroll: true });
    block?.scrollIntoView({ block: 'center', behavior: this.motion.level() === 'full' ? 'smooth' : 'auto' });
  }

  private groupHint(extras: readonly ProductIlave[]): string {
    const limits = getIlaveGroupLimits(extras);
    const { min, max, free } = limits;
    const parts = [
      min > 0 && this.translations.text('MENU.ILAVE_MIN_HINT', { count: min }),
      isLimited(limits) && this.translations.text('MENU.ILAVE_MAX_HINT', { count: max }),
      free > 0 && this.translations.text('MENU.ILAVE_FREE_HINT', { count: free }),
    ];
    // Parts that don't apply are false and drop out. With a minimum of 1, a maximum of 3 and 2
    // free ones, all three hints appear.
    return parts.filter(Boolean).join(' · ');
  }
}
