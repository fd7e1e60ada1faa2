/*
 * Turns the stored customer display setting into a complete configuration and back into the form
 * that is stored. Both directions share the same helpers for the items and the look, so defaults
 * and colour checks are the same in each. They differ in order and switch: reading sorts the items
 * and turns the display off when none is left, while storing keeps the order of the list and the
 * owner's choice.
 */
import { textOf } from '../records/server-record';
import {
  CustomerDisplayStyle,
  DEFAULT_DISPLAY_FONTS,
  isHexColor,
  normalizeDisplayStyle,
} from './customer-display-style';

export interface CustomerDisplayMediaItem {
  type: 'image' | 'video';
  url: string;
  /** The place among the others; ties keep the order of the list. */
  order: number;
  title: string;
  subtitle: string;
}

/** What the screen that faces the customer shows while nobody pays. */
export interface CustomerDisplayMediaConfig {
  enabled: boolean;
  items: CustomerDisplayMediaItem[];
  /** How long an image stays. */
  intervalMs: number;
  showOverlay: boolean;
  fontHeading: string;
  fontBody: string;
  /**
   * A colour that is no hex value is left out, so the look's own can apply.
   */
  colors: { accent?: string; darkBg?: string; lightBg?: string };
  style: CustomerDisplayStyle;
  motion: boolean;
  thanks: boolean;
}

const DEFAULT_INTERVAL_MS = 6000;
const SHORTEST_INTERVAL_MS = 1000;

/** Reads the setting `customer_display`, or anything that stands in its place. */
export function readCustomerDisplayMedia(stored: unknown): CustomerDisplayMediaConfig {
  const config = (stored ?? {}) as Record<string, unknown>;
  // The index is taken before items without an address are dropped, so an item without an order
  // keeps its original place as its number: the third one gets 2.
  const items = readItems(config['items'])
    .map((item, index) => ({ ...item, order: finite(item.order) ?? index }))
    .filter(({ url }) => url)
    .sort((a, b) => a.order - b.order);
  return { ...readLook(config), enabled: config['enabled'] !== false && items.length > 0, items };
}

/** The form in which the setting is stored. */
export function storedCustomerDisplayMedia(config: CustomerDisplayMediaConfig): CustomerDisplayMediaConfig {
  const look = readLook(config as unknown as Record<string, unknown>);
  // Here the filter runs first, so the fallback order counts only the items that are kept.
  const items = readItems(config.items)
    .filter(({ url }) => url)
    .map((item, index) => ({
      ...item,
      order: finite(item.order) ?? index,
      title: item.title.slice(0, 80),
      subtitle: item.subtitle.slice(0, 160),
    }));
  // An absent switch is stored as off, though reading takes it for on. On with no items is stored
  // as on.
  return { ...look, enabled: !!config.enabled, items, intervalMs: Math.round(look.intervalMs) };
}

function readItems(value: unknown): (Omit<CustomerDisplayMediaItem, 'order'> & { order: unknown })[] {
  if (!Array.isArray(value)) return [];
  return value.map((item: Record<string, unknown> | null) => ({
    type: item?.['type'] === 'video' ? 'video' : 'image',
    url: textOf(item?.['url']),
    order: item?.['order'],
    title: textOf(item?.['title']),
    subtitle: textOf(item?.['subtitle']),
  }));
}

function readLook(config: Record<string, unknown>): Omit<CustomerDisplayMediaConfig, 'enabled' | 'items'> {
  // An unreadable interval becomes 0 and so falls to the default. One that is too short does too:
  // 500 gives 6000, not 1000.
  const interval = finite(config['intervalMs']) ?? 0;
  return {
    intervalMs: interval >= SHORTEST_INTERVAL_MS ? interval : DEFAULT_INTERVAL_MS,
    showOverlay: config['showOverlay'] !== false,
    fontHeading: textOf(config['fontHeading']) || DEFAULT_DISPLAY_FONTS.fontHeading,
    fontBody: textOf(config['fontBody']) || DEFAULT_DISPLAY_FONTS.fontBody,
    colors: readColors(config['colors']),
    style: normalizeDisplayStyle(config['style']),
    motion: config['motion'] !== false,
    thanks: config['thanks'] !== false,
  };
}

function readColors(value: unknown): CustomerDisplayMediaConfig['colors'] {
  const colors = (value ?? {}) as Record<string, unknown>;
  const kept = (['accent', 'darkBg', 'lightBg'] as const)
    .filter((name) => isHexColor(colors[name]))
    .map((name) => [name, textOf(colors[name])]);
  return Object.fromEntries(kept);
}

function finite(value: unknown): number | null {
  // Number() would turn null and '' into 0, which would move an item without an order to the
  // front.
  const number = value === null || value === undefined || value === '' ? NaN : Number(value);
  return Number.isFinite(number) ? number : null;
}
