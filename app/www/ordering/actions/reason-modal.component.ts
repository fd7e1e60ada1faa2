/*
 * Puts a chosen reason and typed words together into one text and hands it out through
 * `confirmed`. On opening it shows what `PresetReasons` holds for the kind and loads that list
 * again; the computed values follow when it changes. The choice is kept as an id and looked up in
 * the current list, so `reason` is the one place where the answer is made, and `submit` sends
 * nothing while it is empty.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  OnInit,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { OrderToasts } from '../../basket/order-toasts';
import { countOf } from '../../checks/line-flags';
import { getItemLineTotal } from '../../checks/line-totals';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { getProductImageUrl } from '../../core/menus/product-image';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { PresetReasons } from '../../discounts/preset-reasons';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { ImageLazyLoadDirective } from '../../shell/images/image-lazy-load.directive';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/** Asks why a line is deleted or given away. Answers in the words of the business, of the person, or both. */
@Component({
  selector: 'app-reason-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    ArrowKeysDirective,
    CloseButtonComponent,
    ImageLazyLoadDirective,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './reason-modal.component.html',
  styleUrl: './reason-modal.component.css',
})
export class ReasonModalComponent implements OnInit {
  private readonly presets = inject(PresetReasons);
  private readonly toasts = inject(OrderToasts);
  /**
   * Read once, when the window is made.
   */
  private readonly hidePictures = inject(RestSettingsService).shouldHideOrderScreenProductImages();

  private readonly text = viewChild<ElementRef<HTMLElement>>('text');

  readonly kind = input.required<'delete' | 'ikram'>();
  readonly line = input.required<BasketItem>();
  readonly confirmed = output<string>();
  readonly closed = output<void>();

  /**
   * For `delete` this is `ORDERS_V2.DELETE_REASON_MODAL.`; the dot at the end waits for the last
   * part of the key.
   */
  protected readonly texts = computed(() => `ORDERS_V2.${this.kind().toUpperCase()}_REASON_MODAL.`);
  protected readonly imageUrl = computed(
    () => !this.hidePictures && getProductImageUrl(this.line()['imageURL']),
  );
  protected readonly count = computed(() => countOf(this.line()));
  protected readonly total = computed(() => getItemLineTotal(this.line()));
  /**
   * Empty both when nothing is loaded and when the business has no reasons; `ngOnInit` asks `of`
   * itself to tell the two apart.
   */
  protected readonly reasons = computed(() => this.presets.of(this.kind()) ?? []);
  protected readonly placeholder = computed(
    () => this.texts() + (this.reasons().length ? 'NOTE_PLACEHOLDER' : 'REASON_PLACEHOLDER'),
  );
  protected readonly loading = signal(false);

  protected readonly selectedReasonId = signal('');
  protected readonly reasonText = signal('');
  /** Where reasons can be chosen, few people write. */
  protected readonly noteOpen = signal(false);
  /**
   * Own words come first: "cold" with the preset "Late" gives "cold | Late". A blank note or a
   * preset that is no longer in the list is dropped together with the bar.
   */
  protected readonly reason = computed(() => {
    const preset = this.reasons().find(({ _id }) => _id === this.selectedReasonId())?.bahane ?? '';
    return [this.reasonText().trim(), preset].filter(Boolean).join(' | ');
  });

  constructor() {
    // The field is undefined until it is drawn, so the effect runs again and focuses it when it
    // appears, also when that is long after the opening.
    effect(() => this.text()?.nativeElement.focus());
  }

  /** Somebody may have written down new ones since the order screen was opened. */
  async ngOnInit(): Promise<void> {
    // Has to be read before loading, which may fill the list: afterwards it would no longer tell
    // whether anything was there at the start.
    const isKnown = !!this.presets.of(this.kind());
    this.loading.set(!isKnown);
    // Where nobody could choose a person has begun to write, and goes on.
    this.noteOpen.set(isKnown && !this.reasons().length);
    // A failure is caught here, so that `loading` is still switched off below. With known reasons
    // on the screen it passes without a warning.
    await this.presets.load(this.kind()).catch(() => {
      if (!isKnown) this.toasts.warning(`ORDERS_V2.ALERTS.${this.kind().toUpperCase()}_REASONS_LOAD_FAILED`);
    });
    this.loading.set(false);
  }

  /** A second tap takes it back. */
  protected choose(id: string): void {
    // The empty id stands for no choice.
    this.selectedReasonId.update((before) => (before === id ? '' : id));
  }

  /** Enter chooses a reason, and goes on with the chosen one. */
  protected submitChosen(event: Event, id: string): void {
    // On a reason that is not chosen yet, Enter keeps its usual effect. On the chosen one that
    // effect is stopped first, or the same key would take the choice back.
    if (id !== this.selectedReasonId()) return;
    event.preventDefault();
    this.submit();
  }

  protected submit(): void {
    // Neither a choice nor words: the window stays without an answer.
    if (this.reason()) this.confirmed.emit(this.reason());
  }
}
