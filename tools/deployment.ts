import type { Deployment } from '../app/www/core/requests/environment.ts';

/** What a deployment may name. Addresses that others are put together with end without a slash, or always with one. */
const settings: Record<keyof Deployment, 'server' | 'folder' | 'page' | 'text'> = {
  apiUrl: 'server',
  secondaryApiUrl: 'server',
  backOfficeUrl: 'server',
  campusApiBase: 'folder',
  campusApiKey: 'text',
  publicWebUrl: 'server',
  publicWebTestUrl: 'server',
  publicWebTestHost: 'text',
  privacyNoticeUrl: 'page',
  productImagesUrl: 'page',
  oldProductImagesUrl: 'page',
  displaySamplesUrl: 'page',
  storeAndroidPackageId: 'text',
  storeIosAppId: 'text',
};

/**
 * The addresses and keys of a deployment, from JSON. A mistake here would show only when the first owner reads that the
 * password is wrong.
 */
export function readDeployment(json = process.env['KAVRO_DEPLOYMENT'] || '{}'): Partial<Deployment> {
  let named: unknown;
  try {
    named = JSON.parse(json);
  } catch (error) {
    throw new Error(`KAVRO_DEPLOYMENT is no JSON: ${(error as Error).message}`, { cause: error });
  }
  if (!named || typeof named !== 'object' || Array.isArray(named))
    throw new Error('KAVRO_DEPLOYMENT has to be an object, such as {"apiUrl":"https://api.example.com"}.');
  return Object.fromEntries(Object.entries(named).map(([name, value]) => [name, read(name, value)]));
}

function read(name: string, value: unknown): string {
  if (!Object.hasOwn(settings, name))
    throw new Error(
      `KAVRO_DEPLOYMENT names "${name}", which nobody knows: ${Object.keys(settings).join(', ')}.`,
    );
  const kind = settings[name as keyof Deployment];
  if (typeof value !== 'string') throw new Error(`KAVRO_DEPLOYMENT: ${name} is no text.`);
  const text = value.trim();
  if (kind === 'text') return text;
  // Some addresses may be missing, and pages may lie beside these ones.
  const isBeside = kind === 'page' && (!text || text.startsWith('/'));
  if (!isBeside && !(/^https?:\/\//i.test(text) && URL.canParse(text)))
    throw new Error(
      `KAVRO_DEPLOYMENT: ${name} "${value}" is no address that begins with https:// or http://.`,
    );
  if (kind === 'page') return text;
  return text.replace(/\/+$/, '') + (kind === 'folder' ? '/' : '');
}
