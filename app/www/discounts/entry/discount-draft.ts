import { Signal, WritableSignal, computed, linkedSignal, signal } from '@angular/core';
import {
  DiscountIntent,
  DiscountState,
  ExemptionType,
  NO_DISCOUNT,
  underOtherExemption,
} from '../../checks/discount';
import { roundMoney } from '../../core/formats/round-money';
import { textOf } from '../../core/records/server-record';
import {
  KeypadKey,
  editKeypadText,
  formatKeypadAmount,
  parseKeypadAmount,
} from '../../shell/keypad/keypad-text';
import { PresetReason } from '../preset-reasons';
import { DiscountSubject, ReztoranOutcome } from './discount-subject';
import { DiscountReason, joinReason, splitReason } from './reason-text';

/** How people say a discount. */
export const VALUE_MODES = ['percent', 'amount', 'new_total'] as const;
export type ValueMode = (typeof VALUE_MODES)[number];

/** A card level of the reservation platform that the business honours. */
export interface ReztoranLevel {
  _id: string;
  name: string;
  /** The percent that comes with it, as a text. */
  percent: string;
}

/** What the main button does. */
export type DraftKind = 'plain' | 'percent' | 'amount' | ExemptionType | 'remove' | 'reztoran';

/** A discount as it comes together in its window: nobody has to reckon, since the new total follows every key. */
export class DiscountDraft {
  readonly mode: WritableSignal<ValueMode>;
  readonly valueText: WritableSignal<string>;
  readonly exemption: WritableSignal<ExemptionType | null>;
  /** Nobody has typed what stands there, and the next digit takes its place. */
  readonly isFresh = signal(true);

  /** A guest's card gives the discount, and nothing else does. */
  readonly isCode = signal(false);
  readonly level = signal('');
  readonly code = signal('');
  /** What the platform has said to it. */
  readonly outcome = signal<ReztoranOutcome | null>(null);

  readonly value = computed(() => parseKeypadAmount(this.valueText()) ?? 0);
  /** What the value is taken off. */
  readonly base = computed(() => this.baseWith(this.exemption()));
  private readonly state = computed<DiscountState>(() => {
    if (this.isCode()) return { ...NO_DISCOUNT, value: this.outcome()?.percent ?? 0 };
    const [value, mode] = [this.value(), this.mode()];
    if (!value) return NO_DISCOUNT;
    if (this.isAsBefore()) return this.discountBefore();
    if (mode === 'percent') return { ...NO_DISCOUNT, value };
    if (mode === 'amount') return { ...NO_DISCOUNT, type: 'amount', value, given: value };
    const off = Math.max(0, roundMoney(this.base() - value));
    return { ...NO_DISCOUNT, type: 'amount', value: off, fixedTotal: value };
  });
  /** What the check is exempt from then. A guest's card leaves that as it is. */
  readonly exempt = computed(() =>
    this.isCode() ? (this.subject.exemption?.type ?? null) : this.exemption(),
  );
  readonly cost = computed(() => this.subject.costWith(this.state(), this.exempt()));
  /** What each exemption would take off. */
  readonly exempted = computed(() => ({
    diplomatik: this.subject.costWith(NO_DISCOUNT, 'diplomatik').exempted,
    tevkifat: this.subject.costWith(NO_DISCOUNT, 'tevkifat').exempted,
  }));

  readonly reasons: Signal<readonly string[]>;
  readonly levels: Signal<readonly ReztoranLevel[]>;
  readonly reason: WritableSignal<DiscountReason>;
  readonly reasonText = computed(() => joinReason(this.reason()));

  readonly kind = computed<DraftKind>(() => {
    if (this.isCode()) return 'reztoran';
    if (this.isRemoval()) return 'remove';
    // A new total above what an exemption leaves takes nothing off beside it.
    if (this.value() && (this.state().value || !this.exemption()))
      return this.mode() === 'percent' ? 'percent' : 'amount';
    return this.exemption() ?? 'plain';
  });
  readonly isReady = computed(() => {
    const kind = this.kind();
    return kind === 'reztoran' ? !!this.level() && !!this.code().trim() : kind !== 'plain';
  });
  readonly needsReason = computed(() => this.kind() === 'percent' || this.kind() === 'amount');

  readonly hadDiscount: boolean;
  private readonly before: { mode: ValueMode; text: string };

