import { readableOn } from './contrast-pair';
import { parseOklch } from './oklch-color';

/** A theme of the business's own; every till of the business has it. */
export interface CustomTheme {
  id: string;
  name: string;
  /** Asks the system for dark scroll bars and fields. */
  dark: boolean;
  /** The values of all `CUSTOM_THEME_VARS`. */
  vars: ThemeVars;
}

export type ThemeVars = Readonly<Record<string, string>>;

/** Each of these colours and the colour of the text on it. */
export const colorPairs = (...names: string[]): string[] =>
  names.flatMap((name) => [`--color-${name}`, `--color-${name}-content`]);

export const THEME_SHAPE_VARS = [
  '--radius-selector',
  '--radius-field',
  '--radius-box',
  '--size-selector',
  '--size-field',
  '--border',
  '--depth',
  '--noise',
];

/** What a theme consists of. The palette comes first: the desk colours fall back to it. */
export const CUSTOM_THEME_VARS: readonly string[] = [
  '--color-base-100',
  '--color-base-200',
  '--color-base-300',
  '--color-base-content',
  ...colorPairs('primary', 'secondary', 'accent', 'neutral', 'info', 'success', 'warning', 'error'),
  ...colorPairs('lock', 'online'),
  '--color-logo-plate',
  ...colorPairs('desk-empty', 'desk-open', 'desk-bill', 'desk-locked'),
  ...THEME_SHAPE_VARS,
];

/** For themes stored before these colours existed. */
export const THEME_APP_VAR_DEFAULTS: ThemeVars = {
  '--color-lock': 'oklch(53.38% 0.1464 27.24)',
  '--color-lock-content': 'oklch(0% 0 0)',
  '--color-online': 'oklch(46.56% 0.2945 266.19)',
  '--color-online-content': 'oklch(84.3% 0.051 282.791)',
  '--color-logo-plate': 'oklch(100% 0 0)',
};

export const THEME_DESK_VAR_FALLBACKS: ThemeVars = {
  '--color-desk-empty': '--color-base-100',
  '--color-desk-empty-content': '--color-base-content',
  '--color-desk-open': '--color-warning',
  '--color-desk-open-content': '--color-warning-content',
  '--color-desk-bill': '--color-success',
  '--color-desk-bill-content': '--color-success-content',
  '--color-desk-locked': '--color-base-300',
  '--color-desk-locked-content': '--color-base-content',
};

/** What `data-theme` says for the theme with this id. */
export const customThemeValue = (id: string): string => `ct-${id}`;

export function customThemeCss({ dark, vars }: Pick<CustomTheme, 'dark' | 'vars'>): string {
  const scheme = `color-scheme:${dark ? 'dark' : 'light'};`;
  return scheme + CUSTOM_THEME_VARS.map((name) => `${name}:${vars[name]};`).join('');
}

/** Whoever chose the colours as grounds gets them as text too, in a tone that can be read. */
export function customThemeRule(value: string, theme: Pick<CustomTheme, 'dark' | 'vars'>): string {
  const texts = ['primary', 'error'].map((name) => {
    const color = readableOn(theme.vars['--color-base-100'], theme.vars[`--color-${name}`]);
    return `--color-${name}-text:${color};`;
  });
  return `[data-theme="${value}"]{${customThemeCss(theme)}${texts.join('')}}`;
}

export const randomThemeId = (): string => Math.random().toString(36).slice(2, 10).padEnd(8, '0');

/**
 * Reads the themes that the business has stored. Their values become style rules on every till, so a theme
 * with anything but plain colours and lengths is left out whole.
 */
export function parseCustomThemes(stored: unknown): CustomTheme[] {
  const themes = new Map<string, CustomTheme>();
  for (const record of Array.isArray(stored) ? stored : []) {
    const theme = parseCustomTheme(record);
    if (theme && !themes.has(theme.id)) themes.set(theme.id, theme);
  }
  return [...themes.values()];
}

function parseCustomTheme(record: Record<string, unknown> | null | undefined): CustomTheme | null {
  const id = String(record?.['id'] ?? '');
  if (!/^[a-z\d]{4,16}$/.test(id)) return null;
  const vars = parseVars((record?.['vars'] ?? {}) as Record<string, unknown>);
  if (!vars) return null;
  const name = cutThemeName(String(record?.['name'] ?? ''));
  return { id, name: name || id, dark: record?.['dark'] === true, vars };
}

export const cutThemeName = (name: string): string => name.trim().slice(0, 40);

function parseVars(stored: Record<string, unknown>): ThemeVars | null {
  const vars: Record<string, string> = {};
  for (const name of CUSTOM_THEME_VARS) {
    const value =
      String(stored[name] ?? '').trim() ||
      THEME_APP_VAR_DEFAULTS[name] ||
      vars[THEME_DESK_VAR_FALLBACKS[name]] ||
      '';
    if (!isThemeValue(value)) return null;
    vars[name] = value;
  }
  return vars;
}

const isThemeValue = (value: string): boolean =>
  /^#[\da-f]{3,8}$/i.test(value) || /^[\d.]+(rem|px)?$/i.test(value) || parseOklch(value) !== null;
