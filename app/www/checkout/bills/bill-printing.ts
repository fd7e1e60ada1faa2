import { Injectable, inject } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { OrderToasts } from '../../basket/order-toasts';
import { isActive } from '../../checks/adisyon-item';
import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { discountBreakdown } from '../../checks/discount';
import { PaymentsRecord } from '../../checks/payments-record';
import { isDemoId } from '../../core/demo/demo-mode';
import { EventsApiService } from '../../core/events/events-api.service';
import { Translations } from '../../core/languages/translations';
import { PermissionService } from '../../core/permissions/permission.service';
import { recordOf, textOf } from '../../core/records/server-record';
import { silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { ReceiptPrintData, ReceiptPrinterService } from '../../devices/printing';
import { OrderSending } from '../../sending/order-sending';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { DeskLockService } from '../../tables/desks/desk-lock.service';
import { PLATFORM_DESKS } from '../../tables/desks/platform-desks';
import { TableService } from '../../tables/desks/table.service';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { OrdersAfterDiscount } from '../sale/orders-after-discount';
import { PavoCheckPush } from '../pavo/pavo-check-push';
import type { SalePermit } from '../sale/sale-guard';
import { deskBill, paidItems } from './desk-bill';
import { receiptOnlineOrder } from './platform-receipt';

/** Nobody stands at the till for longer because of what was paid before. */
const PAYMENTS_WAIT_MS = 4_000;

/** The check that the guest gets: before she pays, and once more when the business wants it, after. */
@Injectable({ providedIn: 'root' })
export class BillPrinting {
  private readonly settings = inject(RestSettingsService);
  private readonly events = inject(EventsApiService);
  private readonly permissions = inject(PermissionService);
  private readonly printer = inject(ReceiptPrinterService);
  private readonly tables = inject(TableService);
  private readonly locks = inject(DeskLockService);
  private readonly platforms = inject(PLATFORM_DESKS);
  private readonly saloons = inject(SaloonService);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly basket = inject(BasketService);
  private readonly sending = inject(OrderSending);
  private readonly push = inject(PavoCheckPush);
  private readonly laterOrders = inject(OrdersAfterDiscount);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);

  /**
   * The "Receipt" button: sends what is new, prints the check, and answers whether it is on the table, so that the desk can
   * be left as printed.
   */
  async printTest({ _id }: Desk): Promise<boolean> {
    if (isDemoId(_id)) {
      this.toasts.info('THEME_EDITOR.DEMO_BLOCKED');
      return false;
    }
    if (this.settings.isReceiptPrintDisabled()) return false;
    if (!this.permissions.can('adisyon_cikarma')) return this.refuse('COMMON.NO_PERMISSION');
    const desk = this.tables.getSelectedTable();
    if (!desk) return this.refuse('ORDERS_V2.ALERTS.NO_DESK');
    const outcome = await this.sending.send(desk);
    if (outcome === 'kept') {
      // The order may have arrived without its discount, and the person knows that.
      const isUnsent = this.basket.unsentItems().length > 0;
      return isUnsent && this.refuse('ORDERS_V2.ALERTS.ORDER_SUBMIT_FAILED');
    }
    // The person knows that nobody knows.
    if (outcome === 'unknown') return false;
    const payments = this.deskChanges.getDeskPayments(_id, PAYMENTS_WAIT_MS).catch(() => null);
    const now = await this.tables.getTable(_id, silently).catch(() => null);
    if (!now) return this.refuse('ERRORS.NETWORK');
    // Its guests may have paid at another till, or by phone.
    if (!now.adisyon.items.some(isActive)) {
      this.toasts.always.warning('ORDERS_V2.ALERTS.RECEIPT_CLOSED_MEANWHILE', { desk: now.name });
      return false;
    }
    // While somebody reads the question, guests may go on ordering.
    if (this.laterOrders.isDue(now)) return (await this.laterOrders.mayGoOn(now)) && this.printTest(now);
    await this.laterOrders.tellOtherTills(now);
    const isPushed = this.push.push(desk);
    if (!(await this.print(this.build(now, await payments)))) return false;
    this.locks.billPrinted(now);
    this.toasts.success('ORDERS_V2.ALERTS.RECEIPT_PRINTED');
    // Whoever is still asked for a terminal would lose the question with the screen.
    await isPushed;
    return true;
  }

  /** For a desk that is open at no till. Answers whether its check is printed. */
  async printCheck(desk: Desk): Promise<boolean> {
    return (await this.laterOrders.mayGoOn(desk)) && this.print(this.build(desk, null));
  }

  /** What the closing bill says about money that was taken before; null when the business wants no such bill. */
  async paymentsBefore({ _id }: Pick<Desk, '_id'>): Promise<PaymentsRecord | null> {
    if (!this.settings.shouldPrintBillOnClose()) return null;
    return this.deskChanges.getDeskPayments(_id, PAYMENTS_WAIT_MS).catch(() => null);
  }

  /**
   * The bill of a desk that is about to be paid, made from the reading right before the money: a paid desk has no lines any
   * more. Null when the business wants none, or when nothing stands on it.
   */
  prepareClosingBill(desk: Desk, payments: PaymentsRecord | null): Uint8Array | null {
    const isWanted = this.settings.shouldPrintBillOnClose() && desk.adisyon.items.some(isActive);
    return isWanted ? this.build(desk, payments) : null;
  }

  build(desk: Desk, payments: PaymentsRecord | null): Uint8Array {
    return this.printer.check(this.paperOf(desk, payments));
  }

  /** All that the bill of a desk says. */
  paperOf(desk: Desk, payments: PaymentsRecord | null): ReceiptPrintData {
    const { settings } = this;
    const hasPaidItems = settings.shouldPrintReceiptPaidItems();
    const sameProductMerge = settings.shouldMergeSameBasketProduct();
    const isTrendyolNamed = settings.shouldNameTrendyol();
    const known = this.platforms.orderOf(desk);
    const onlineOrder = receiptOnlineOrder(desk, isTrendyolNamed, known);
    const { collectedAtDoor: toCollect } = checkTotals(desk.adisyon);
    return {
      ...deskBill(desk, payments, { sameProductMerge, hasPaidItems }),
      userName: this.events.resolveUserName(),
      discountLines: discountBreakdown(
        desk.adisyon.discount,
        this.translations.text('ORDERS_PAVO.KAMPO_YENI.PERSONEL'),
      ),
      revenueCenterName: this.roomOf(desk) || onlineOrder?.platform,
      tsmNo: settings.shouldShowAdisyonPosNo()
        ? textOf(desk['tsm_no']) || textOf(desk.adisyon['tsm_no'])
        : undefined,
      checkNoSize: settings.getBillCheckNoSize(),
      paidItems: hasPaidItems ? paidItems(payments) : undefined,
      itemsBig: settings.shouldPrintAdisyonItemsBig(),
      onlineOrder: onlineOrder && { ...onlineOrder, isPaidOnline: !toCollect, toCollect },
    };
  }

  /** The closing bill comes once the payment is booked, also where the server says so only after people have read otherwise. */
  printPaid(bill: Uint8Array | null, { late }: SalePermit, isBooked: boolean): void {
    if (isBooked) void this.print(bill);
    else void late.promise.then(() => this.print(bill));
  }

  /** Every copy on the printer at the till. A bill that does not print never holds up a payment. */
  async print(bill: Uint8Array | null): Promise<boolean> {
    if (!bill) return false;
    if (!this.printer.isThere()) return this.refuse('ORDERS_V2.ALERTS.RECEIPT_NO_PRINTER_IP');
    try {
      await this.printer.print(bill, this.printer.billCopies);
      return true;
    } catch (error) {
      console.error('[KapanisAdisyonu] yazdırılamadı', error);
      return this.refuse('ORDERS_V2.ALERTS.PRINT_ERROR', { message: (error as Error).message });
    }
  }

  private roomOf(desk: Desk): string {
    const { saloons, selectedSaloon } = this.saloons;
    const room = desk.room_id ? saloons().find(({ _id }) => _id === desk.room_id) : selectedSaloon();
    return textOf(recordOf(desk['room'])?.['name']) || (room?.name ?? '');
  }

  private refuse(text: string, params?: Record<string, string>): false {
    this.toasts.always.error(text, params);
    return false;
  }
}
