import type { LineIconName } from '../shell/drawings/line-icons';

/** A way in which money comes in. Its place in the table is the number under which the money travels everywhere. */
export interface PaymentMethod {
  index: number;
  /** Also the setting that switches the method off. */
  key: string;
  /** Cash and card have names in every language; the others are the names of firms. */
  label: string;
  /** An online platform took the money, not the till. */
  online: boolean;
  /** The platform whose own payment it is. */
  platform_group: string | null;
  /** On whose orders the method may stand. */
  allowed_for_platforms: readonly string[] | null;
}

type Row = Omit<PaymentMethod, 'index'>;

const atTill = (key: string, label: string, allowed_for_platforms: readonly string[] | null = null): Row => ({
  key,
  label,
  online: false,
  platform_group: null,
  allowed_for_platforms,
});

const online = (key: string, label: string, platforms: readonly string[]): Row => ({
  ...atTill(key, label, platforms),
  online: true,
});

const ofPlatform = (key: string, label: string, platform: string): Row => ({
  ...online(key, label, [platform]),
  platform_group: platform,
});

const deliveryFamilies = [
  'yemeksepeti',
  'getir',
  'trendyol',
  'fuudy',
  'gofody',
  'migrosyemek',
  'duzeradi_rckhub',
];

/** The texts of those that have a name in every language, by index. */
export const METHOD_NAMES: Readonly<Record<number, string | undefined>> = {
  0: 'PAYMENTS.METHODS.CASH',
  1: 'PAYMENTS.METHODS.CREDIT_CARD',
};

/** New ones go to the end: the server and the reports know them by number. */
export const PAYMENT_METHODS: readonly PaymentMethod[] = [
  atTill('nakit', 'Nakit'),
  atTill('kredi', 'Kredi Kartı'),
  atTill('edendred', 'Ticket'),
  atTill('sodexo', 'Pluxee'),
  atTill('multinet', 'Multinet', ['trendyol']),
  atTill('setcard', 'Setcard'),
  atTill('grupanya', 'Grupanya'),
  atTill('morlent_odenmez', 'Morlent Ödenmez'),
  atTill('paket_taxi', 'Paket Taxi'),
  atTill('hopi', 'Hopi'),
  ofPlatform('mv_online', 'Morlent Online', 'morlent'),
  ofPlatform('yemeksepeti_online', 'YemekSepeti Online', 'yemeksepeti'),
  atTill('metropol', 'Metropol'),
  atTill('oda_hesabi', 'Oda Hesabı'),
  ofPlatform('online', 'Online', 'duzeradi_rckhub'),
  atTill('glovo', 'Glovo'),
  atTill('havale', 'Havale'),
  ofPlatform('ys_cuzdan', 'Yemeksepeti Cüzdan', 'yemeksepeti'),
  atTill('paket_taxi_nakit', 'Paket Taxi Nakit'),
  atTill('yemek_ceki', 'Yemek Çeki'),
  atTill('mobil', 'Mobil'),
  atTill('orange_mobil', 'Orange Mobil'),
  ofPlatform('getir_odeme', 'Getir', 'getir'),
  atTill('zomato', 'Zomato'),
  atTill('paye', 'Paye'),
  atTill('sodexo_plus', 'Pluxee Plus'),
  ofPlatform('trendyol', 'Trendyol', 'trendyol'),
  atTill('zubizu', 'Zubizu'),
  ofPlatform('fuudy', 'Fuudy', 'fuudy'),
  atTill('croqco', 'Croqco'),
  atTill('croqco_mobil', 'Croqco Mobil'),
  atTill('chippin', 'Chippin'),
  ofPlatform('gofody', 'GoFody', 'gofody'),
  atTill('ozel_odeme', 'Özel Ödeme'),
  atTill('ulak', 'Ulak'),
  atTill('sodexo_mobil', 'Pluxee Mobil'),
  online('sodexo_online', 'Pluxee Online', deliveryFamilies),
  ofPlatform('migrosyemek_odeme', 'MigrosYemek', 'migrosyemek'),
  atTill('tokenflex_odeme', 'Tokenflex'),
  atTill('gastro_odeme', 'Gastro'),
  atTill('enerjisa_odeme', 'EnerjiSa'),
  atTill('oyak', 'Kart'),
  atTill('multinet_mobil', 'Multinet Mobil'),
  online('multinet_online', 'Multinet Online', deliveryFamilies),
  atTill('edenred_mobil', 'Edenred Mobil'),
  online('edenred_online', 'Edenred Online', deliveryFamilies),
  atTill('pickies', 'Pickies'),
  atTill('setcard_mobil', 'SetCard Mobil'),
  online('pluxee_online', 'Pluxee (Sodexo) - ONLINE', deliveryFamilies),
  atTill('test_odeme', 'Test Ödeme'),
  atTill('sodexo_kod', 'Pluxee Kod'),
  atTill('setcard_kod', 'Setcard Kod'),
  atTill('metropol_kod', 'Metropol Kod'),
  atTill('tokenflex_kod', 'Tokenflex Kod'),
  atTill('multinet_kod', 'Multinet Kod'),
  atTill('edenred_kod', 'Edenred Kod'),
  atTill('personel_yemegi_odeme', 'Personel Yemeği'),
  online('setcard_online', 'SetCard Online', ['trendyol']),
  atTill('kampo', 'Kampo'),
].map((row, index) => ({ index, ...row }));

/** "Morlent Ödenmez" brings no money. */
export const UNPAID = 7;

/** The numbers of such methods that bring money. */
export const indexesOf = (isMeant: (method: PaymentMethod) => boolean): Set<number> =>
  new Set(PAYMENT_METHODS.filter((one) => one.index !== UNPAID && isMeant(one)).map(({ index }) => index));

/** What a customer owes travels among the payments, under a number that is no method's. */
export const ON_ACCOUNT = 99;

export type PaymentGroup = 'cash' | 'card' | 'bank' | 'online' | 'meal' | 'other';

export const PAYMENT_ICONS: Record<PaymentGroup, LineIconName> = {
  cash: 'cash',
  card: 'card',
  meal: 'meal-card',
  online: 'globe',
  bank: 'bank',
  other: 'others',
};

const MEAL_BRAND_PATTERN =
  /edendred|edenred|sodexo|pluxee|multinet|setcard|metropol|tokenflex|yemek_ceki|gastro|paye/;

/** Under which heading a method is offered. A meal card's payments on the web are the platforms'. */
export function groupOf({ key, online }: Pick<PaymentMethod, 'key' | 'online'>): PaymentGroup {
  if (key === 'nakit') return 'cash';
  if (key === 'kredi') return 'card';
  if (key === 'havale') return 'bank';
  if (online) return 'online';
  return MEAL_BRAND_PATTERN.test(key) ? 'meal' : 'other';
}
