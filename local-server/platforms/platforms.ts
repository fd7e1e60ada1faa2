import type { Business } from '../business.ts';
import { idOf } from '../ids.ts';
import { rightKey } from '../outside-services.ts';
import type { Fields } from '../records.ts';

export const platformNames = ['deliveryhero', 'trendyol', 'fuudy', 'migrosyemek', 'reztoran'] as const;
/** Getir's orders reach the tills as tables only. */
export type Platform = (typeof platformNames)[number] | 'getir';

interface Branch {
  id: string;
  name: string;
}

interface PlatformFacts {
  label: string;
  branches: Branch[];
  hasReadyStep: boolean;
  /** The payment method of who has paid there. */
  ownPayment: number;
  /** The fields of the business's settings that name its branches there. */
  restsKey?: string;
  branchSettings(branch: Branch): Fields;
  /** What an owner types in to connect it, by the till's own words. */
  codes(branch: Branch): Fields;
  /** The fields of a branch's settings that have to hold the right key. */
  keys?: string[];
  /** Why an order may be cancelled, in the platform's own words; reasons that it does not tell are the tills'. */
  reasons: Fields[];
}

/** What differs between the delivery platforms. */
export const platforms: Record<Platform, PlatformFacts> = {
  deliveryhero: {
    label: 'Yemeksepeti',
    branches: [
      { id: 'ys-galata', name: 'Lale Bistro Galata' },
      { id: 'ys-moda', name: 'Lale Bistro Moda' },
      { id: 'ys-bebek', name: 'Lale Bistro Bebek' },
    ],
    hasReadyStep: true,
    ownPayment: 11,
    restsKey: 'deliveryhero_rests',
    branchSettings: ({ id, name }) => ({ remote_id: id, chain_id: 'ys-lale', rest_name: name }),
    codes: ({ id, name }) => ({ 'Chain code': 'ys-lale', 'Branch code': id, 'Branch name': name }),
    reasons: [],
  },
  trendyol: {
    label: 'Uber Eats Trendyol Go',
    branches: [{ id: '4021', name: 'Lale Bistro Galata' }],
    hasReadyStep: true,
    ownPayment: 26,
    restsKey: 'trendyol_rests',
    branchSettings: ({ id, name }) => ({
      trendyol_rest_id: id,
      trendyol_supplier_id: '88',
      rest_name: name,
      trendyol_api_key: rightKey,
      trendyol_api_secret: rightKey,
    }),
    codes: ({ id, name }) => ({
      'Store code': id,
      'Seller code': '88',
      'API key': rightKey,
      'API secret': rightKey,
      'Branch name': name,
    }),
    keys: ['trendyol_api_key', 'trendyol_api_secret'],
    reasons: [
      { reasonId: 621, name: 'Tedarik problemi' },
      { reasonId: 622, name: 'Mağaza kapalı' },
      { reasonId: 624, name: 'Müşteri iptal etti' },
    ],
  },
  fuudy: {
    label: 'Fuudy',
    branches: [{ id: 'f-310', name: 'Lale Bistro' }],
    hasReadyStep: false,
    ownPayment: 28,
    restsKey: 'fuudy_rests',
    branchSettings: ({ id, name }) => ({
      remote_id: id,
      rest_name: name,
      app_secret_key: rightKey,
      rest_secret_key: rightKey,
    }),
    codes: () => ({ 'App key': rightKey, 'Restaurant key': rightKey }),
    keys: ['app_secret_key', 'rest_secret_key'],
    reasons: [
      { reason_id: 3, reason: 'Restoran kapalı' },
      { reason_id: 5, reason: 'Ürün tükendi' },
    ],
  },
  migrosyemek: {
    label: 'Migros Yemek',
    branches: [{ id: '1905', name: 'Lale Bistro Karaköy' }],
    hasReadyStep: true,
    ownPayment: 37,
    restsKey: 'migrosyemek_rests',
    branchSettings: ({ id, name }) => ({
      store_id: id,
      rest_name: name,
      app_secret: rightKey,
      rest_api: rightKey,
    }),
    codes: ({ id, name }) => ({
      'Store code': id,
      'API key': rightKey,
      'App key': rightKey,
      'Branch name': name,
    }),
    keys: ['app_secret', 'rest_api'],
    reasons: [
      { cancelReasonId: 11, description: 'Ürün bulunamadı' },
      { cancelReasonId: 14, description: 'Yoğunluk nedeniyle hazırlanamıyor' },
    ],
  },
  reztoran: {
    label: 'Reztoran',
    branches: [{ id: 'lale@demo.test', name: 'Lale Bistro' }],
    hasReadyStep: true,
    ownPayment: 14,
    branchSettings: () => ({}),
    codes: ({ id }) => ({ Email: id, Password: rightKey }),
    reasons: [],
  },
  getir: {
    label: 'Getir',
    branches: [{ id: 'getir', name: 'Lale Bistro' }],
    hasReadyStep: true,
    ownPayment: 22,
    branchSettings: () => ({}),
    codes: () => ({}),
    reasons: [],
  },
};

