/*
 * Leads a person through a discount in steps and hands the finished intent to the functions it was
 * given. A `DiscountDraft` holds everything typed, and the button's label and the step back are
 * computed from it and the current step. `confirm` picks one of three ways: redeem a code, remove
 * something, or apply the draft, with a stop for the reason where one is needed. Changes run
 * through `change`, which lets one at a time through and closes the window only after a yes.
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
import { OrderToasts } from '../../basket/order-toasts';
import { DiscountIntent } from '../../checks/discount';
import { formatAppPercent } from '../../core/formats/app-number';
import { formatAppNumber } from '../../core/formats/app-number';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LayoutService } from '../../shell/layout/layout.service';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { KeyboardDoneComponent } from '../../shell/widgets/keyboard-done.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { PresetReasons } from '../preset-reasons';
import { DiscountDraft } from './discount-draft';
import { DiscountReasonComponent } from './discount-reason.component';
import { DiscountSubject } from './discount-subject';
import { DiscountSummaryComponent } from './discount-summary.component';
import { DiscountValueComponent } from './discount-value.component';
import { ReztoranAnswerComponent } from './reztoran-answer.component';
import { SpecialDiscountComponent } from './special-discount.component';

/**
 * The window starts with the amount. `reztoran` is the wait for an answer and offers no way back.
 */
type Step = 'amount' | 'special' | 'reason' | 'reztoran';

const TITLES: Record<Step, string> = {
  amount: 'ORDERS_V2.DISCOUNT.TITLE',
  special: 'ORDERS_V2.DISCOUNT.SPECIAL',
  reason: 'ORDERS_V2.DISCOUNT.REASON_TITLE',
  reztoran: 'ORDERS_V2.DISCOUNT.REZTORAN_TITLE',
};
/** Long enough to read what a guest's card has brought. */
const APPLIED_MS = 1500;

/**
 * Asks what is taken off and why. It shows what is left to pay while somebody types, and stays with everything that was
 * typed until the discount is in force.
 */
