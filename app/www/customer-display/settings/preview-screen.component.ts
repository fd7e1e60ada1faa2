/*
 * Feeds the real customer display view with the settings being edited and a made-up order, so the
 * miniature uses the same drawing code as the guests' screen. Style, accent, motion and slides
 * come from `media`, while the parent says which mode and slide to show. Name, logo and currency
 * come from the session and the restaurant's settings. It is decoration: it takes no taps and is
 * hidden from screen readers.
 */
import { ChangeDetectionStrategy, Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { CustomerDisplayMediaConfig } from '../../core/settings/customer-display-media';
import { restLogoUrl } from '../../core/settings/rest-logo';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { DisplayLine } from '../customer-display-state';
import { CustomerDisplayViewComponent } from '../view/customer-display-view.component';
import { CustomerDisplayMode } from '../view/display-slide';
import { accentOf, secondsOf } from './display-form';
import { previewSlide } from './slides/slide-facts';

/** A small television with the customer display on it, as these settings would make it. */
@Component({
  selector: 'app-preview-screen',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CustomerDisplayViewComponent],
  template: `
    @let now = media();
    <app-customer-display-view
      [preview]="true"
      [look]="now.style"
      [accent]="accent()"
      [motion]="now.motion && !still()"
      [mode]="mode()"
      [restName]="restName()"
      [logoUrl]="logoUrl()"
      [slide]="slides()[place()] ?? null"
      [slides]="slides()"
      [slideIndex]="place()"
      [slideDurationMs]="duration()"
      [showOverlay]="now.showOverlay"
      [desk]="desk()"
      [items]="items()"
      [totals]="totals"
      [currencySymbol]="currencySymbol()"
    />
  `,
  // Safari takes more than the height that the proportions leave inside the border for all of it.
  styles: `
    app-customer-display-view {
      position: absolute;
      inset: 0;
      height: auto;
    }
  `,
  host: {
    class:
      'pointer-events-none relative block aspect-video overflow-hidden rounded-lg border-4 border-black bg-black shadow-lg',
    'aria-hidden': 'true',
  },
})
export class PreviewScreenComponent {
  private readonly translations = inject(Translations);
  private readonly storage = inject(TokenStorageService);
  private readonly restSettings = inject(RestSettingsService);
  protected readonly currencySymbol = inject(CurrencyStateService).currency;

  /**
   * Required, so reading it before Angular has set it throws. The computed values below are safe
   * to declare here because they run when first read.
   */
  readonly media = input.required<CustomerDisplayMediaConfig>();
  readonly mode = input<CustomerDisplayMode>('welcome');
  readonly index = input(0);
  /** Nothing moves on it. */
  readonly still = input(false, { transform: booleanAttribute });

  protected readonly accent = computed(() => accentOf(this.media()));
  /**
   * Follows the bounds of the settings form rather than the raw value: 2500 ms becomes 3000, and
   * 90,000 becomes 60,000.
   */
  protected readonly duration = computed(() => secondsOf(this.media()) * 1000);
  protected readonly slides = computed(() => {
    const { enabled, items } = this.media();
    // With the slideshow off the list is empty, so the template passes null as the slide.
    return enabled ? items.map(previewSlide) : [];
  });
  /**
   * The index may lie past the end and wraps round: 5 with three slides gives 2. Math.max keeps
   * the divisor at 1 for an empty list, since a remainder by 0 would be NaN.
   */
  protected readonly place = computed(() => this.index() % Math.max(1, this.slides().length));

  /**
   * An empty name counts as missing too, so the fallback text takes its place.
   */
  protected readonly restName = computed(
    () =>
      this.restSettings.getRestName() ||
      this.translations.text('SETTINGS.CUSTOMER_DISPLAY.RESTAURANT_FALLBACK'),
  );
  protected readonly logoUrl = computed(() => restLogoUrl(this.storage.getRest()));

  protected readonly desk = computed(() => ({
    name: this.translations.text('SETTINGS.CUSTOMER_DISPLAY.PREVIEW_TABLE_NAME'),
    checkNo: '4471',
  }));
  protected readonly items = computed<DisplayLine[]>(() =>
    sampleLines.map(([name, count, unitPrice]) => ({
      name: this.translations.text(name),
      count,
      unitPrice,
      lineTotal: count * unitPrice,
      note: '',
      imageUrl: '',
    })),
  );
  /**
   * Written by hand to match sampleLines: 2 × 120 + 185 + 95 = 520, less a discount of 20, leaves
   * 500. Whoever changes a sample price or count must change these too.
   */
  protected readonly totals = { subtotal: 520, kdv: 47.27, discount: 20, paid: 0, net: 500 };
}

/**
 * Name key, count and unit price. `as const` keeps each row a tuple, so the three parts have their
 * own types when taken apart.
 */
const sampleLines = [
  ['SETTINGS.CUSTOMER_DISPLAY.PREVIEW_ITEM_1', 2, 120],
  ['SETTINGS.CUSTOMER_DISPLAY.PREVIEW_ITEM_2', 1, 185],
  ['SETTINGS.CUSTOMER_DISPLAY.PREVIEW_ITEM_3', 1, 95],
] as const;
