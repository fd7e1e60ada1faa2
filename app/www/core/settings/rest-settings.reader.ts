import { inject } from '@angular/core';
import { SECTOR_SETTING_KEY, normalizeSector } from '../languages/sectors';
import { isSet, recordOf, textOf } from '../records/server-record';
import { TokenStorageService } from '../session/token-storage.service';
import { CustomerDisplayMediaConfig, readCustomerDisplayMedia } from './customer-display-media';
import { OrderScreenConfig, normalizeOrderScreenConfig } from './order-screen-config';
import {
  IngenicoTerminal,
  PavoTerminal,
  isLocalPavoTerminal,
  isTabletDisabled,
  readIngenicoTerminals,
  readPavoTerminals,
} from './payment-terminals';
import { ReceiptPrinter, printerByName, readReceiptPrinters, receiptPrinter } from './receipt-printers';
import {
  BACKGROUND_PATTERNS,
  DEFAULT_FATURA_LIMIT,
  SALOON_OCCUPANCY_STYLES,
  TEXT_SIZES,
} from './setting-choices';
import { readChoice, readEither, readFlag, readWholeNumber, readWordedFlag } from './setting-values';

/**
 * What the business has decided, one question a line. A template, a `computed` or an effect that asks follows every
 * change, made here, in another window or on another till.
 */
export abstract class RestSettingsReader {
  protected readonly storage = inject(TokenStorageService);

  readBooleanSetting(key: string, whenMissing: boolean): boolean {
    return readFlag(this.setting(key), whenMissing);
  }

  // Customer checks and other receipts
  readonly shouldPrintReceiptItemNotes = this.flag('receipt_print_item_notes', true);
  readonly shouldPrintReceiptItemNotesBold = this.flag('receipt_print_item_notes_bold');
  readonly shouldPrintAdisyonItemsBig = this.flag('adisyon_items_big');
  readonly shouldShowAdisyonPosNo = this.flag('receipt_show_pos_no');
  readonly shouldPrintReceiptPaidItems = this.flag('receipt_print_paid_items');
  readonly shouldPrintBillOnClose = this.flag('print_close');
  readonly shouldPrintGunsonuProductSales = this.flag('gunsonu_urun_satis_raporu');
  readonly isReceiptPrintDisabled = this.flag('noprint');
  readonly shouldSkipCancelPrint = this.flag('iptal_print_cancel');
  readonly getCheckNoSize = () => readChoice(this.setting('receipt_cek_no_size'), TEXT_SIZES, 'normal');
  readonly getBillCheckNoSize = () => readChoice(this.setting('bill_cek_no_size'), TEXT_SIZES, 'normal');
  readonly getBillCopyCount = () => readWholeNumber(this.setting('how_many_bill'), 1, 10, 1);
  readonly getReceiptGeneralNotePosition = () =>
    readEither(this.setting('receipt_general_note_position'), 'top', 'bottom');
  readonly getBankQrUrl = () => textOf(this.setting('havale_qr_url'));

  // Kitchen tickets
  readonly getOrderTicketDeskPosition = () =>
    readEither(this.setting('order_ticket_desk_position'), 'left', 'right');
  readonly getOrderTicketDeskSize = () =>
    readChoice(this.setting('order_ticket_desk_size'), TEXT_SIZES, 'normal');
  readonly getOrderTicketNoPosition = () =>
    readEither(this.setting('order_ticket_no_position'), 'right', 'left');
  readonly shouldHideOrderTicketAdisyonNo = this.flag('order_ticket_hide_adisyon_no');
  readonly getOrderTicketItemSize = () =>
    readEither(this.setting('order_ticket_item_size'), 'normal', 'buyuk');
  readonly shouldPrintOrderTicketTopMargin = this.flag('order_ticket_top_margin');

  // Printers
  readonly getOrderReceiptPrinters = (): ReceiptPrinter[] =>
    readReceiptPrinters(this.setting('order_receipt_printers'));
  readonly getReceiptPrinterIp = () => receiptPrinter(this.getOrderReceiptPrinters())?.ip ?? null;
  readonly getPrinterIpByName = (name: string) =>
    printerByName(this.getOrderReceiptPrinters(), name)?.ip ?? null;
  readonly getFallbackPrinterName = () => textOf(this.setting('fallback_printer'));
  readonly getFallbackPrinterIp = () =>
    this.getPrinterIpByName(this.getFallbackPrinterName()) ?? this.getReceiptPrinterIp();

  // Order taking and the basket
  readonly shouldMergeSameBasketProduct = this.flag('sepet_ayni_urun_birlestir');
  readonly shouldHalveOnLastDecrease = this.flag('sepet_eksi_yarim');
  readonly shouldHideOrderScreenProductImages = this.flag('siparis_ekraninda_urun_resimlerini_gizle');
  readonly shouldHidePlaceholderForProductsWithoutImage = this.flag(
    'siparis_ekraninda_resimsiz_urun_placeholder_gizle',
  );
  readonly getAllowPriceChange = this.flag('siparis_fiyat_degistir', true);
  readonly getPriceChangeOnce = this.flag('urun_fiyat_bir_kere_degis');
  readonly getSaveBasketPricePermanent = this.flag('sepet_fiyat_kalici_kaydet');
  /** Whether the ingredients of a deleted dish go back on the shelf. */
  readonly shouldAskInventoryOnDelete = this.anySet('recete_silme_envanter');
  /** Whether women, men and children are counted apart. */
  readonly shouldAskKuverDetail = this.anySet('kuver_cinsiyet_detay');
  readonly shouldAskKuver = () => !this.isCosmetics() && this.readBooleanSetting('kuver_sor', true);
  /** Whoever has sent an order or closed a table types the PIN again. */
  readonly shouldLockAfterOrder = this.anySet('siparis_sonrasi_kilitle');
  readonly canAddItemsToOnlineOrder = this.flag('online_siparise_urun_ekle');
  /** Else the table of an order that its platform cancels waits for the staff. */
  readonly shouldClearCancelledOrders = this.flag('entegrasyon_otomatik_iptal', true);
  readonly shouldBlockDiscountWhenAdisyonHasIkramItem = this.flag(
    'adisyonda_ikram_urun_varsa_iskonto_engelle',
  );

