import { recordOf } from '../records/server-record';

/** The keys and passwords of outside services, at whatever depth of the settings they stand, and by their older names too. */
const SECRETS: ReadonlySet<string> = new Set([
  'pavo_api_key',
  'qapera_password',
  'reztoran_password',
  'trendyol_api_key',
  'trendyol_api_secret',
  'app_secret_key',
  'rest_secret_key',
  'app_secret',
  'rest_secret',
  'rest_api',
  'api_key',
  'api_secret',
  'secret_key',
]);

const MARK = '••••';
/** A key of this length stays one when its end is known. */
const LONG_KEY = 16;

/** Settings for this device's storage: a mark, which people may read, says that there is a secret. */
export function protectSecrets<T>(settings: T): T {
  return mapSecrets(settings, markOf) as T;
}

/** Whether saving these settings would put a mark in the place of a secret. */
export function holdsMark(settings: unknown): boolean {
  let isFound = false;
  mapSecrets(settings, (secret) => (isFound ||= isMark(secret)));
  return isFound;
}

const isMark = (secret: unknown): boolean => String(secret).startsWith(MARK);

/** The end of a long key tells the owner which one it is. */
function markOf(secret: unknown, name: string): unknown {
  if (!secret || isMark(secret)) return secret;
  const text = String(secret);
  const showsEnd = text.length >= LONG_KEY && !name.endsWith('password');
  return showsEnd ? `${MARK} ${text.slice(-4)}` : MARK;
}

function mapSecrets(value: unknown, change: (secret: unknown, name: string) => unknown): unknown {
  if (Array.isArray(value)) return value.map((entry) => mapSecrets(entry, change));
  const record = recordOf(value);
  if (!record) return value;
  const fields = Object.entries(record).map(([name, field]) => [
    name,
    SECRETS.has(name) ? change(field, name) : mapSecrets(field, change),
  ]);
  return Object.fromEntries(fields);
}