@Component({
  selector: 'app-discount-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    CloseButtonComponent,
    DiscountReasonComponent,
    DiscountSummaryComponent,
    DiscountValueComponent,
    IconButtonComponent,
    KeyboardDoneComponent,
    NgTemplateOutlet,
    ReztoranAnswerComponent,
    SpecialDiscountComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './discount-modal.component.html',
  styleUrls: ['../../shell/window/two-panes.css', './discount-modal.component.css'],
})
export class DiscountModalComponent implements OnInit {
  protected readonly isSheet = inject(LayoutService).isSheet;
  private readonly presets = inject(PresetReasons);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);
  private readonly destroyed = inject(DestroyRef);

  readonly subject = input.required<DiscountSubject>();
  /** Both answer whether it has happened; after a no the person knows why. */
  readonly apply = input.required<(discount: DiscountIntent) => Promise<boolean>>();
  readonly remove = input.required<(what: 'all' | 'exemption') => Promise<boolean>>();
  readonly closed = output<void>();

  /**
   * Created in `ngOnInit`, because the required subject cannot be read in the constructor. The
   * computed values below use it and must not be read earlier.
   */
  protected draft!: DiscountDraft;
  protected readonly step = signal<Step>('amount');
  protected readonly isBusy = signal(false);
  protected readonly isReasonMissing = signal(false);

  protected readonly title = computed(() => TITLES[this.step()]);
  /**
   * Null means that there is nothing to go back to. While a change is under way the way back is
   * closed too, so the step stays until the answer is there.
   */
  protected readonly back = computed(() => {
    const isFirst = this.step() === 'amount' || this.step() === 'reztoran' || this.isBusy();
    return isFirst ? null : () => this.go('amount');
  });
  /** On a phone the reason is never in sight before its own step. */
  private readonly asksForReason = computed(
    () =>
      this.draft.needsReason() && this.step() !== 'reason' && (this.isSheet() || !this.draft.reasonText()),
  );
  protected readonly primaryLabel = computed(() => {
    const kind = this.draft.kind();
    // Comes before the kinds, because the button leads to the reasons first and must not promise
    // to apply anything yet.
    if (this.asksForReason()) return this.text('CHOOSE_REASON');
    if (kind === 'plain') return this.translations.text('ORDERS_V2.BUTTONS.APPLY');
    if (kind === 'remove') return this.text('REMOVE');
    // The kind becomes part of the translation key, `percent` for example becomes `APPLY_PERCENT`.
    // A new kind therefore needs a text of its own.
    return this.text(`APPLY_${kind.toUpperCase()}`, {
      value: formatAppNumber(this.draft.value()),
      amount: this.currency.format(this.draft.cost().discount),
    });
  });

  ngOnInit(): void {
    this.draft = new DiscountDraft(
      this.subject(),
      computed(() => this.presets.of('discount') ?? []),
    );
    // Without them the reason is typed; some may be newer than the order screen.
    this.presets.load('discount').catch(() => undefined);
  }

  protected go(step: Step): void {
    // The complaint belongs to the attempt before. It would otherwise greet the person on coming
    // back to the reasons.
    this.isReasonMissing.set(false);
    this.step.set(step);
  }

  /** What the one filled button does, and Enter. */
  protected async confirm(): Promise<void> {
    const { draft } = this;
    // Enter can arrive when the button would not take a tap, so both conditions are tested here as
    // well.
    if (!draft.isReady() || this.isBusy()) return;
    const kind = draft.kind();
    if (kind === 'reztoran') return this.redeem();
    // With a value in the draft the discount stays and only the exemption goes. With a value of 0
    // everything goes.
    if (kind === 'remove') return this.change(() => this.remove()(draft.value() ? 'exemption' : 'all'));
    // Comes before the test for a discount of 0, since an exemption alone takes nothing off in
    // that sense and is still valid.
    if (!draft.needsReason()) return this.change(() => this.apply()(draft.intent()));
    // Looks at the resulting money and not at the typed value, so a percentage that rounds to 0 is
    // turned down as well.
    if (!draft.cost().discount) return this.toasts.warning('ORDERS_V2.ALERTS.DISCOUNT_INVALID');
    if (this.asksForReason()) return this.go('reason');
    // Only the reason step can get here without a text, because elsewhere `asksForReason` has
    // already led there. The second press then shows the complaint.
    this.isReasonMissing.set(!draft.reasonText());
    if (draft.reasonText()) await this.change(() => this.apply()(draft.intent()));
  }

  protected removeAll(): Promise<void> {
    // Asks for everything, whatever the draft holds, unlike the removal in `confirm`.
    return this.change(() => this.remove()('all'));
  }

  protected enterCodeAgain(): void {
    // The old answer and the old code go, or the next wait would begin with them. The chosen level
    // stays in the draft, so only the code is typed again.
    this.draft.outcome.set(null);
    this.draft.code.set('');
    this.go('special');
  }

  private async change(happens: () => Promise<boolean>): Promise<void> {
    // A second tap during the first request would otherwise send the change twice.
    if (this.isBusy()) return;
    this.isBusy.set(true);
    // The window is freed again after a no and after an error alike. An error passes on to the
    // caller, and the window stays open with the draft.
    const hasHappened = await happens().finally(() => this.isBusy.set(false));
    if (hasHappened) this.close();
  }

  /** The platform answers in its own time. Whoever does not wait gets the discount all the same. */
  private async redeem(): Promise<void> {
    const { draft } = this;
    this.go('reztoran');
    // The subject must offer `redeem`; those for portions and for a platform's added lines have
    // null there. Blanks around the code are cut off.
    const outcome = await this.subject().redeem!(draft.level(), draft.code().trim());
    // The wait can outlive the window. If it is still open, the answer appears inside; if not, a
    // toast is the only way left to tell of it.
    if (!this.destroyed.destroyed) {
      draft.outcome.set(outcome);
      if (outcome.status === 'applied') setTimeout(() => this.close(), APPLIED_MS);
    } else if (outcome.status === 'rejected') {
      this.toasts.warning(outcome.message || 'ORDERS_V2.CREATE_PAGE_HC.REZTORAN_DISCOUNT_FAILED');
    } else {
      // The blank belongs to the percentage, so that the text has no stray one when the answer
      // names no percentage.
      const percent = outcome.percent ? ` ${formatAppPercent(outcome.percent)}` : '';
      const what = { reason: outcome.level, percent };
      this.toasts.success('NOTIFICATIONS.GLOBAL_SOCKET.REZTORAN_DISCOUNT_APPLIED', what);
    }
  }

  /** The person may have been faster. */
  private close(): void {
    // A timer or a late answer may end up here after the window is gone, and Angular throws when a
    // destroyed component's output emits.
    if (!this.destroyed.destroyed) this.closed.emit();
  }

  private text(name: string, params?: Record<string, string>): string {
    return this.translations.text(`ORDERS_V2.DISCOUNT.${name}`, params);
  }
}
