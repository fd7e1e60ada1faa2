/*
 * Shows one closed check and starts what can be done to it: giving its money back, refunding a
 * campus purse, or correcting its payments. What is shown is computed from the `receipt` input and
 * from the progress kept in `SaleCancelling`, which outlives the window. Cancelling and correcting
 * both end by telling `ReportFigures`, while a changed payment is also emitted to the parent.
 * Closing the window clears old failures but leaves a running cancellation alone.
 */
import {
  ChangeDetectionStrategy,
  Component,
  OnDestroy,
  computed,
  inject,
  input,
  output,
} from '@angular/core';
import { readableNote } from '../../checks/readable-note';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { AppPercentPipe } from '../../core/formats/app-percent.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { Dialogs } from '../../shell/window/dialogs';
import { WindowComponent } from '../../shell/window/window.component';
import { durationOf } from '../day-range';
import { PaymentNamePipe } from '../payment-name.pipe';
import { isCancelled } from '../receipt-amount';
import { ReportFigures } from '../report-figures';
import { ReportReceipt, ReportReceiptItem } from '../report-receipt';
import { PaysUpdate } from '../report-records';
import { ReceiptBadgesComponent } from '../tabs/receipt-badges.component';
import { PaysEditorComponent } from './pays-editor.component';
import { SaleCancelling, purseOf } from './sale-cancelling';

/** One closed check with its lines, its times and its payments, which may be corrected or given back from here. */
@Component({
  selector: 'app-receipt-detail-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppDatePipe,
    AppNumberPipe,
    AppPercentPipe,
    CloseButtonComponent,
    LineIconComponent,
    PaymentNamePipe,
    ReceiptBadgesComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './receipt-window.component.html',
  styleUrls: ['../tabs/payment-colours.css', './receipt-window.component.css'],
})
export class ReceiptWindowComponent implements OnDestroy {
  private readonly permissions = inject(PermissionService);
  private readonly cancelling = inject(SaleCancelling);
  private readonly figures = inject(ReportFigures);
  private readonly dialogs = inject(Dialogs);

  /**
   * Its `gelir_id` is the key under which the progress of a cancellation is found, also when the
   * window is opened again.
   */
  readonly receipt = input.required<ReportReceipt>();
  /** The business files its checks electronically. */
  readonly showEAdisyon = input(false);
  readonly isSendingEAdisyon = input(false);
  readonly eAdisyon = output<void>();
  readonly paysUpdated = output<PaysUpdate>();
  readonly closed = output<void>();

  /**
   * `stateOf` reads a signal, so each step of the service shows here without any event, even one
   * started from an earlier window.
   */
  protected readonly progress = computed(() => this.cancelling.stateOf(this.receipt().gelir_id));
  protected readonly canCancel = computed(() => this.cancelling.canCancel(this.receipt()));
  protected readonly isCancelled = computed(() => isCancelled(this.receipt()));
  protected readonly purse = computed(() => purseOf(this.receipt()));
  protected readonly duration = computed(() =>
    durationOf(this.receipt().opened_at, this.receipt().closed_at),
  );
  /**
   * Counts all rows alike, including what is owed; a check without payments gives 0.
   */
  protected readonly paid = computed(() => this.receipt().pays.reduce((sum, { amount }) => sum + amount, 0));

  /** A device's own record can't be corrected here, and neither can a debt. */
  protected readonly canEdit = computed(() => {
    // The last three are tested for being there at all, so even an empty object such as `gmp: {}`
    // rules out editing.
    const { cari, has_tsm, pavo_payment, gmp } = this.receipt();
    // Both rights are needed: seeing closed checks alone does not allow correcting them.
    const mayEdit =
      this.permissions.can('rapor_kapanan_adisyonlar') && this.permissions.can('odeme_bicimi_duzenleme');
    return mayEdit && !cari && !has_tsm && !pavo_payment && !gmp;
  });

  /** Extras have lines of their own, with their prices. */
  protected readonly noteOf = ({ note, eklenenler }: ReportReceiptItem) =>
    readableNote(note, eklenenler.length ? 'Eklenecekler' : undefined);

  /**
   * Steps that are running or done stay, so a window opened again still shows them and a running
   * sale can't be started twice.
   */
  ngOnDestroy(): void {
    this.cancelling.forgetFailures(this.receipt().gelir_id);
  }

  protected async cancelSale(): Promise<void> {
    // Resolves after a no or a refusal as well, so the figures are told whatever came of it. The
    // outcome itself is read from `progress`.
    await this.cancelling.cancel(this.receipt());
    await this.figures.corrected();
  }

  protected refund(): void {
    // Not waited for: success and failure both arrive through `progress`.
    void this.cancelling.refund(this.receipt());
  }

  protected async editPays(): Promise<void> {
    const update = await this.dialogs.open(PaysEditorComponent, { receipt: this.receipt() });
    // Nothing comes back when the editor is left without saving; then neither the parent nor the
    // figures hear of it.
    if (!update) return;
    // The parent gets the new payments before the figures are awaited, so it need not wait for
    // them.
    this.paysUpdated.emit(update);
    await this.figures.corrected();
  }
}