  // What waits for a manager's approval
  readonly isCancelApprovalRequired = this.flag('cancel_send_notice');
  readonly isCariApprovalRequired = this.flag('cari_send_notice');
  readonly isPavoCancelApprovalRequired = this.flag('pavo_cancel_send_notice');

  // Payments
  readonly isNakitEnabled = this.flag('nakit', true);
  readonly getPrimaryPaymentSlot = () => this.slot('primary_payment_slot', 'nakit');
  readonly getSecondaryPaymentSlot = () => this.slot('secondary_payment_slot', 'kredi');
  readonly getFaturaLimit = () => {
    const limit = Number(this.setting('fatura_limit'));
    return Number.isFinite(limit) && limit > 0 ? limit : DEFAULT_FATURA_LIMIT;
  };

  // How the payments of a closed check may be corrected
  readonly shouldKeepWalkinsOffline = this.anySet('walkin_masalar_online_kapatilmasin');
  readonly shouldKeepEdenredOnline = this.anySet('deliveryhero_edenred_online_sadece_edenred_online');
  readonly canSplitOnlinePayment = this.anySet('online_masa_kapamasi_parcali_odeme', true);

  // Pavo terminals
  readonly isPavoEnabled = this.flag('pavo');
  readonly getPavoTerminals = (): PavoTerminal[] => readPavoTerminals(this.setting('pavo_terminals'));
  readonly hasGmpPavoTerminal = () => this.getPavoTerminals().some(isLocalPavoTerminal);
  readonly allPavoTerminalsAreCloud = () => this.getPavoTerminals().length > 0 && !this.hasGmpPavoTerminal();
  readonly shouldRouteCariPaymentToPavo = this.flag('pavo_cari_yonlendir');
  readonly getPavoCategoryPayments = () => recordOf(this.setting('pavo_category_payments')) ?? {};
  readonly getPavoUnitCode = () => textOf(this.setting('pavo_birim_kodu')).toUpperCase() || 'C62';

  // Ingenico terminals and the campus meal-right service
  readonly isIngenicoEnabled = () =>
    this.readBooleanSetting('ingenico', false) &&
    this.getIngenicoTerminals().length > 0 &&
    !isTabletDisabled();
  readonly getIngenicoTerminals = (): IngenicoTerminal[] =>
    readIngenicoTerminals(this.setting('ingenico_terminals'));
  readonly isKampoDirectPaymentEnabled = this.flag('kampo_direct_payment');
  readonly isKampoNewSystemEnabled = this.flag('kampo_yeni_sistem');
  readonly isKampoBalanceCodeEnabled = this.flag('kampo_bakiye_kodu');

  // Modules, pickup board and customer display
  readonly isMarketEnabled = this.flag('market');
  readonly isLoyaltyEnabled = this.flag('loyalty');
  /** Guests show the codes of the reservation platform here. */
  readonly isReztoranEnabled = () => readWordedFlag(this.setting('reztoran_entegrasyon'));
  readonly isOrderScreenModuleEnabled = this.flag('siparis_ekrani');
  readonly getOrderScreenConfig = (): OrderScreenConfig =>
    normalizeOrderScreenConfig(this.setting('order_screen'));
  readonly isDogrudanSatisEnabled = () =>
    this.isOrderScreenModuleEnabled() && this.getOrderScreenConfig().dogrudanSatis;
  readonly isCosmetics = () => normalizeSector(this.setting(SECTOR_SETTING_KEY)) === 'cosmetics_store';
  readonly isOrderScreenHidden = () => this.isCosmetics() && !this.isOrderScreenModuleEnabled();
  readonly getCustomerDisplayMedia = (): CustomerDisplayMediaConfig =>
    readCustomerDisplayMedia(this.setting('customer_display'));

  // Floor screens, staff and the business
  readonly getBackgroundPattern = () =>
    readChoice(this.setting('ui_background_pattern'), BACKGROUND_PATTERNS, 'restaurant');
  readonly getSaloonOccupancyStyle = () =>
    readChoice(this.setting('ui_saloon_occupancy'), SALOON_OCCUPANCY_STYLES, 'line');
  /** Unlike every other switch, only a plain false turns this one off. */
  readonly getSaloonOnlineWindow = () => this.setting('ui_saloon_online_window') !== false;
  readonly shouldHideClosedDeskNotifications = this.flag('close_desk_delete_noti');
  readonly shouldAutoUnlockPersonnelPin = this.flag('personnel_pin_auto_unlock');
  readonly getRestName = () => textOf(this.storage.getRest()?.name);

  private setting(key: string): unknown {
    return this.storage.getRest()?.settings?.[key];
  }

  private flag(key: string, whenMissing = false): () => boolean {
    return () => this.readBooleanSetting(key, whenMissing);
  }

  /** Off only when it says so, as the preferences show it: some devices have written these in words. */
  private anySet(key: string, whenMissing = false): () => boolean {
    return () => isSet(this.setting(key) ?? whenMissing);
  }

  private slot(key: string, otherwise: string): string {
    const slot = this.setting(key);
    return typeof slot === 'string' && slot ? slot : otherwise;
  }
}
