import {
  ApplicationRef,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  OnInit,
  afterRenderEffect,
  computed,
  effect,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LayoutService } from '../../shell/layout/layout.service';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { KampoBalance } from '../campus/kampo-records';
import { Payment } from '../payment';
import { PaymentMethodsService } from '../methods/payment-methods.service';
import { SaleGuard } from '../sale/sale-guard';
import { PaidDesks } from '../stored-payments/paid-desks';
import { AccountPickerComponent } from './account-picker.component';
import { AmountDraft } from './amount-draft';
import { AmountEntryComponent } from './amount-entry.component';
import { BankTransferComponent } from './bank-transfer.component';
import { CashGivenComponent } from './cash-given.component';
import { CollectedShares } from './collected-shares';
import { ItemPickerComponent } from './item-picker.component';
import { MethodBrandsComponent } from './method-brands.component';
import { MethodTilesComponent } from './method-tiles.component';
import { PaymentDraft } from './payment-draft';
import { PaymentSharesComponent } from './payment-shares.component';
import { PaymentSummaryComponent } from './payment-summary.component';
import { PrimaryKind, SHARED, Step } from './primary-button';
import { SplitPeopleComponent } from './split-people.component';

const TITLES: Record<Exclude<Step, 'brands'>, string> = {
  main: 'ORDERS_V2.PAYMENT_MODAL.TITLE',
  method: 'ORDERS_V2.PAYMENT_MODAL.HOW',
  cash: 'ORDERS_V2.PAYMENT_MODAL.TILE.CASH',
  bank: 'ORDERS_V2.PAYMENT_MODAL.TILE.BANK',
};

const LABELS: Record<PrimaryKind, string> = {
  choose: 'ORDERS_V2.PAYMENT_MODAL.PRIMARY_CHOOSE',
  next: 'ORDERS_V2.PAYMENT_MODAL.PRIMARY_NEXT',
  pay: 'ORDERS_V2.PAYMENT_MODAL.PRIMARY_PAY',
  add: 'ORDERS_V2.PAYMENT_MODAL.PRIMARY_ADD',
  cari: 'ORDERS_V2.PAYMENT_MODAL.PRIMARY_CARI',
  received: 'ORDERS_V2.PAYMENT_MODAL.BANK_RECEIVED',
  complete: 'ORDERS_V2.PAYMENT_MODAL.COMPLETE',
};

/**
 * Asks what is paid and how, and hands it to `pay`. It stays with everything that was typed until that says yes. The sums
 * are those of the open desk, also when somebody else pays a part of them meanwhile.
 */
@Component({
  selector: 'app-payment-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AccountPickerComponent,
    AmountEntryComponent,
    BankTransferComponent,
    CashGivenComponent,
    CloseButtonComponent,
    IconButtonComponent,
    ItemPickerComponent,
    MethodBrandsComponent,
    MethodTilesComponent,
    PaymentSharesComponent,
    PaymentSummaryComponent,
    SplitPeopleComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './payment-modal.component.html',
  styleUrl: './payment-modal.component.css',
  providers: [PaymentDraft, { provide: AmountDraft, useExisting: PaymentDraft }],
  host: { '(document:keydown)': 'confirmByKey($event)', '(document:click)': 'tapped($event)' },
})
export class PaymentModalComponent implements OnInit {
  protected readonly draft = inject(PaymentDraft);
  protected readonly isSheet = inject(LayoutService).isSheet;
  private readonly methods = inject(PaymentMethodsService);
  private readonly guard = inject(SaleGuard);
  private readonly currency = inject(CurrencyStateService);
  private readonly translations = inject(Translations);
  private readonly collected = inject(CollectedShares);
  private readonly app = inject(ApplicationRef);
  private readonly destroyed = inject(DestroyRef);

  /** Answers whether the money is booked; after a no the person knows why. */
  readonly pay = input.required<(payment: Payment) => Promise<boolean>>();
  /** What a campus has taken from a guest's balance for this check. */
  readonly balance = input<KampoBalance>();
  readonly closed = output<void>();

