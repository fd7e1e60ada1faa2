import { DestroyRef, Injectable, effect, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { formatAppNumber } from '../../core/formats/app-number';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { CustomerDisplayLink } from '../../customer-display/customer-display-link';
import { CustomerDisplayLoyaltyReply } from '../../customer-display/customer-display-state';
import { CustomerDisplayService } from '../../customer-display/customer-display.service';
import { CountryRecord } from '../../shell/phone-input/country.service';
import { GuestWords, IDLE_MS, failureScreen, questionScreen, resultScreen } from './guest-screens';
import { LoyaltyApiService } from './loyalty-api.service';
import { LoyaltyCustomer } from './loyalty-customer';
import { LoyaltyOffer, NO_OFFER } from './loyalty-settings';

/** What the display says may be on its way for so long. */
const GRACE_MS = 5_000;
const RESULT_MS = 6_000;

interface Question {
  id: string;
  country: CountryRecord | null;
  /** Her number is being taken to the desk. */
  isAnswered: boolean;
  /** Brings her to the desk by the digits that she has typed; null when that fails. */
  attach(digits: string): Promise<LoyaltyCustomer | null>;
}

/** Lets the guest type her number on her own display. A window provides it for itself, and the question ends with it. */
@Injectable()
export class GuestQuestion {
  private readonly api = inject(LoyaltyApiService);
  private readonly display = inject(CustomerDisplayService);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  readonly canAsk = inject(CustomerDisplayLink).canTakeCustomerInput;
  private readonly asked = signal<Question | null>(null);
  readonly question = this.asked.asReadonly();
  private readonly signs = signal(0);
  /** Grows with every sign that she is typing. */
  readonly signsOfLife = this.signs.asReadonly();
  private readonly skipped = signal(false);
  /** She did not want to, or has gone. */
  readonly wasSkipped = this.skipped.asReadonly();

  private offer: LoyaltyOffer | null = null;
  private readonly words: GuestWords = {
    text: (key, params) => this.translations.text(`ORDERS_V2.LOYALTY.DISPLAY.${key}`, params),
    amount: ({ isPercent, amount }) => (isPercent ? formatAppNumber(amount) : this.currency.format(amount)),
  };

  constructor() {
    inject(CustomerDisplayLink)
      .loyaltyReplies.pipe(takeUntilDestroyed())
      .subscribe((reply) => this.hear(reply));
    inject(DestroyRef).onDestroy(() => this.stop());
    effect((onCleanup) => {
      this.signs();
      if (!this.asked() || this.asked()?.isAnswered) return;
      const timer = setTimeout(() => this.skip(), IDLE_MS + GRACE_MS);
      onCleanup(() => clearTimeout(timer));
    });
  }

  async ask(country: CountryRecord | null, attach: Question['attach']): Promise<void> {
    const question = { id: newQuestionId(), country, isAnswered: false, attach };
    this.asked.set(question);
    this.skipped.set(false);
    const offer = await this.readOffer();
    if (this.asked() !== question) return;
    this.display.setLoyalty(questionScreen(question.id, country, offer, this.words));
    // Her time begins when she sees the question.
    this.signs.update((signs) => signs + 1);
  }

  /** The staff take over, or leave it. */
  stop(): void {
    if (!this.asked()) return;
    this.asked.set(null);
    this.display.setLoyalty(null);
  }

  private skip(): void {
    this.stop();
    this.skipped.set(true);
  }

  private hear(reply: CustomerDisplayLoyaltyReply): void {
    const question = this.asked();
    if (question?.id !== reply.id || question.isAnswered) return;
    if (reply.action === 'activity') this.signs.update((signs) => signs + 1);
    if (reply.action === 'skip') this.skip();
    if (reply.action === 'submit' && reply.phone)
      void this.take({ ...question, isAnswered: true }, reply.phone);
  }

  private async take(question: Question, digits: string): Promise<void> {
    this.asked.set(question);
    const [customer, offer] = await Promise.all([question.attach(digits), this.readOffer()]);
    if (this.asked() !== question) return;
    this.asked.set(null);
    const result = customer
      ? resultScreen(question.id, customer, offer, this.words)
      : failureScreen(question.id, this.words);
    this.display.setLoyalty(result, RESULT_MS);
  }

  /** Without it the guest is asked in plainer words. Once known it keeps nobody waiting. */
  private async readOffer(): Promise<LoyaltyOffer> {
    this.offer ??= await this.api.getSettings().catch(() => null);
    return this.offer ?? NO_OFFER;
  }
}

const newQuestionId = (): string =>
  Date.now().toString(36) + Math.random().toString(36).slice(2, 6).padEnd(4, '0');
