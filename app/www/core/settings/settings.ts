import { SECTOR_SETTING_KEY, normalizeSector } from '../languages/sectors';
import { recordOf, textOf } from '../records/server-record';
import { readCustomerDisplayMedia } from './customer-display-media';
import { normalizeOrderScreenConfig } from './order-screen-config';
import { readIngenicoTerminals, readPavoTerminals } from './payment-terminals';
import { readReceiptPrinters } from './receipt-printers';
import { anySet, choice, count, either, flag, onlyTrue, setting, text, unlessFalse, worded } from './setting';
import { readTimeZone } from './setting-values';
import {
  BACKGROUND_PATTERNS,
  DEFAULT_FATURA_LIMIT,
  SALOON_OCCUPANCY_STYLES,
  TEXT_SIZES,
} from './setting-choices';

/**
 * What a business can decide and the pages obey, a row each: the question that they ask `RestSettingsService`, and the setting
 * that answers it, with its key, how a stored value is read, and what is usual. The preferences page shows what these rows say.
 */
export const SETTINGS = {
  // Customer checks and other receipts
  shouldPrintReceiptItemNotes: flag('receipt_print_item_notes', true),
  shouldPrintReceiptItemNotesBold: flag('receipt_print_item_notes_bold'),
  shouldPrintAdisyonItemsBig: flag('adisyon_items_big'),
  shouldShowAdisyonPosNo: flag('receipt_show_pos_no'),
  shouldPrintReceiptPaidItems: flag('receipt_print_paid_items'),
  shouldPrintBillOnClose: flag('print_close'),
  getDayEndZone: setting('gunsonu_timezone', readTimeZone),
  shouldPrintGunsonuProductSales: flag('gunsonu_urun_satis_raporu'),
  isReceiptPrintDisabled: flag('noprint'),
  shouldSkipCancelPrint: flag('iptal_print_cancel'),
  getCheckNoSize: choice('receipt_cek_no_size', TEXT_SIZES),
  getBillCheckNoSize: choice('bill_cek_no_size', TEXT_SIZES),
  getBillCopyCount: count('how_many_bill', 1, 10),
  getReceiptGeneralNotePosition: either('receipt_general_note_position', 'bottom', 'top'),
  shouldNameTrendyol: flag('trendyol_adisyonda_belirt'),
  getBankQrUrl: text('havale_qr_url'),

  // Kitchen tickets
  getOrderTicketDeskPosition: either('order_ticket_desk_position', 'right', 'left'),
  getOrderTicketDeskSize: choice('order_ticket_desk_size', TEXT_SIZES),
  getOrderTicketNoPosition: either('order_ticket_no_position', 'left', 'right'),
  shouldHideOrderTicketAdisyonNo: flag('order_ticket_hide_adisyon_no'),
  getOrderTicketItemSize: either('order_ticket_item_size', 'buyuk', 'normal'),
  shouldPrintOrderTicketTopMargin: flag('order_ticket_top_margin'),

  // Printers
  getOrderReceiptPrinters: setting('order_receipt_printers', readReceiptPrinters),
  getFallbackPrinterName: text('fallback_printer'),

  // Order taking and the basket
  shouldMergeSameBasketProduct: flag('sepet_ayni_urun_birlestir'),
  shouldHalveOnLastDecrease: flag('sepet_eksi_yarim'),
  shouldHideOrderScreenProductImages: flag('siparis_ekraninda_urun_resimlerini_gizle'),
  shouldHidePlaceholderForProductsWithoutImage: flag('siparis_ekraninda_resimsiz_urun_placeholder_gizle'),
  /** The server puts them into the menus. */
  areFavouritesAlwaysShown: anySet('favori_urunler_hep_gozuksun'),
  getAllowPriceChange: flag('siparis_fiyat_degistir', true),
  getPriceChangeOnce: flag('urun_fiyat_bir_kere_degis'),
  getSaveBasketPricePermanent: flag('sepet_fiyat_kalici_kaydet'),
  /** Whether the ingredients of a deleted dish go back on the shelf. */
  shouldAskInventoryOnDelete: anySet('recete_silme_envanter'),
  /** Where tables are covered at all: see `shouldAskKuver`. */
  isKuverAsked: flag('kuver_sor', true),
  /** Whether women, men and children are counted apart. */
  shouldAskKuverDetail: anySet('kuver_cinsiyet_detay'),
  /** Whoever has sent an order or closed a table types the PIN again. */
  shouldLockAfterOrder: anySet('siparis_sonrasi_kilitle'),
  canAddItemsToOnlineOrder: flag('online_siparise_urun_ekle'),
  /** Else the table of an order that its platform cancels waits for the staff. */
  shouldClearCancelledOrders: flag('entegrasyon_otomatik_iptal', true),
  shouldBlockDiscountWhenAdisyonHasIkramItem: flag('adisyonda_ikram_urun_varsa_iskonto_engelle'),
  shouldConfirmMove: flag('masa_tasinirken_emin_misin'),
  /** Whoever has their bill stays where they sit. */
  shouldKeepPrintedDesks: flag('desk_print_no_move'),

  // What waits for a manager's approval
  isCancelApprovalRequired: flag('cancel_send_notice'),
  isCariApprovalRequired: flag('cari_send_notice'),
  isPavoCancelApprovalRequired: flag('pavo_cancel_send_notice'),

  // Payments
  isNakitEnabled: flag('nakit', true),
  getPrimaryPaymentSlot: setting('primary_payment_slot', (stored) => slotOf(stored, 'nakit')),
  getSecondaryPaymentSlot: setting('secondary_payment_slot', (stored) => slotOf(stored, 'kredi')),
  getFaturaLimit: setting('fatura_limit', (stored) => {
    const limit = Number(stored);
    return Number.isFinite(limit) && limit > 0 ? limit : DEFAULT_FATURA_LIMIT;
  }),

  // How the payments of a closed check may be corrected
  shouldKeepWalkinsOffline: anySet('walkin_masalar_online_kapatilmasin'),
  shouldKeepEdenredOnline: anySet('deliveryhero_edenred_online_sadece_edenred_online'),
  canSplitOnlinePayment: anySet('online_masa_kapamasi_parcali_odeme', true),

  // Pavo terminals
  isPavoEnabled: flag('pavo'),
  getPavoTerminals: setting('pavo_terminals', readPavoTerminals),
  shouldRouteCariPaymentToPavo: flag('pavo_cari_yonlendir'),
  /** For platforms that have no terminal of their own choice. */
  shouldPrintOnlineReceipts: onlyTrue('online_otomatik_pavo_fis'),
  getPavoCategoryPayments: setting('pavo_category_payments', (stored) => recordOf(stored) ?? {}),
  getPavoUnitCode: setting('pavo_birim_kodu', (stored) => textOf(stored).toUpperCase() || 'C62'),

  // Ingenico terminals and the campus meal-right service
  /** Whether this device takes part is asked with `isIngenicoEnabled`. */
  hasIngenico: flag('ingenico'),
  getIngenicoTerminals: setting('ingenico_terminals', readIngenicoTerminals),
  isKampoDirectPaymentEnabled: flag('kampo_direct_payment'),
  isKampoNewSystemEnabled: flag('kampo_yeni_sistem'),
  isKampoBalanceCodeEnabled: flag('kampo_bakiye_kodu'),

  // Modules, pickup board and customer display
  isMarketEnabled: flag('market'),
  isTicariOneEnabled: flag('ticari_one_entegrasyon'),
  isLoyaltyEnabled: flag('loyalty'),
  /** Guests show the codes of the reservation platform here. */
  isReztoranEnabled: worded('reztoran_entegrasyon'),
  isOrderScreenModuleEnabled: flag('siparis_ekrani'),
  getOrderScreenConfig: setting('order_screen', normalizeOrderScreenConfig),
  getCustomerDisplayMedia: setting('customer_display', readCustomerDisplayMedia),

  // Floor screens, staff and the business
  getSector: setting(SECTOR_SETTING_KEY, normalizeSector),
  getBackgroundPattern: choice('ui_background_pattern', BACKGROUND_PATTERNS, 'restaurant'),
  getSaloonOccupancyStyle: choice('ui_saloon_occupancy', SALOON_OCCUPANCY_STYLES, 'line'),
  getSaloonOnlineWindow: unlessFalse('ui_saloon_online_window'),
  shouldHideClosedDeskNotifications: flag('close_desk_delete_noti'),
  shouldAutoUnlockPersonnelPin: flag('personnel_pin_auto_unlock'),
};

const slotOf = (stored: unknown, usual: string): string =>
  typeof stored === 'string' && stored ? stored : usual;
