/*
 * Makes staff records in which the rights lie flat beside name and pass, one boolean for each
 * permission key. The list of keys is both the full set that a record carries and the default for
 * what is granted.
 */
import type { Staff } from './records.ts';

const permissions = [
  ...['siparis_girme', 'adisyon_cikarma', 'urun_silme', 'urun_ikram', 'siparis_price_change', 'ilaveler'],
  ...['onden', 'mars', 'bekle', 'tasima', 'tasima_urun', 'masa_kapama', 'masa_duzenle', 'yeni_masa'],
  ...['masa_gri_kalinca_duzelt', 'masa_cari_kapama', 'iskonto', 'iskonto_5', 'iskonto_10', 'iskonto_20'],
  ...['iskonto_diplomat', 'iskonto_fiyat', 'iskonto_yuzde', 'servis_ucreti_ekleme', 'servis_ucreti_silme'],
  ...['gelirler', 'giderler', 'kasa_aktarma', 'gunsonu_al', 'gunsonu_al_in', 'urun_maliyet'],
  ...['musteri_listesi', 'rapor_kapanan_adisyonlar', 'odeme_bicimi_duzenleme', 'ayarlara_gir'],
  ...['kroki_duzenle', 'genel_ayarlar', 'calisan_ekle', 'menu_duzenle', 'yemeksepeti_ackapa'],
  ...['yemeksepeti_gelirleri', 'online_odeme_degistirme', 'telefon_gelirleri', 'kurye_duzenle'],
  ...['kurye_gelirleri', 'aciklamalar_izinler', 'cari', 'fatura_girisi', 'hizli_gozat'],
  ...['sadece_ozel_kart_ile_kapatma', 'stok_duzenle', 'stok_envanter', 'urun_ikram_servis_ekle'],
];

/** A staff member with every permission switched on or off. */
export function member(email: string, name: string, pass: string, may = permissions): Staff {
  // It walks the full list and not `may`, so a right that isn't granted is there as false, and a
  // key in `may` that the list lacks is dropped. An empty `may` switches everything off.
  const rights = Object.fromEntries(permissions.map((key) => [key, may.includes(key)]));
  return { email, name, pass, cebinden: '', ...rights };
}
