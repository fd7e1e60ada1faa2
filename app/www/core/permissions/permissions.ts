/**
 * The rights that staff members can be given, in the groups and the order of the staff page. Each is a field of the member's
 * record, and its name stands in the dictionaries under `SETTINGS.PERSONNEL.PERMISSIONS.`.
 */
export const PERMISSION_GROUPS = [
  {
    labelKey: 'SETTINGS.PERSONNEL.GROUPS.SIPARIS_ADISYON',
    keys: [
      'siparis_girme',
      'adisyon_cikarma',
      'urun_silme',
      'urun_ikram',
      'siparis_price_change',
      'ilaveler',
      'onden',
      'mars',
      'bekle',
      'tasima',
      'tasima_urun',
    ],
  },
  {
    labelKey: 'SETTINGS.PERSONNEL.GROUPS.MASA_ODEME',
    // Only `masa_kapama` guards anything: the other three can be given, but nothing asks for them.
    keys: ['masa_kapama', 'masa_duzenle', 'yeni_masa', 'masa_gri_kalinca_duzelt'],
  },
  { labelKey: 'SETTINGS.PERSONNEL.GROUPS.ISKONTO_UCRETLER', keys: ['iskonto'] },
  {
    labelKey: 'SETTINGS.PERSONNEL.GROUPS.RAPORLAR_KASA',
    keys: [
      'giderler',
      'kasa_aktarma',
      'gunsonu_al',
      'musteri_listesi',
      'gelirler',
      'rapor_kapanan_adisyonlar',
      'odeme_bicimi_duzenleme',
    ],
  },
  {
    labelKey: 'SETTINGS.PERSONNEL.GROUPS.AYARLAR_YONETIM',
    keys: ['ayarlara_gir', 'calisan_ekle', 'menu_duzenle', 'kroki_duzenle'],
  },
] as const;

export type PermissionGroup = (typeof PERMISSION_GROUPS)[number];
export type Permission = PermissionGroup['keys'][number];

/** What a right means nothing without. */
export const NEEDED_FOR: Partial<Record<Permission, Permission>> = {
  odeme_bicimi_duzenleme: 'rapor_kapanan_adisyonlar',
  calisan_ekle: 'ayarlara_gir',
};

/** Nobody is offered these: older tills ask for them, or nobody yet. Records keep them as they are. */
export const KEPT_PERMISSIONS = [
  ...['masa_cari_kapama', 'iskonto_5', 'iskonto_10', 'iskonto_20', 'iskonto_diplomat'],
  ...['iskonto_fiyat', 'iskonto_yuzde', 'servis_ucreti_ekleme', 'servis_ucreti_silme', 'gunsonu_al_in'],
  ...['urun_maliyet', 'genel_ayarlar', 'yemeksepeti_ackapa', 'yemeksepeti_gelirleri'],
  ...['online_odeme_degistirme', 'telefon_gelirleri', 'kurye_duzenle', 'kurye_gelirleri'],
  ...['aciklamalar_izinler', 'cari', 'fatura_girisi', 'hizli_gozat', 'sadece_ozel_kart_ile_kapatma'],
  ...['stok_duzenle', 'stok_envanter', 'urun_ikram_servis_ekle'],
] as const;

export type AnyPermission = Permission | (typeof KEPT_PERMISSIONS)[number];