export const isPlatform = (name: unknown): name is Platform => String(name) in platforms;

const settingOf = (platform: Platform): string =>
  platform === 'reztoran' ? 'reztoran_entegrasyon' : platform;

export const isSwitchedOn = ({ rest }: Business, platform: Platform): boolean =>
  rest.settings[settingOf(platform)] === true;

/** What the business has written down for a branch, or for the first one. */
function placeOf({ rest }: Business, platform: Platform, remoteId: unknown): Fields | undefined {
  const places = (rest.settings[platforms[platform].restsKey ?? ''] ?? []) as Fields[];
  return places.find((one) => remoteId === undefined || Object.values(one).includes(remoteId));
}

/** Whether the platform takes the keys that the business has written down for the branch. */
export function knowsKey(business: Business, platform: Platform, remoteId: unknown): boolean {
  const place = placeOf(business, platform, remoteId);
  return (platforms[platform].keys ?? []).every((name) => place?.[name] === rightKey);
}

/** Where guests order who name no branch. */
export function connectedBranch(business: Business, platform: Platform): string {
  const { branches } = platforms[platform];
  return (branches.find(({ id }) => placeOf(business, platform, id)) ?? branches[0]!).id;
}

/** What the business has decided once it sells there, its tickets printed. Whoever sells there no longer keeps the rest. */
export function platformSettings(platform: Platform, isOn: boolean): Fields {
  if (!isOn) return { [settingOf(platform)]: false };
  const { restsKey, branches, branchSettings } = platforms[platform];
  return {
    [settingOf(platform)]: true,
    [`${platform}_print`]: true,
    ...(restsKey && { [restsKey]: [branchSettings(branches[0]!)] }),
    ...(platform === 'reztoran' && { reztoran_email: branches[0]!.id }),
  };
}

/** The orders of each platform stand in a room of their own. Says whether there is a new one. */
export function openRooms(business: Business): boolean {
  const missing = (Object.keys(platforms) as Platform[]).filter(
    (platform) => isSwitchedOn(business, platform) && business.saloons.every(({ type }) => type !== platform),
  );
  for (const platform of missing) {
    const _id = idOf('saloon', platform);
    business.saloons.push({ _id, name: platforms[platform].label, type: platform, desks: [] });
  }
  return missing.length > 0;
}

const DAYS = ['MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY', 'SUNDAY'];

export interface WorkingDay {
  dayOfWeek: string;
  openingTime: string;
  closingTime: string;
}

export const usualHours = (): WorkingDay[] =>
  DAYS.map((dayOfWeek) => ({ dayOfWeek, openingTime: '10:00:00', closingTime: '23:00:00' }));

/** The platform knows no day that ends after midnight: the rest of it begins the next one. */
export const splitNights = (days: WorkingDay[]): WorkingDay[] =>
  days.flatMap((day) => {
    if (day.closingTime > day.openingTime) return [day];
    const next = DAYS[(DAYS.indexOf(day.dayOfWeek) + 1) % DAYS.length]!;
    return [
      { ...day, closingTime: '23:59:00' },
      { dayOfWeek: next, openingTime: '00:00:00', closingTime: day.closingTime },
    ];
  });
