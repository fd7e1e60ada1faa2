import { PLATFORMS, PlatformInfo } from '../../checks/platforms/platforms';
import { PREPARATION_MINUTES, USUAL_PREPARATION_MINUTES } from '../../checks/platforms/preparation-minutes';
import type { MenuPlatform } from '../jobs/menu-roads';

type SettingName = keyof PlatformInfo['settings'];
export type NumberName = 'autoPrepareMinutes' | 'pollerSeconds' | 'preparationMinutes';
export type SwitchName = Exclude<SettingName, NumberName>;

/** One of the listed numbers; whatever else is stored counts as the usual one. */
export interface NumberChoices {
  readonly values: readonly number[];
  readonly usual: number;
}

/** A row of the page; with `when` it stands there while that switch is on. */
export type PlatformRow = (
  | { readonly kind: 'switch'; readonly name: SwitchName }
  | { readonly kind: 'number'; readonly name: NumberName }
  | { readonly kind: 'receipt' }
) & { readonly when?: SwitchName };

/** What is typed in about a branch, or about the account, by the name under which it is stored. */
export interface BranchField {
  readonly name: string;
  readonly kind: 'name' | 'code' | 'secret';
  /** Under which older tills have stored it, the first that is there. */
  readonly older?: readonly string[];
  /** In the account of the time before there were branches. */
  readonly login?: readonly string[];
  /** Without it nothing works. */
  readonly isRequired?: boolean;
}

/** Everything in which the settings pages of the delivery platforms differ. */
export interface PlatformPage {
  readonly platform: MenuPlatform;
  /** The group of its own texts; what it lacks is said as everywhere. */
  readonly texts: string;
  /** The business has one account, and the platform itself tells of its branches. */
  readonly isAccount?: boolean;
  /** The hours and the delivery time of a branch are settled here too. */
  readonly hasHours?: boolean;
  readonly fields: readonly BranchField[];
  /** Names a branch in everything that the platform is asked. */
  readonly code: string;
  readonly groups: readonly {
    readonly title: string;
    readonly rows: readonly PlatformRow[];
    readonly note?: string;
  }[];
  readonly numbers: Partial<Record<NumberName, NumberChoices>>;
  /** Where the account stood before there were branches, and what is left there now. */
  readonly login?: { readonly keys: readonly string[]; readonly emptied: Readonly<Record<string, string>> };
  /** Settings that are stored by the older name of the platform too; of `twins`, both are kept alike. */
  readonly older?: {
    readonly prefix: string;
    readonly twins: readonly (SettingName | 'rests')[];
    readonly read: readonly SettingName[];
  };
}

const onOff = (name: SwitchName): PlatformRow => ({ kind: 'switch', name });
const number = (name: NumberName, when?: SwitchName): PlatformRow => ({ kind: 'number', name, when });

const ON_ARRIVAL: readonly PlatformRow[] = [
  onOff('autoAccept'),
  { kind: 'receipt' },
  onOff('print'),
  onOff('forcePrinter'),
  onOff('showPlatformOnReceipt'),
];
const READYING = [onOff('autoPrepare'), number('autoPrepareMinutes', 'autoPrepare')];
const WITH_EXTRAS = [...ON_ARRIVAL, onOff('extrasAsLines'), onOff('soundAlert')];
const POLLING = [onOff('autoOpen'), onOff('poller'), number('pollerSeconds', 'poller')];

const READY_MINUTES: NumberChoices = { values: [5, 10, 15, 20, 25, 30, 40, 45, 60], usual: 15 };
const POLLER_SECONDS: NumberChoices = { values: [10, 15, 20, 30, 60], usual: 15 };
const PREPARATION: NumberChoices = { values: PREPARATION_MINUTES, usual: USUAL_PREPARATION_MINUTES };

