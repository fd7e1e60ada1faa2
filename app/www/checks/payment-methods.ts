import type { LineIconName } from '../shell/drawings/line-icons';

/** A way in which money comes in, with all that the till asks about it. */
export interface PaymentMethod {
  /** The number under which the money travels everywhere. */
  index: number;
  /** Also the setting that switches the method off. */
  key: string;
  label: string;
  /** The text of a name that differs from language to language. The others are the names of firms. */
  name?: string;
  /** Under which heading it is offered. Under "cash" and "card" one tap is enough while nothing else stands there. */
  group: PaymentGroup;
  /** To which of the day's figures it is added. The others are listed by their names. */
  countsAs?: 'cash' | 'card';
  /** An online platform took the money, not the till. */
  online?: true;
  /** The platform whose own payment it is. */
  platform_group?: string;
  /** On whose orders the method may stand. */
  allowed_for_platforms?: readonly string[];
  /** What a guest gives is put there. */
  opensDrawer?: true;
  /** It brings no money. */
  isUnpaid?: true;
  /** It goes to no card terminal: meals of the staff are no money, and a campus pays whole checks. */
  isCardless?: true;
  /** What Pavo terminals do with it: take it, or only print the receipt of what a platform was paid. */
  pavo?: 'takes' | 'prints';
  /** An Ingenico device takes it on no receipt that meal cards have begun. */
  notOnMealReceipts?: true;
  /** What a campus books under it: the right to a meal, or money from somebody's balance. */
  campus?: 'meal' | 'balance';
  /** A business may want checks that were paid so to stay as they are, whatever else it lets people correct. */
  canBeKept?: true;
  /** What card terminals call it when they tell of a payment. */
  terminals?: Partial<Record<TerminalName, readonly string[]>>;
}

export type PaymentGroup = 'cash' | 'card' | 'bank' | 'online' | 'meal' | 'other';

/** Pavo names the firm, or whoever brought the money, or the kind of payment; the others have a number or a word. */
export type TerminalName = 'pavoBrand' | 'pavoMediator' | 'pavoType' | 'tsmType' | 'tsmWord';

type Row = Omit<PaymentMethod, 'index'>;
type Traits = Partial<Row>;

const atTill = (key: string, label: string, traits?: Traits): Row => ({
  key,
  label,
  group: 'other',
  ...traits,
});

const mealCard = (key: string, label: string, traits?: Traits): Row =>
  atTill(key, label, { group: 'meal', ...traits });

const online = (key: string, label: string, platforms: readonly string[], traits?: Traits): Row => ({
  ...atTill(key, label, traits),
  group: 'online',
  online: true,
  allowed_for_platforms: platforms,
});

