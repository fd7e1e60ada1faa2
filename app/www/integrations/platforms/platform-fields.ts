import { PLATFORMS } from '../../checks/platforms/platforms';
import {
  ServerRecord,
  firstPresent,
  listOf,
  numberOf,
  recordOf,
  textOf,
} from '../../core/records/server-record';
import { RestSettings } from '../../core/session/session-records';
import { readFlag } from '../../core/settings/setting-values';
import { BranchField, NumberName, PlatformPage, SwitchName } from './platform-pages';

/** What a business has decided about a platform. What it can't decide there is simply off, or nothing. */
export type PlatformFields = Readonly<Record<SwitchName, boolean>> &
  Readonly<Record<NumberName, number>> & {
    /** Its branches there, or its one account, as they are stored. */
    readonly rests: readonly ServerRecord[];
    /** Something is left of the account of the time before there were branches. It moves to them with the next change. */
    readonly hasLogin: boolean;
  };

export const READY_MINUTES = { least: 5, most: 120, step: 5, usual: 20 };

const SWITCHES: readonly SwitchName[] = [
  'enabled',
  'print',
  'autoAccept',
  'autoPrepare',
  'autoOpen',
  'forcePrinter',
  'showPlatformOnReceipt',
  'soundAlert',
  'poller',
  'extrasAsLines',
];
const NUMBERS: readonly NumberName[] = ['autoPrepareMinutes', 'pollerSeconds', 'preparationMinutes'];
/** Tills take these for on unless they are off in so many words. */
const USUALLY_ON: readonly SwitchName[] = ['soundAlert', 'poller'];

export function readPlatform(page: PlatformPage, settings: RestSettings): PlatformFields {
  const stored = (name: Name) => firstPresent(settings, ...keysOf(page, name).read);
  const isOn = (name: SwitchName) =>
    USUALLY_ON.includes(name) ? stored(name) !== false : readFlag(stored(name), false);
  const login = recordOf(firstPresent(settings, ...(page.login?.keys ?? []))) ?? {};
  return {
    ...(Object.fromEntries(SWITCHES.map((name) => [name, isOn(name)])) as Record<SwitchName, boolean>),
    ...(Object.fromEntries(NUMBERS.map((name) => [name, readNumber(page, name, stored(name))])) as Record<
      NumberName,
      number
    >),
    rests: readRests(page, stored('rests'), login),
    hasLogin: Object.values(login).some((value) => textOf(value)),
  };
}

/** The settings that hold them, by all the names that others read. */
export function writePlatform(page: PlatformPage, fields: PlatformFields): RestSettings {
  const settings: RestSettings = {};
  const write = (name: Name, value: unknown) => {
    for (const key of keysOf(page, name).write) settings[key] = value;
  };
  for (const name of SWITCHES) write(name, fields[name]);
  for (const name of NUMBERS) write(name, fields[name]);
  write('rests', fields.rests);
  // Tills mark nothing ready while nobody has chosen the minutes: they are stored with their switch.
  if (!fields.autoPrepare) for (const key of keysOf(page, 'autoPrepareMinutes').write) delete settings[key];
  if (page.login && fields.hasLogin) settings[page.login.keys[0]] = page.login.emptied;
  return settings;
}

type Name = SwitchName | NumberName | 'rests';

function keysOf({ platform, older }: PlatformPage, name: Name): { read: string[]; write: string[] } {
  const { settings, rests } = PLATFORMS[platform];
  const key = name === 'rests' ? rests : settings[name];
  if (!key) return { read: [], write: [] };
  const before = older ? key.replace(platform, older.prefix) : key;
  if (older?.twins.includes(name)) return { read: [before, key], write: [before, key] };
  const isRead = name !== 'rests' && older?.read.includes(name);
  return { read: isRead ? [key, before] : [key], write: [key] };
}

function readNumber({ numbers }: PlatformPage, name: NumberName, stored: unknown): number {
  const choices = numbers[name];
  const number = numberOf(stored) ?? 0;
  if (choices) return choices.values.includes(number) ? number : choices.usual;
  return number > 0 ? number : READY_MINUTES.usual;
}

function readRests(page: PlatformPage, stored: unknown, login: ServerRecord): readonly ServerRecord[] {
  if (Array.isArray(stored))
    return listOf(stored).map((entry) => readRest(page, recordOf(entry) ?? {}, login));
  const wasConnected = page.fields.some((field) => fromLogin(field, login));
  return wasConnected ? [readRest(page, {}, login)] : [];
}

/** A branch keeps nothing but its own fields, an account also what others have stored with it. */
function readRest(
  { fields, isAccount }: PlatformPage,
  entry: ServerRecord,
  login: ServerRecord,
): ServerRecord {
  const read = fields.map((field) => [field.name, readField(field, entry, login)]);
  return { ...(isAccount && entry), ...Object.fromEntries(read), printer: textOf(entry['printer']) };
}

function readField(field: BranchField, entry: ServerRecord, login: ServerRecord): string {
  const names = [field.name, ...(field.older ?? [])];
  if (!field.login) return textOf(firstPresent(entry, ...names));
  return names.map((name) => textOf(entry[name])).find(Boolean) ?? fromLogin(field, login);
}

const fromLogin = ({ login: names = [] }: BranchField, login: ServerRecord): string =>
  textOf(firstPresent(login, ...names));
