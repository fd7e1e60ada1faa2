import { methodOf } from '../../checks/payment-methods';
import { IngenicoDeviceResult } from './device-result';
import { bankRefusalText, plain } from './open-receipt';

/**
 * What the errors of a fiscal device mean, as its maker words them. For any other code the device's
 * own description is shown with the number.
 */
const FISCAL_ERRORS: Readonly<Record<number, string>> = {
  1: 'İşleme İzin Verilmedi.',
  2: 'Zaman Aşımı.',
  4: 'Işlem Kullanıcı Tarafından Sonlandırıldı.',
  8: 'Eku de Sorun Oluştu.',
  16: 'İşlem Devam Ediyor.',
  32: 'Kağıt Bitti.',
  2000: 'Kur Oranları Bulunamadı.',
  2008: 'Kullanılmıyor (cihaz bu kodu üretmemeli).',
  2010: 'KDV Oranı Bulunamadı.',
  2011: 'Fiş Limiti Aşıldı.',
  2013: 'Nakit Ödeme Limiti Aşıldı.',
  2015: 'İşlemi Yapabilmek İçin Önce GIB e Bağlanılmalı.',
  2017: 'Kullanılmıyor (cihaz bu kodu üretmemeli).',
  2027: 'Kullanılmıyor (cihaz bu kodu üretmemeli).',
  2060: 'Ödeme Kabul Edilmedi.',
  2090: 'Kullanılmıyor (cihaz bu kodu üretmemeli).',
  2130: 'Son işlem kredi kartı ile yapılır ve başarısız olur ise fiş kapanamıyor. Son işlem nakit olmak zorunda.',
  2200: 'GIB Kök Sertifikası Bulunamadı.',
  2221: 'Dosya Açma Hatası.',
  2230: 'GMP Protokol Hatası.',
  2303: 'Tanımsız OKC Sicil No.',
  2322: 'NACK Hatası.',
  2357: 'GMP3 Ödeme iptal edilemez.',
  2358: 'Fiş başlatılmamış.',
  2402: 'Bilinmeyen kısım (departman). ÖKC kısım tanımlarını kontrol edin.',
  2512: 'Ödeme tipi uyuşmazlığı.',
  2520: 'Terminal tarih/saat bilgisi geçersiz.',
  2530: 'Ödeme uygulaması seçilmedi.',
  3000: 'Boş anahtar yuvası yok.',
  5000: 'Tanımsız hata kodu.',
  5001: 'İşlem hatası.',
  5063: 'Satışa izin verilmedi.',
  5207: 'Satış işlemi kapalı durumda.',
  5208: 'Cihaz geçici kapalı durumda.',
  5594: 'Gün geçişi yapılması gerekiyor.',
  5669: 'Kasiyer Şifresi hatalı.',
  5671: 'Banka iptal işlemi başarısız.',
  5732: 'Kağıt bitti.',
  5809: 'Ödeme uygulaması bulunamadı.',
  61440: 'ÖKC kablosu bağlı değil.',
  61441: 'ÖKC Data Hatası.',
  61442: 'POS Data Hatası.',
  61443: 'Kağıt bitti. Lütfen yeni rulo takın.',
  61462: 'Dosya Açma Hatası.',
  61470: 'NACK Hatası.',
  61496: "Ön Printera gönderilen datanın boyutu 2000 byte'i geçemez.",
  61503: 'ÖKC meşgul (yanıt zaman aşımı). Cihaz ekranındaki işlemi kontrol edin.',
  61504: 'NOT SUPPORTED.',
};

const PAPER_OUT_CODES = [32, 61443, 5732];
/** It works on something that was started on its own screen. */
const DEVICE_BUSY_CODES = [61503];

/**
 * The bridge lost its device, or its patience: what the device was doing it may have ended alone. From 61440 on stand the
 * errors of the cable and the data link.
 */
const isLinkError = (code: number): boolean => [2, 16].includes(code) || (code >= 61440 && code < 61496);

export const isPaperOutCode = (code: unknown): boolean => PAPER_OUT_CODES.includes(Number(code));
export const isDeviceBusyCode = (code: unknown): boolean => DEVICE_BUSY_CODES.includes(Number(code));
/** After such an error nobody knows whether money was taken. */
export const provesNothing = (code: unknown): boolean =>
  isDeviceBusyCode(code) || (isLinkError(Number(code)) && !isPaperOutCode(code));
/** It can pay the rest of a receipt that meal cards have begun. */
export const isFoodPaymentMethod = (index: unknown): boolean => !methodOf(index)?.notOnMealReceipts;

/** '' for a code that says nothing. */
export const fiscalErrorMessage = (code: unknown): string => FISCAL_ERRORS[Number(code)] ?? '';

/** Why the device did not do it: what the bank said comes first. '' when nobody gives a reason. */
export function describeDeviceFailure(
  { errcode, err_desc }: Pick<IngenicoDeviceResult, 'errcode' | 'err_desc'>,
  receipt?: unknown,
): string {
  const text = bankRefusalText(receipt) || fiscalErrorMessage(errcode) || plain(err_desc);
  return text && errcode ? `${text.replace(/\.$/, '')} (hata kodu: ${errcode})` : text;
}