const ofPlatform = (key: string, label: string, platform: string, traits?: Traits): Row => ({
  ...online(key, label, [platform], traits),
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

/** New ones go to the end: the server and the reports know them by number. */
export const PAYMENT_METHODS: readonly PaymentMethod[] = [
  atTill('nakit', 'Nakit', {
    name: 'PAYMENTS.METHODS.CASH',
    group: 'cash',
    countsAs: 'cash',
    opensDrawer: true,
    pavo: 'takes',
    notOnMealReceipts: true,
    terminals: {
      pavoType: ['1'],
      tsmType: ['None', '1'],
      tsmWord: ['cash', 'nakit odeme', 'cash payment'],
    },
  }),
  atTill('kredi', 'Kredi Kartı', {
    name: 'PAYMENTS.METHODS.CREDIT_CARD',
    group: 'card',
    countsAs: 'card',
    pavo: 'takes',
    notOnMealReceipts: true,
    terminals: {
      pavoMediator: ['2', '31'],
      pavoType: ['2', '6', '11'],
      tsmType: [
        ...['0', '4', '16', '512', '16384'],
        ...['4503599627370496', '9007199254740992', '18014398509481984', '36028797018963968'],
      ],
      tsmWord: ['kart', 'credit', 'credit card', 'kredi karti odemesi', 'card payment'],
    },
  }),
  mealCard('edendred', 'Ticket', { pavo: 'takes', terminals: { pavoBrand: ['9'], pavoMediator: ['30'] } }),
  mealCard('sodexo', 'Pluxee', { pavo: 'takes', terminals: { pavoBrand: ['8'] } }),
  mealCard('multinet', 'Multinet', {
    allowed_for_platforms: ['trendyol'],
    pavo: 'takes',
    terminals: { pavoBrand: ['6'], pavoMediator: ['4'] },
  }),
  mealCard('setcard', 'Setcard', { pavo: 'takes', terminals: { pavoBrand: ['10'] } }),
  atTill('grupanya', 'Grupanya'),
  atTill('morlent_odenmez', 'Morlent Ödenmez', {
    isUnpaid: true,
    notOnMealReceipts: true,
    terminals: { pavoMediator: ['27'] },
  }),
  atTill('paket_taxi', 'Paket Taxi'),
  atTill('hopi', 'Hopi'),
  ofPlatform('mv_online', 'Morlent Online', 'morlent'),
  ofPlatform('yemeksepeti_online', 'YemekSepeti Online', 'yemeksepeti', {
    pavo: 'takes',
    notOnMealReceipts: true,
    terminals: { pavoBrand: ['200'] },
  }),
  mealCard('metropol', 'Metropol', { pavo: 'takes', terminals: { pavoBrand: ['7'], pavoMediator: ['13'] } }),
  atTill('oda_hesabi', 'Oda Hesabı'),
  ofPlatform('online', 'Online', 'duzeradi_rckhub', {
    pavo: 'takes',
    notOnMealReceipts: true,
    terminals: { pavoBrand: ['204'] },
  }),
  atTill('glovo', 'Glovo'),
  atTill('havale', 'Havale', {
    group: 'bank',
    pavo: 'takes',
    notOnMealReceipts: true,
    campus: 'balance',
    terminals: { pavoMediator: ['28'], pavoType: ['9'] },
  }),
  ofPlatform('ys_cuzdan', 'Yemeksepeti Cüzdan', 'yemeksepeti', { notOnMealReceipts: true }),
  atTill('paket_taxi_nakit', 'Paket Taxi Nakit'),
  mealCard('yemek_ceki', 'Yemek Çeki', { terminals: { pavoType: ['18'], tsmType: ['8'] } }),
  atTill('mobil', 'Mobil', { terminals: { pavoType: ['3', '20', '21', '22'] } }),
  atTill('orange_mobil', 'Orange Mobil'),
  ofPlatform('getir_odeme', 'Getir', 'getir', {
    pavo: 'takes',
    notOnMealReceipts: true,
    terminals: { pavoBrand: ['201'] },
  }),
  atTill('zomato', 'Zomato'),
  mealCard('paye', 'Paye', { pavo: 'takes', terminals: { pavoBrand: ['12'], pavoMediator: ['3'] } }),
  mealCard('sodexo_plus', 'Pluxee Plus'),
  ofPlatform('trendyol', 'Trendyol', 'trendyol', {
    pavo: 'takes',
    notOnMealReceipts: true,
    terminals: { pavoBrand: ['202'] },
  }),
  atTill('zubizu', 'Zubizu', { terminals: { pavoBrand: ['203'] } }),
  ofPlatform('fuudy', 'Fuudy', 'fuudy', { pavo: 'prints', notOnMealReceipts: true }),
  atTill('croqco', 'Croqco'),
  atTill('croqco_mobil', 'Croqco Mobil'),
  atTill('chippin', 'Chippin'),
  ofPlatform('gofody', 'GoFody', 'gofody'),
  atTill('ozel_odeme', 'Özel Ödeme'),
  atTill('ulak', 'Ulak'),
  mealCard('sodexo_mobil', 'Pluxee Mobil'),
  online('sodexo_online', 'Pluxee Online', deliveryFamilies, { pavo: 'takes' }),
  ofPlatform('migrosyemek_odeme', 'MigrosYemek', 'migrosyemek', { pavo: 'takes', notOnMealReceipts: true }),
  mealCard('tokenflex_odeme', 'Tokenflex', { pavo: 'takes', terminals: { pavoBrand: ['11'] } }),
  mealCard('gastro_odeme', 'Gastro'),
  atTill('enerjisa_odeme', 'EnerjiSa'),
  atTill('oyak', 'Kart'),
  mealCard('multinet_mobil', 'Multinet Mobil'),
  online('multinet_online', 'Multinet Online', deliveryFamilies, { pavo: 'takes' }),
  mealCard('edenred_mobil', 'Edenred Mobil'),
  online('edenred_online', 'Edenred Online', deliveryFamilies, { pavo: 'takes', canBeKept: true }),
  atTill('pickies', 'Pickies'),
  mealCard('setcard_mobil', 'SetCard Mobil'),
  online('pluxee_online', 'Pluxee (Sodexo) - ONLINE', deliveryFamilies, { pavo: 'takes' }),
  atTill('test_odeme', 'Test Ödeme'),
  mealCard('sodexo_kod', 'Pluxee Kod'),
  mealCard('setcard_kod', 'Setcard Kod'),
  mealCard('metropol_kod', 'Metropol Kod'),
  mealCard('tokenflex_kod', 'Tokenflex Kod'),
  mealCard('multinet_kod', 'Multinet Kod'),
  mealCard('edenred_kod', 'Edenred Kod'),
  atTill('personel_yemegi_odeme', 'Personel Yemeği', { isCardless: true, notOnMealReceipts: true }),
  online('setcard_online', 'SetCard Online', ['trendyol'], { pavo: 'takes' }),
  atTill('kampo', 'Kampo', { isCardless: true, campus: 'meal' }),
].map((row, index) => ({ index, ...row }));

/** What a customer owes travels among the payments, under a number that is no place in the table. */
export const ON_ACCOUNT: PaymentMethod = {
  index: 99,
  key: '',
  label: 'Cari',
  name: 'REPORTS.PAGE.CARI',
  group: 'other',
  notOnMealReceipts: true,
  terminals: { pavoMediator: ['29'], pavoType: ['14'] },
};

/** It is no money yet. */
export const isOwed = ({ index }: { index: number }): boolean => index === ON_ACCOUNT.index;

const ALL = [...PAYMENT_METHODS, ON_ACCOUNT];

/** By the number under which records hold it. */
export const methodOf = (index: unknown): PaymentMethod | undefined =>
  ALL.find((one) => one.index === Number(index));

/** By what a card terminal calls it. */
export const methodCalled = (field: TerminalName, name: string): PaymentMethod | undefined =>
  ALL.find(({ terminals }) => terminals?.[field]?.includes(name));

const theOne = (isMeant: (method: PaymentMethod) => boolean): PaymentMethod => PAYMENT_METHODS.find(isMeant)!;

/** What guests pay with unless somebody says otherwise. */
export const CASH = theOne(({ countsAs }) => countsAs === 'cash');
export const CARD = theOne(({ countsAs }) => countsAs === 'card');
/** Under what a campus books the right to a meal, and under what the money of a balance. */
export const CAMPUS_MEAL = theOne(({ campus }) => campus === 'meal');
export const CAMPUS_BALANCE = theOne(({ campus }) => campus === 'balance');

/** The numbers of such methods that bring money. */
export const indexesOf = (isMeant: (method: PaymentMethod) => boolean | undefined): Set<number> =>
  new Set(PAYMENT_METHODS.filter((one) => !one.isUnpaid && isMeant(one)).map(({ index }) => index));

export const PAYMENT_ICONS: Record<PaymentGroup, LineIconName> = {
  cash: 'cash',
  card: 'card',
  meal: 'meal-card',
  online: 'globe',
  bank: 'bank',
  other: 'others',
};