  constructor(
    readonly subject: DiscountSubject,
    presets: Signal<readonly PresetReason[]>,
  ) {
    const { discount, exemption } = subject;
    this.before = typedFor(subject);
    this.hadDiscount = discount.value > 0 || !!exemption;
    this.mode = signal(this.before.mode);
    this.valueText = signal(this.before.text);
    this.exemption = signal(exemption?.type ?? null);

    this.reasons = computed(() =>
      presets()
        .map(({ bahane }) => bahane)
        .filter(Boolean),
    );
    this.levels = computed(() =>
      presets()
        .filter((reason) => reason._id && reason.bahane && textOf(reason['reztoran_id']))
        .map((reason) => ({ _id: reason._id, name: reason.bahane, percent: textOf(reason['tutar']) })),
    );
    this.reason = linkedSignal<DiscountReason, DiscountReason>({
      // The reasons of the business may come later than the window, and what was typed until then stays.
      source: () => splitReason(exemption?.reason || discount.reason, this.reasons()),
      computation: (saved, before) => (before && before.value !== before.source ? before.value : saved),
    });
  }

  setMode(mode: ValueMode): void {
    if (mode !== this.mode()) this.valueText.set('');
    this.mode.set(mode);
    this.isFresh.set(true);
    this.dropCode();
  }

  setPercent(percent: number): void {
    this.setMode('percent');
    this.valueText.set(String(percent));
  }

  press(key: KeypadKey): void {
    if (this.isCode()) return;
    const replaces = this.isFresh() && key !== ',' && key !== 'back';
    this.isFresh.set(false);
    const text = editKeypadText(replaces ? '' : this.valueText(), key, 2, 7);
    const most = this.mode() === 'percent' ? 100 : this.base();
    if (key === 'back' || (parseKeypadAmount(text) ?? 0) <= most) this.valueText.set(text);
  }

  toggleExemption(type: ExemptionType): void {
    this.exemption.update((before) => (before === type ? null : type));
    this.dropCode();
  }

  toggleCode(): void {
    if (this.isCode()) return this.dropCode();
    this.isCode.set(true);
    this.exemption.set(null);
  }

  /** A second tap takes it back. */
  choosePreset(preset: string): void {
    this.reason.update((before) => ({ ...before, preset: before.preset === preset ? '' : preset }));
  }

  intent(): DiscountIntent {
    const { type, value, fixedTotal, given } = this.state();
    return {
      category: this.exemption() ?? 'normal',
      type,
      value,
      amount: this.cost().discount,
      reason: this.reasonText() || null,
      ...(fixedTotal && { fixedTotal, given }),
    };
  }

  /** The VAT comes back, and nothing else changes. */
  private isRemoval(): boolean {
    return !!this.subject.exemption && !this.exemption() && (this.isAsBefore() || !this.value());
  }

  /** Nobody has typed another value: the discount stays what it is. */
  private isAsBefore(): boolean {
    const { mode, text } = this.before;
    return mode === this.mode() && text === this.valueText();
  }

  private discountBefore(): DiscountState {
    const { discount, exemption } = this.subject;
    const before = this.baseWith(exemption?.type ?? null);
    return underOtherExemption(discount, { before, now: this.base() });
  }

  private baseWith(exemption: ExemptionType | null): number {
    const { total, discount } = this.subject.costWith(NO_DISCOUNT, exemption);
    return roundMoney(total + discount);
  }

  private dropCode(): void {
    this.isCode.set(false);
    this.level.set('');
    this.code.set('');
  }
}

/**
 * An amount comes back as it was given, as long as no more than that comes off; else as the total that it has led to: that is
 * what the guest was told.
 */
function typedFor({ discount, exemption, costWith }: DiscountSubject): { mode: ValueMode; text: string } {
  const { type, value, fixedTotal, given } = discount;
  if (type === 'percentage') return { mode: 'percent', text: value ? formatKeypadAmount(value) : '' };
  const { total: left, discount: off } = costWith(discount, exemption?.type ?? null);
  if (given && off <= given) return { mode: 'amount', text: formatKeypadAmount(given) };
  const total = fixedTotal ?? left;
  return total > 0
    ? { mode: 'new_total', text: formatKeypadAmount(total) }
    : { mode: 'amount', text: formatKeypadAmount(value) };
}