  private readonly work = viewChild.required<ElementRef<HTMLElement>>('work');
  /** Somebody has tapped or typed here: an Enter before that was meant for something else. */
  private isInUse = false;

  protected readonly view = computed(() => {
    const step = this.draft.step();
    if (step !== 'main') return step;
    return this.draft.primary() === 'complete' ? 'complete' : this.draft.what();
  });
  protected readonly title = computed(() => {
    const step = this.draft.step();
    const tile = this.draft.tile()?.group ?? 'other';
    return step === 'brands' ? `ORDERS_V2.PAYMENT_MODAL.TILE.${tile.toUpperCase()}` : TITLES[step];
  });
  /** Nobody has to wait here for a server that does not say whether it took the payment. */
  protected readonly mayLeave = computed(() => !this.draft.isPaying() || !this.guard.saleBusy());
  /** Guests have given money that is not booked yet: no key and no tap beside the window loses sight of it. */
  protected readonly isKept = computed(() => !this.mayLeave() || this.draft.shares().length > 0);
  protected readonly back = computed(() => {
    const isFirst = this.draft.step() === 'main' || this.draft.isPaying();
    return isFirst ? null : () => this.draft.back();
  });

  protected readonly primaryLabel = computed(() => {
    if (this.draft.isPaying()) return this.translations.text('ORDERS_V2.PAYMENT_MODAL.PAYING');
    const kind = this.draft.primary();
    const method = this.draft.method();
    const isShort = this.isSheet() && (kind === 'pay' || kind === 'add');
    return this.translations.text(LABELS[kind] + (isShort ? '_SHORT' : ''), {
      method: method && this.methods.getDisplayLabel(method),
      amount: this.currency.format(this.draft.amount()),
    });
  });

  constructor() {
    // Also by a payment that this window no longer waits for, or never has.
    const { last } = inject(PaidDesks);
    const before = last();
    effect(() => {
      const paid = last();
      if (paid !== before && paid?.deskId === this.draft.deskId) this.closed.emit();
    });
    afterRenderEffect(() => {
      this.view();
      const work = this.work().nativeElement;
      work.scrollTop = 0;
      // What had the focus has gone with the step before.
      if (document.activeElement === document.body) work.focus({ preventScroll: true });
    });
  }

  ngOnInit(): void {
    const balance = this.balance();
    if (balance) this.draft.beginWith(balance);
  }

  /** What the one filled button does. */
  protected async confirm(): Promise<void> {
    const { draft } = this;
    if (!draft.isReady()) return;
    const kind = draft.primary();
    const isAdded = SHARED.includes(draft.what());
    if (kind === 'next') draft.go('method');
    else if ((kind === 'add' || kind === 'pay') && draft.bankQrUrl()) draft.go('bank');
    else if (kind === 'add' || (kind === 'received' && isAdded)) draft.addShare();
    else await this.take();
  }

  protected async leave(): Promise<void> {
    if (this.draft.isPaying() || (await this.collected.mayLeave(this.draft.deskId))) this.closed.emit();
  }

  protected confirmByKey(event: KeyboardEvent): void {
    // Under another window this one is inert.
    if (this.work().nativeElement.closest('[inert]')) return;
    const isElsewhere = (event.target as Element).closest('input, button');
    if (event.key !== 'Enter') this.isInUse = true;
    else if (this.isInUse && !isElsewhere) {
      event.preventDefault();
      void this.confirm();
    }
  }

  protected tapped(event: MouseEvent): void {
    const place = event.target as Element;
    this.isInUse ||= !!place.closest('.app-window')?.contains(this.work().nativeElement);
    // Once something is chosen, Enter goes on instead of choosing it again.
    if (!place.closest('[aria-pressed]')) return;
    // Digits may follow at once: they need the keypad of the step to which the tap has led.
    this.app.tick();
    this.work().nativeElement.focus({ preventScroll: true });
  }

  private async take(): Promise<void> {
    this.draft.isPaying.set(true);
    const isPaid = await this.pay()(this.draft.payment());
    if (this.destroyed.destroyed) return;
    if (isPaid) this.closed.emit();
    else this.draft.isPaying.set(false);
  }
}
