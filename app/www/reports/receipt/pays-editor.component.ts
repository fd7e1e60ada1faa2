/*
 * Lets a person redistribute the payments of a closed check and saves them once they make up its
 * total and break no rule. The receipt's payments become editable rows, and the sums, the problem
 * and the methods on offer are all derived from these. Saving first compares the stored payments
 * with those last seen here; if they differ, the stored ones replace the rows and nothing is
 * written. After a successful save the update is emitted, then the closing.
 */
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
import { isOwed } from '../../checks/payment-methods';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { roundMoney } from '../../core/formats/round-money';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { Refusal } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { formatKeypadAmount } from '../../shell/keypad/keypad-text';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { PaymentNamePipe } from '../payment-name.pipe';
import { PaysUpdate } from '../report-records';
import { PayLine, ReportReceipt } from '../report-receipt';
import { ReportsService } from '../reports.service';
import {
  PayRow,
  addableMethods,
  allowedMethods,
  amountOf,
  brokenRule,
  correctedPays,
  isPaidAlike,
  paysAll,
  typedTotal,
} from './pays-rules';

/** Corrects how a closed check was paid, to the cent what it cost. */
@Component({
  selector: 'app-pays-editor',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    BusyButtonComponent,
    CloseButtonComponent,
    LineIconComponent,
    PaymentNamePipe,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './pays-editor.component.html',
  styleUrls: ['../tabs/payment-colours.css', './pays-editor.component.css'],
})
export class PaysEditorComponent {
  private readonly reports = inject(ReportsService);
  private readonly settings = inject(RestSettingsService);
  private readonly translations = inject(Translations);
  protected readonly currency = inject(CurrencyStateService).currency;

  readonly receipt = input.required<ReportReceipt>();
  readonly confirmed = output<PaysUpdate>();
  readonly closed = output<void>();

  /** As the person has seen them last: another till may correct them too. */
  private readonly known = linkedSignal(() => this.receipt().pays);
  /**
   * Typing changes only these rows. When the known payments change, the rows are built anew from
   * them and what was typed is gone.
   */
  protected readonly rows = linkedSignal<readonly PayRow[]>(() =>
    this.known().map(({ index, label, amount }) => ({ index, label, value: formatKeypadAmount(amount) })),
  );
  protected readonly isSaving = signal(false);
  protected readonly failure = signal('');

  protected readonly total = computed(() => this.receipt().total_price);
  protected readonly typed = computed(() => typedTotal(this.rows()));
  /**
   * Negative when too much was typed: 120 for a check of 100 gives -20. Rounding removes the tails
   * that adding fractions leaves.
   */
  protected readonly missing = computed(() => roundMoney(this.total() - this.typed()));
  protected readonly isWhole = computed(() => paysAll(this.rows(), this.total()));

  /**
   * Read once when the editor is created; a setting changed later doesn't reach an open editor.
   */
  private readonly rules = {
    keepsWalkinsOffline: this.settings.shouldKeepWalkinsOffline(),
    keepsEdenredOnline: this.settings.shouldKeepEdenredOnline(),
    maySplitOnline: this.settings.canSplitOnlinePayment(),
  };
  /**
   * Taken from the receipt and not from the rows, so removing or adding rows doesn't change which
   * methods are allowed. Undefined when the receipt has no payments.
   */
  private readonly first = computed(() => this.receipt().pays[0]?.index);
  protected readonly problem = computed(() => brokenRule(this.rows(), this.first(), this.rules));
  protected readonly methods = computed(() =>
    addableMethods(this.rows(), allowedMethods(this.first(), this.rules)),
  );

  protected readonly amountOf = amountOf;
  protected readonly isOwed = isOwed;

  protected addPayRow(chooser: HTMLSelectElement): void {
    const method = this.methods().find(({ index }) => String(index) === chooser.value);
    // Emptied so that the same method can be chosen again after its row was removed: a select
    // reports no change when its value stays the same.
    chooser.value = '';
    if (method)
      this.rows.update((rows) => [...rows, { index: method.index, label: method.label, value: '' }]);
  }

  /**
   * Rows are told apart by the index of their method alone, here and in updatePayValue, so a
   * method may stand in only one row.
   */
  protected removePayRow({ index }: PayRow): void {
    this.rows.update((rows) => rows.filter((row) => row.index !== index));
  }

  protected updatePayValue({ index }: PayRow, value: string): void {
    this.rows.update((rows) => rows.map((row) => (row.index === index ? { ...row, value } : row)));
  }

  /**
   * Adds what is missing to what the row already has. With 60 and 10 typed for 100, filling the
   * second gives 10 + 30 = 40; with 60 and 50 it falls to 50 - 10 = 40.
   */
  protected fillRemaining(row: PayRow): void {
    this.updatePayValue(row, formatKeypadAmount(amountOf(row) + this.missing()));
  }

  protected async savePays(): Promise<void> {
    // Checked here as well as shown on the screen, so a second call during a save, a wrong sum or
    // a broken rule sends nothing.
    if (this.isSaving() || !this.isWhole() || this.problem()) return;
    this.isSaving.set(true);
    this.failure.set('');
    const { gelir_id } = this.receipt();
    // Fixed before the first wait, so the payments that are compared are also those that are sent,
    // even if a row changes meanwhile.
    const pays = correctedPays(this.rows(), this.total());
    try {
      // isAsKnown has set the message by then. The return still passes through finally, which ends
      // the saving state.
      if (!(await this.isAsKnown(pays))) return;
      const update = await this.reports.updateReceiptPays(gelir_id, pays);
      // No update counts as a failure, so the editor stays open with the rows as typed.
      if (!update) throw new Refusal();
      this.confirmed.emit(update);
      this.closed.emit();
    } catch (error) {
      // Only a refusal brings words meant for the person; any other error gets the general text.
      const reason = error instanceof Refusal ? error.message : '';
      this.failure.set(reason || this.translations.text('REPORTS.RECEIPT_DETAIL.UPDATE_FAILED'));
    } finally {
      this.isSaving.set(false);
    }
  }

  /** Shows what somebody else has saved meanwhile, before it is written over. What is not found can't be compared. */
  private async isAsKnown(wanted: readonly PayLine[]): Promise<boolean> {
    const now = await this.reports.fetchReceipt(this.receipt());
    // Payments that already equal the wanted ones pass too, for instance when an earlier attempt
    // was stored but its answer got lost.
    if (now && (isPaidAlike(now.pays, this.known()) || isPaidAlike(now.pays, wanted))) return true;
    // This also resets the rows to the stored payments. The next save compares with these, so a
    // person who has seen them can then write over them.
    if (now) this.known.set(now.pays);
    const name = now?.pays_updated_by || '—';
    const reason = now ? 'CORRECTED_ELSEWHERE' : 'NOT_FOUND';
    this.failure.set(this.translations.text(`REPORTS.RECEIPT_DETAIL.${reason}`, { name }));
    return false;
  }
}
