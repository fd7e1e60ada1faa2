import { Injectable, WritableSignal, computed, effect, inject, signal } from '@angular/core';
import { CurrencyStateService } from '../core/formats/currency-state.service';
import { sameRecord } from '../core/records/same-record';
import { SessionStore } from '../core/session/session-stores';
import { TokenStorageService } from '../core/session/token-storage.service';
import { restLogoUrl } from '../core/settings/rest-logo';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { CustomerDisplayLink } from './customer-display-link';
import {
  CUSTOMER_DISPLAY_THANKS_MS,
  CustomerDisplayLoyaltyPrompt,
  CustomerDisplayState,
  DisplayOrder,
  DisplayPresentation,
} from './customer-display-state';

interface Prompt {
  shown: CustomerDisplayLoyaltyPrompt;
  /** 0: until it is taken back. */
  clearAfterMs: number;
}

/**
 * What the guest of this till sees. Whoever knows a moment of her visit tells it here; the display gets the whole of it
 * anew with every change, also of a setting.
 */
@Injectable({ providedIn: 'root' })
export class CustomerDisplayService implements SessionStore {
  private readonly link = inject(CustomerDisplayLink);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly currencySymbol = inject(CurrencyStateService).currency;

  private readonly order = signal<DisplayOrder | null>(null);
  /** What the guest owed when her order was last shown; 0 before she has seen any. */
  private owed = 0;
  /** What the last payment of her desk has brought; null while nobody has told. */
  private paid: number | null = null;
  private readonly bankQr = signal<CustomerDisplayState['bankQr'] | null>(null);
  private readonly thanks = signal<CustomerDisplayState['thanks'] | null>(null);
  private readonly prompt = signal<Prompt | null>(null);

  private readonly presentation = computed<DisplayPresentation>(() => {
    const media = this.settings.getCustomerDisplayMedia();
    const { colors, fontHeading, fontBody, style, motion } = media;
    const logoUrl = restLogoUrl(this.storage.getRest());
    return {
      media,
      colors,
      fontHeading,
      fontBody,
      style,
      motion,
      logoUrl,
      restName: this.settings.getRestName(),
      currencySymbol: this.currencySymbol(),
    };
  });

  private readonly state = computed<CustomerDisplayState>(
    () => {
      const [order, bankQr, thanks, prompt] = [this.order(), this.bankQr(), this.thanks(), this.prompt()];
      return {
        ...this.presentation(),
        active: !!order,
        ...order,
        ...(order && bankQr && { bankQr }),
        ...(thanks && { thanks }),
        ...(prompt && { loyalty: prompt.shown }),
      };
    },
    { equal: sameRecord },
  );

  readonly isBankQrShown = computed(() => !!this.state().bankQr && this.link.isShowing());

  constructor() {
    effect(() => this.link.show(this.state()));
    this.endAfter(this.thanks, () => CUSTOMER_DISPLAY_THANKS_MS);
    this.endAfter(this.prompt, ({ clearAfterMs }) => clearAfterMs);
  }

  sessionStarted(): void {
    void this.link.start();
  }

  sessionEnded(): Promise<void> {
    this.forgetGuest();
    this.thanks.set(null);
    return this.link.signOff();
  }

  /** Null while the open desk has nothing; after a payment the thanks stay until the next order begins. */
  showOrder(order: DisplayOrder | null): void {
    this.order.set(order);
    if (!order) return this.bankQr.set(null);
    this.owed = order.totals.net;
    this.paid = null;
    this.thanks.set(null);
  }

  /** The desk was left. */
  forgetGuest(): void {
    this.showOrder(null);
    this.prompt.set(null);
    this.owed = 0;
    this.paid = null;
  }

  /** The open desk's guest has given so much: less than she owed where a discount came last, and nothing on account. */
  notePayment(sum: number): void {
    this.paid = sum;
  }

  /** The desk was paid: nothing of her order stays on the display. */
  showThanksAfterPayment(): void {
    const total = this.paid ?? this.owed;
    this.forgetGuest();
    const isWanted = this.settings.getCustomerDisplayMedia().thanks;
    this.thanks.set(isWanted ? { total } : null);
  }

  /** The code for a bank transfer, as long as the order is shown. */
  showBankQr(imageUrl: string, amount: number): void {
    this.bankQr.set({ imageUrl, amount });
  }

  hideBankQr(): void {
    this.bankQr.set(null);
  }

  /** Lays a question or its result over the display; null takes it away. */
  setLoyalty(prompt: CustomerDisplayLoyaltyPrompt | null, clearAfterMs = 0): void {
    this.prompt.set(prompt && { shown: prompt, clearAfterMs });
    if (prompt?.kind === 'input') this.link.listenToGuest();
  }

  private endAfter<T>(moment: WritableSignal<T | null>, lasts: (shown: T) => number): void {
    effect((onCleanup) => {
      const shown = moment();
      const ms = shown && lasts(shown);
      if (!ms) return;
      const timer = setTimeout(() => moment.set(null), ms);
      onCleanup(() => clearTimeout(timer));
    });
  }
}
