/*
 * Splits a debt over payment methods and hands the split to DebtCollection. The index of a method
 * ties everything together: the rows, the filter on them and the amounts in the draft all go by
 * it. The draft decides whether the sum is right, and collect() sends it, at most one request at a
 * time from this window. Success emits closed; a refusal leaves the window with what was typed.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { DebtCollection } from '../../checkout/debts/debt-collection';
import { PaymentMethodsService } from '../../checkout/methods/payment-methods.service';
import { SaleGuard } from '../../checkout/sale/sale-guard';
import { PAYMENT_ICONS } from '../../checks/payment-methods';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { toggled } from '../../core/records/changed-copies';
import { Customer } from '../../customer-book/customer';
import { CustomerGelir } from '../../customer-book/customer-gelir';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { TypedUnitComponent } from '../../shell/keypad/typed-unit.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { CollectionDraft } from './collection-draft';

/** Asks with what a customer pays a debt, and has the money taken. It stays until that has gone well. */
@Component({
  selector: 'app-collect-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    BusyButtonComponent,
    CloseButtonComponent,
    LineIconComponent,
    SwitchRowComponent,
    TranslatePipe,
    TypedUnitComponent,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './collect-window.component.html',
  styleUrl: './collect-window.component.css',
})
export class CollectWindowComponent {
  private readonly collection = inject(DebtCollection);
  private readonly payMethods = inject(PaymentMethodsService);
  private readonly guard = inject(SaleGuard);
  private readonly destroyed = inject(DestroyRef);

  readonly customer = input.required<Customer>();
  readonly debt = input.required<CustomerGelir>();
  readonly closed = output<void>();

  /**
   * The total goes in as a function because a required input has no value yet while the fields are
   * set up; reading it right here would throw.
   */
  protected readonly draft = new CollectionDraft(() => this.debt().total_price);
  protected readonly methods = computed(() =>
    this.collection.methods().map((method) => ({
      index: method.index,
      label: this.payMethods.getDisplayLabel(method),
      icon: PAYMENT_ICONS[method.group],
    })),
  );
  /** Those that are shown; none means all. What was typed for the others counts all the same. */
  protected readonly chosen = signal<ReadonlySet<number>>(new Set());
  protected readonly shown = computed(() =>
    this.methods().filter(({ index }) => !this.chosen().size || this.chosen().has(index)),
  );
  /**
   * Drawn from all methods and not from the shown ones, so an amount under a hidden method still
   * appears. Methods without an amount have no entry in pays() and drop out.
   */
  protected readonly shares = computed(() => this.methods().filter(({ index }) => this.draft.pays()[index]));
  protected readonly isChoosing = signal(false);
  protected readonly isPaying = signal(false);
  /** Nobody has to wait here for a server that does not say whether it took the payment. */
  protected readonly isKept = computed(() => this.isPaying() && this.guard.isBusy(this.debt()._id));

  protected toggle(index: number): void {
    this.chosen.update((chosen) => toggled(chosen, index));
  }

  protected showAll(): void {
    // A new set instead of emptying the old one: a signal compares by identity and would not
    // notice a change inside.
    this.chosen.set(new Set());
  }

  protected async collect(): Promise<void> {
    // Enter in a field leads here too, so the check cannot be left to a button. With 60 typed for
    // a debt of 100 nothing is sent.
    if (!this.draft.isComplete() || this.isPaying()) return;
    // Has to be set before the wait, or a second Enter would pass the check above and send the
    // payment again.
    this.isPaying.set(true);
    const isPaid = await this.collection.collect(this.customer(), this.debt(), this.draft.pays());
    // The window may be gone before the answer is there, and an output of a destroyed component
    // throws when it emits.
    if (this.destroyed.destroyed) return;
    this.isPaying.set(false);
    if (isPaid) this.closed.emit();
  }
}
