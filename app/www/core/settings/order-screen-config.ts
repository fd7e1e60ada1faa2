import { textOf } from '../records/server-record';
import { TEXT_SIZES, TextSize } from './setting-choices';
import { readChoice, readWholeNumber } from './setting-values';

type Columns = 'one' | 'two';

/** How the pickup board looks and what it shows. */
export interface OrderScreenConfig {
  saloonIds: string[];
  preparingLayout: Columns;
  readyLayout: Columns;
  size: TextSize;
  /** '' follows the theme of the device. */
  theme: string;
  dogrudanSatis: boolean;
  /** Minutes after which a ready order leaves the board. */
  autoClearMin: number;
  customerNote: boolean;
}

export const ORDER_SCREEN_THEMES = [
  { value: '', group: 'app' },
  { value: 'mv', group: 'app' },
  { value: 'solva', group: 'app' },
  { value: 'dark', group: 'app' },
  { value: 'lofi', group: 'app' },
  { value: 'black', group: 'app' },
  { value: 'kontrast-koyu', group: 'contrast' },
  { value: 'kontrast-acik', group: 'contrast' },
  { value: 'kontrast-sari', group: 'contrast' },
] as const;

export const ORDER_SCREEN_AUTO_CLEAR_MIN = 1;
export const ORDER_SCREEN_AUTO_CLEAR_MAX = 60;
const ORDER_SCREEN_AUTO_CLEAR_DEFAULT = 3;

const columns: readonly Columns[] = ['one', 'two'];

/** Reads the setting `order_screen`, or anything that stands in its place. */
export function normalizeOrderScreenConfig(stored: unknown): OrderScreenConfig {
  const config = (stored ?? {}) as Record<string, unknown>;
  // Older boards had one layout for both of their halves.
  const layout = readChoice(config['layout'], columns, 'two');
  return {
    saloonIds: readIds(config['saloon_ids']),
    preparingLayout: readChoice(config['preparing_layout'], columns, layout),
    readyLayout: readChoice(config['ready_layout'], columns, layout),
    size: readChoice(config['size'], TEXT_SIZES, 'buyuk'),
    theme: readTheme(config['theme']),
    dogrudanSatis: config['dogrudan_satis'] === true,
    autoClearMin: clampAutoClearMinutes(config['auto_clear_min']),
    customerNote: config['customer_note'] !== false,
  };
}

/** The form in which the setting is stored. */
export function storedOrderScreenConfig(config: OrderScreenConfig): Record<string, unknown> {
  return {
    saloon_ids: readIds(config.saloonIds),
    preparing_layout: readChoice(config.preparingLayout, columns, 'two'),
    ready_layout: readChoice(config.readyLayout, columns, 'two'),
    size: config.size,
    theme: textOf(config.theme),
    dogrudan_satis: !!config.dogrudanSatis,
    auto_clear_min: clampAutoClearMinutes(config.autoClearMin),
    customer_note: config.customerNote !== false,
  };
}

export function clampAutoClearMinutes(value: unknown): number {
  return readWholeNumber(
    value,
    ORDER_SCREEN_AUTO_CLEAR_MIN,
    ORDER_SCREEN_AUTO_CLEAR_MAX,
    ORDER_SCREEN_AUTO_CLEAR_DEFAULT,
  );
}

const readIds = (value: unknown): string[] =>
  Array.isArray(value) ? value.map(textOf).filter((id) => id) : [];

/** One of the board's themes, or a theme that the business made itself. */
function readTheme(value: unknown): string {
  const theme = typeof value === 'string' ? value.trim() : '';
  const isKnown = ORDER_SCREEN_THEMES.some((known) => known.value === theme);
  return isKnown || /^ct-[a-z0-9]{4,16}$/.test(theme) ? theme : '';
}
