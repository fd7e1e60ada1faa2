import { Injectable, computed, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { formatAppNumber } from '../../core/formats/app-number';
import { roundMoney } from '../../core/formats/round-money';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { TableService, ofVisit } from '../../tables/desks/table.service';
import { IngenicoInvoice } from './ingenico-invoice';
import { InvoiceInfo } from './invoice-info';
import { formatTaxNumber } from './tax-number';

/**
 * For whom the open desk's next payment on a terminal is invoiced. A payment takes the invoice once, right after it was
 * asked for here: the desk goes on meanwhile.
 */
@Injectable({ providedIn: 'root' })
export class ArmedInvoice {
  private readonly settings = inject(RestSettingsService);
  private readonly tables = inject(TableService);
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

  /** Before a sale on a Pavo terminal: false when it needs an invoice and the person gave none. */
  async ensureInvoiceForFaturaLimit(amount: number, { accountId = '' } = {}): Promise<boolean> {
    if (accountId || this.pavo() || !this.needsInvoice(amount)) return true;
    return this.refuse();
  }

  /** The same before a sale on an Ingenico device. */
  async ensureIngenicoInvoiceForLimit(amount: number): Promise<boolean> {
    if (this.ingenico() || !this.needsInvoice(amount)) return true;
    return this.refuse();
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

  private needsInvoice(amount: number): boolean {
    return roundMoney(amount) >= this.settings.getFaturaLimit();
  }

  private refuse(): false {
    const limit = formatAppNumber(this.settings.getFaturaLimit());
    this.toasts.error('ORDERS_V2.INVOICE_MODAL.LIMIT_CANCELLED', { limit });
    return false;
  }
}
