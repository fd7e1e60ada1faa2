import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { PricedOption } from '../../checks/options/option-prices';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { roundMoney } from '../../core/formats/round-money';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import {
  KeypadKey,
  editKeypadText,
  formatKeypadAmount,
  parseKeypadAmount,
} from '../../shell/keypad/keypad-text';
import { NumKeypadComponent } from '../../shell/keypad/num-keypad.component';
import { TypedUnitComponent } from '../../shell/keypad/typed-unit.component';
import { LayoutService } from '../../shell/layout/layout.service';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

export interface PriceSaveResult {
  /** Of one unit, options included. */
  price: number;
  /** What the product costs on the menu from now on; null when the menu stays as it is. */
  menuPrice: number | null;
}

const MAX_DIGITS = 7;

/**
 * Types another price for a line, and for the menu where the business allows it. The price and the menu's price, which is
 * the same without the options, follow each other until both were typed.
 */
@Component({
  selector: 'app-price-save-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    CloseButtonComponent,
    LineIconComponent,
    NgTemplateOutlet,
    NumKeypadComponent,
    TranslatePipe,
    TypedUnitComponent,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './price-save-modal.component.html',
  styleUrl: './price-save-modal.component.css',
})
export class PriceSaveModalComponent {
  protected readonly layout = inject(LayoutService);

  readonly name = input.required<string>();
  readonly currentPrice = input.required<number>();
  /** Before it was changed for this line; null when it was not. */
  readonly originalPrice = input.required<number | null>();
  /** What is in the price beside the product itself. */
  readonly extras = input.required<readonly PricedOption[]>();
  readonly menuPrice = input.required<number>();
  readonly allowPermanent = input.required<boolean>();
  /** A portion has a price of its own, which is not the menu's. */
  readonly canSavePermanent = input.required<boolean>();
  /** The line is on the house and stays so. */
  readonly menuOnly = input.required<boolean>();
  readonly confirmed = output<PriceSaveResult>();
  readonly closed = output<void>();

  /** Texts as they were typed; null as long as one follows the other. */
  protected readonly typedPrice = signal<string | null>(null);
  protected readonly typedBase = signal<string | null>(null);

  protected readonly field = linkedSignal<'price' | 'base'>(() => (this.menuOnly() ? 'base' : 'price'));
  private readonly chosenMode = signal<'order' | 'menu'>('order');
  protected readonly mode = computed(() => (this.menuOnly() ? 'menu' : this.chosenMode()));
  /** The next digit takes the place of what stands there. */
  protected readonly isFresh = signal(true);

  protected readonly extrasTotal = computed(() =>
    roundMoney(this.extras().reduce((sum, { price }) => sum + price, 0)),
  );
  protected readonly priceText = computed(() => {
    const base = this.menuOnly() ? null : parseKeypadAmount(this.typedBase() ?? '');
    const followed = base === null ? this.currentPrice() : base + this.extrasTotal();
    return this.typedPrice() ?? formatKeypadAmount(followed);
  });
  protected readonly price = computed(() => parseKeypadAmount(this.priceText()));
  protected readonly suggestedBase = computed(() => roundMoney((this.price() ?? 0) - this.extrasTotal()));
  protected readonly baseText = computed(() => {
    const followed = this.menuOnly() ? this.menuPrice() : Math.max(0, this.suggestedBase());
    return this.typedBase() ?? formatKeypadAmount(followed);
  });
  protected readonly base = computed(() => parseKeypadAmount(this.baseText()));

  protected readonly delta = computed(() =>
    roundMoney((this.price() ?? this.currentPrice()) - this.currentPrice()),
  );
  /** Why this price can't become the menu's; null when it can. */
  protected readonly lockReason = computed(() => {
    if (this.menuOnly()) return null;
    if (!this.canSavePermanent()) return 'ORDERS_V2.PRICE_SAVE.LOCK_ALTERNATE';
    return this.suggestedBase() < 0 ? 'ORDERS_V2.PRICE_SAVE.LOCK_BELOW_EXTRAS' : null;
  });
  protected readonly canApply = computed(() => {
    if (this.menuOnly()) return this.base() !== null && this.base() !== this.menuPrice();
    if (this.price() === null) return false;
    return this.mode() === 'order'
      ? this.price() !== this.currentPrice()
      : !this.lockReason() && this.base() !== null;
  });

  protected pressKey(key: KeypadKey): void {
    const isBase = this.field() === 'base';
    const shown = isBase ? this.baseText() : this.priceText();
    const before = this.isFresh() && /\d/.test(key) ? '' : shown;
    this.isFresh.set(false);
    (isBase ? this.typedBase : this.typedPrice).set(editKeypadText(before, key, 2, MAX_DIGITS));
  }

  protected focus(field: 'price' | 'base'): void {
    this.field.set(field);
    this.isFresh.set(true);
  }

  protected setMode(mode: 'order' | 'menu'): void {
    this.chosenMode.set(mode);
    if (mode === 'order') this.focus('price');
  }

  protected useOriginal(): void {
    this.typedPrice.set(formatKeypadAmount(this.originalPrice()));
    this.focus('price');
  }

  protected resetBase(): void {
    this.typedBase.set(null);
    this.focus('base');
  }

  protected apply(): void {
    const price = this.price();
    if (!this.canApply() || price === null) return;
    this.confirmed.emit({ price, menuPrice: this.mode() === 'menu' ? this.base() : null });
  }
}
