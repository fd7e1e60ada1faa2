/*
 * Turns settings and branch states into text keys with parameters, and leaves the translating to
 * the caller. The functions hold no state: they sort branches into open, closed and neither, then
 * return at the first case that fits, so the order of the checks is the order of importance. A row
 * and a platform's line look at the branches of their own platform, while the summary counts
 * whatever branches it is given.
 */
import { listOf } from '../../core/records/server-record';
import { RestSettings } from '../../core/session/session-records';
import { Branch, isClosed } from '../branches/branches';
import { IntegrationCatalogueEntry, isIntegrationOn } from '../catalogue';

/** A text by its key, with what fills it. */
export interface Words {
  readonly key: string;
  readonly params?: Record<string, string | number>;
}

export interface IntegrationStatus extends Words {
  readonly tone: 'on' | 'off' | 'error';
}

export interface OnlineState {
  readonly settings: RestSettings;
  /**
   * Those of all platforms together; `branchesOf` picks the ones that belong to an entry.
   */
  readonly branches: readonly Branch[];
  /** The platforms whose orders may not come in. */
  readonly troubled: ReadonlySet<string>;
}

const TEXTS = 'SETTINGS.INTEGRATIONS_PAGE.';

/** How a service is doing, for its row in the list. */
export function statusOf(entry: IntegrationCatalogueEntry, now: OnlineState): IntegrationStatus {
  const { key, platform } = entry;
  // A service that is off shows its description instead of a state: `fuudy` leads to `DESC_FUUDY`,
  // so a new catalogue key needs such a text.
  if (!isIntegrationOn(now.settings, entry)) return { tone: 'off', key: `${TEXTS}DESC_${key.toUpperCase()}` };
  // Comes before the branches are looked at, since an open branch says little while its orders may
  // stay away.
  if (platform && now.troubled.has(platform)) return { tone: 'error', key: `${TEXTS}STATUS_DEGRADED` };
  const on = (name: string, params?: Words['params']): IntegrationStatus => ({
    tone: 'on',
    key: `${TEXTS}${name}`,
    params,
  });
  const branches = branchesOf(entry, now.branches);
  const [{ name, state } = { name: '', state: 'unknown' }] = branches;
  const closed = branches.filter(isClosed);
  const count = branches.length;
  // `count` is of all branches, the names of the closed ones: five with four closed give `5` and
  // `A, B, C +1`.
  if (count > 1 && closed.length) return on('STATUS_RESTS_CLOSED', { count, names: namesOf(closed) });
  if (count > 1) return on('STATUS_RESTS', { count });
  // At most one branch is left here, so `name` is that of the closed one.
  if (closed.length) return on('STATUS_ONE_CLOSED', { name });
  if (state === 'open') return on('STATUS_ONE_OPEN', { name });

  const terminals = listOf(now.settings[`${key}_terminals`]).length;
  if (terminals) return on('STATUS_TERMINALS', { count: terminals });
  if (key === 'ingenico') return { tone: 'error', key: 'SETTINGS.INGENICO_PAGE.NO_DEVICE' };
  return on('STATUS_CONNECTED');
}

/** What the summary says of one platform; null while it has told of no branch. */
export function platformLine(
  entry: IntegrationCatalogueEntry,
  branches: readonly Branch[],
): (Words & { isOn: boolean }) | null {
  const own = branchesOf(entry, branches);
  if (!own.length) return null;
  const words = (name: string, params?: Words['params']) => ({ key: `${TEXTS}${name}`, params });
  // One branch in error outweighs open ones: `error, open` counts as not on.
  if (own.some(({ state }) => state === 'error')) return { ...words('REST_ERROR'), isOn: false };
  const open = own.filter(({ state }) => state === 'open').length;
  const closed = own.filter(isClosed).length;
  const isOn = open > 0;
  if (!open && !closed) return { ...words('REST_UNKNOWN'), isOn };
  const [{ name }] = own;
  if (own.length === 1) return { ...words(open ? 'HERO_P_ONE_OPEN' : 'HERO_P_ONE_CLOSED', { name }), isOn };
  if (open && closed) return { ...words('HERO_P_MIXED', { open, closed }), isOn };
  // Just one of the two counts is above zero here, so `open || closed` picks it: `closed, today`
  // gives 2.
  return { ...words(open ? 'HERO_P_OPEN' : 'HERO_P_CLOSED', { count: open || closed }), isOn };
}

/** The headline and the line below it. */
export function summaryOf(
  active: readonly IntegrationCatalogueEntry[],
  branches: readonly Branch[],
): readonly [Words, Words | null] {
  const words = (name: string, params?: Words['params']): Words => ({ key: `${TEXTS}${name}`, params });
  if (!active.length) return [words('HERO_OFF'), words('HERO_OFF_DESC')];
  if (!branches.length) return [words('HERO_PLATFORMS', { count: active.length }), words('HERO_NO_RESTS')];
  const open = branches.filter(({ state }) => state === 'open').length;
  const closed = branches.filter(isClosed);
  const headline = open ? words('HERO_OPEN', { count: open }) : words('HERO_NONE_OPEN');
  if (closed.length) return [headline, words('HERO_CLOSED_NAMES', { names: namesOf(closed) })];
  // Of branches that nobody can reach it isn't known that they are open.
  return [headline, open ? words('HERO_ALL_OPEN') : null];
}

const branchesOf = (
  { platform }: IntegrationCatalogueEntry,
  branches: readonly Branch[],
): readonly Branch[] => branches.filter(({ rest }) => rest.platform === platform);

const SHOWN = 3;

/** The first names, and how many more there are. */
function namesOf(branches: readonly Branch[]): string {
  const names = branches.map(({ name }) => name);
  // Four names become `A, B, C +1`; three get no ending.
  const more = names.length > SHOWN ? ` +${names.length - SHOWN}` : '';
  return names.slice(0, SHOWN).join(', ') + more;
}