export const PLATFORM_PAGES: Readonly<Record<MenuPlatform, PlatformPage>> = {
  deliveryhero: {
    platform: 'deliveryhero',
    texts: 'SETTINGS.DELIVERYHERO.',
    fields: [
      { name: 'chain_id', kind: 'code', isRequired: true },
      { name: 'remote_id', kind: 'code', isRequired: true },
      { name: 'rest_name', kind: 'name' },
    ],
    code: 'remote_id',
    groups: [
      { title: 'GROUP_ON_ORDER', rows: [...ON_ARRIVAL, onOff('soundAlert')] },
      { title: 'GROUP_AUTOMATION', rows: [onOff('autoOpen'), ...READYING] },
    ],
    // Any number of minutes: the person steps through them.
    numbers: {},
  },
  trendyol: {
    platform: 'trendyol',
    texts: 'SETTINGS.TRENDYOL_PAGE.',
    hasHours: true,
    fields: [
      { name: 'trendyol_rest_id', kind: 'code', older: ['remote_id', 'id'], isRequired: true },
      {
        name: 'trendyol_supplier_id',
        kind: 'code',
        older: ['supplier_id'],
        login: ['supplier_id', 'trendyol_supplier_id'],
      },
      {
        name: 'trendyol_api_key',
        kind: 'secret',
        older: ['api_key'],
        login: ['api_key', 'trendyol_api_key'],
      },
      {
        name: 'trendyol_api_secret',
        kind: 'secret',
        older: ['api_secret'],
        login: ['api_secret', 'trendyol_api_secret'],
      },
      { name: 'rest_name', kind: 'name', older: ['name'] },
    ],
    code: 'trendyol_rest_id',
    groups: [
      { title: 'GROUP_TIMES', rows: [number('preparationMinutes'), ...READYING], note: 'PREP_NOTE' },
      { title: 'GROUP_ON_ORDER', rows: WITH_EXTRAS },
      { title: 'GROUP_AUTOMATION', rows: POLLING },
    ],
    numbers: {
      preparationMinutes: PREPARATION,
      autoPrepareMinutes: READY_MINUTES,
      pollerSeconds: POLLER_SECONDS,
    },
    login: { keys: ['trendyol_login'], emptied: { supplier_id: '', api_key: '', api_secret: '' } },
  },
  fuudy: {
    platform: 'fuudy',
    texts: 'SETTINGS.FUUDY_PAGE.',
    isAccount: true,
    fields: [
      {
        name: 'app_secret_key',
        kind: 'secret',
        older: ['app_secret'],
        login: ['app_secret'],
        isRequired: true,
      },
      {
        name: 'rest_secret_key',
        kind: 'secret',
        older: ['rest_secret'],
        login: ['rest_secret'],
        isRequired: true,
      },
    ],
    code: 'remote_id',
    groups: [
      { title: 'GROUP_ON_ORDER', rows: WITH_EXTRAS },
      { title: 'GROUP_TIMES', rows: [number('preparationMinutes')], note: 'PREP_NOTE' },
      { title: 'GROUP_AUTOMATION', rows: POLLING },
    ],
    numbers: { preparationMinutes: PREPARATION, pollerSeconds: POLLER_SECONDS },
    login: { keys: ['fuudy_login'], emptied: { app_secret: '', rest_secret: '' } },
  },
  migrosyemek: {
    platform: 'migrosyemek',
    texts: 'SETTINGS.MIGROSYEMEK_PAGE.',
    fields: [
      { name: 'store_id', kind: 'code', older: ['remote_id', 'id'], isRequired: true },
      { name: 'rest_api', kind: 'secret', older: ['api_key'], login: ['rest_api', 'api_key'] },
      { name: 'app_secret', kind: 'secret', login: ['app_secret'] },
      { name: 'rest_name', kind: 'name', older: ['storeName', 'name'] },
    ],
    code: 'store_id',
    groups: [
      { title: 'GROUP_TIMES', rows: READYING },
      { title: 'GROUP_ON_ORDER', rows: WITH_EXTRAS },
      { title: 'GROUP_AUTOMATION', rows: POLLING },
    ],
    numbers: { autoPrepareMinutes: READY_MINUTES, pollerSeconds: POLLER_SECONDS },
    login: { keys: ['migros_yemek_login', 'migrosyemek_login'], emptied: { app_secret: '', rest_api: '' } },
    older: {
      prefix: 'migros_yemek',
      twins: ['rests', 'enabled', 'print', 'autoAccept', 'forcePrinter', 'autoOpen', 'showPlatformOnReceipt'],
      read: ['autoPrepare', 'autoPrepareMinutes'],
    },
  },
};

/** By the last part of the address. */
export const platformPageAt = (key: string): PlatformPage =>
  Object.values(PLATFORM_PAGES).find(({ platform }) => PLATFORMS[platform].detailRoute === key)!;
