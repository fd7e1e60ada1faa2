import { Injectable, computed, inject } from '@angular/core';
import { CheckTotals } from '../../basket/check-totals';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { formatAppNumber } from '../../core/formats/app-number';
import { roundMoney } from '../../core/formats/round-money';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService, ofVisit } from '../../tables/desks/table.service';
import { IngenicoInvoice } from './ingenico-invoice';
import { IngenicoInvoiceModalComponent } from './ingenico-invoice-modal.component';
import { InvoiceInfo } from './invoice-info';
import { InvoiceInfoModalComponent } from './invoice-info-modal.component';
import { formatTaxNumber } from './tax-number';

/**
 * For whom the open desk's next payment on a terminal is invoiced. A payment takes the invoice once, right after it was
 * asked for here: the desk goes on meanwhile.
 */
@Injectable({ providedIn: 'root' })
export class ArmedInvoice {
  private readonly settings = inject(RestSettingsService);
  private readonly tables = inject(TableService);
  private readonly totals = inject(CheckTotals);
  private readonly dialogs = inject(Dialogs);
  private readonly toasts = inject(OrderToasts);

  private readonly pavo = ofVisit<InvoiceInfo | null>(null);
  private readonly ingenico = ofVisit<IngenicoInvoice | null>(null);

  readonly pendingInvoice = this.pavo.asReadonly();
  readonly pendingIngenicoInvoice = this.ingenico.asReadonly();

  /** Whom the payment window names; null without an invoice. */
  readonly buyer = computed(() => {
    const [pavo, ingenico] = [this.pavo(), this.ingenico()];
    if (pavo) return pavo.unvan;
    return ingenico && (ingenico.name || formatTaxNumber(ingenico.vkNo ?? ingenico.tckNo));
  });

  /** There is a terminal that could issue one. Asked anew each time: this device may have left the terminals to others. */
  isOffered(): boolean {
    return this.settings.isPavoEnabled() || this.settings.isIngenicoEnabled();
  }

  /** Takes in for whom the open desk's next payment on a terminal is invoiced, or changes it. */
  async openInvoiceModal(): Promise<void> {
    if (!this.tables.getSelectedTable() || !this.isOffered()) return;
    const total = this.totals.remainingTotal();
    if (!this.settings.isPavoEnabled()) return this.openIngenicoInvoiceModal(total);
    const existing = this.pavo();
    const answer = await this.dialogs.open(InvoiceInfoModalComponent, { existing, total, isRequired: false });
    if (!answer) return;
    this.pavo.set(answer.invoice);
    if (answer.invoice) this.toasts.success('ORDERS_V2.INVOICE_MODAL.ARMED');
  }

  /**
   * Before a sale on a Pavo terminal: asks for an invoice where its sum needs one. False when the person gave none; who
   * buys on account is known already.
   */
  async ensureInvoiceForFaturaLimit(amount: number, { accountId = '' } = {}): Promise<boolean> {
    if (accountId || this.pavo() || !this.needsInvoice(amount)) return true;
    const inputs = { existing: null, total: amount, isRequired: true };
    const answer = await this.dialogs.open(InvoiceInfoModalComponent, inputs);
    this.pavo.set(answer?.invoice ?? null);
    return !!answer?.invoice || this.refuse();
  }

  /** The same before a sale on an Ingenico device. */
  async ensureIngenicoInvoiceForLimit(amount: number): Promise<boolean> {
    if (this.ingenico() || !this.needsInvoice(amount)) return true;
    const inputs = { existing: null, total: amount, isRequired: true };
    const answer = await this.dialogs.open(IngenicoInvoiceModalComponent, inputs);
    this.ingenico.set(answer?.invoice ?? null);
    return !!answer?.invoice || this.refuse();
  }

  /** The buyer has no right to an e-Fatura, as only the terminal could tell. */
  withoutEFatura(): void {
    this.pavo.update((invoice) => invoice && { ...invoice, is_efatura_merchant: false });
  }

  /** A terminal has taken the money for this desk; the next payment is somebody else's. */
  clear({ _id }: Desk): void {
    if (this.tables.getSelectedTable()?._id !== _id) return;
    this.pavo.set(null);
    this.ingenico.set(null);
  }

  private async openIngenicoInvoiceModal(total: number): Promise<void> {
    const existing = this.ingenico();
    const answer = await this.dialogs.open(IngenicoInvoiceModalComponent, {
      existing,
      total,
      isRequired: false,
    });
    if (!answer) return;
    this.ingenico.set(answer.invoice);
    if (answer.invoice) this.toasts.success('ORDERS_V2.INGENICO_INVOICE.ARMED');
  }

  /** Says so, too: the window that follows was not asked for. */
  private needsInvoice(amount: number): boolean {
    const isNeeded = roundMoney(amount) >= this.settings.getFaturaLimit();
    if (isNeeded) this.toasts.always.info('ORDERS_V2.INVOICE_MODAL.LIMIT_REQUIRED', { limit: this.limit() });
    return isNeeded;
  }

  private refuse(): false {
    this.toasts.error('ORDERS_V2.INVOICE_MODAL.LIMIT_CANCELLED', { limit: this.limit() });
    return false;
  }

  private limit(): string {
    return formatAppNumber(this.settings.getFaturaLimit());
  }
}
