import { parseCssColor } from '../css-color';
import { CUSTOM_THEME_VARS, THEME_APP_VAR_DEFAULTS, ThemeVars } from '../custom-theme';
import { formatOklch } from '../oklch-color';

/** For a theme whose style leaves them out. */
const BUILTIN_SHAPE_DEFAULTS: ThemeVars = {
  '--radius-selector': '0.5rem',
  '--radius-field': '0.25rem',
  '--radius-box': '0.5rem',
  '--size-selector': '0.25rem',
  '--size-field': '0.25rem',
  '--border': '1px',
  '--depth': '1',
  '--noise': '0',
};

/** Reads a built-in theme from the page's stylesheet, so that a copy of it can be changed and stored. */
export function readBuiltinThemeVars(theme: string): ThemeVars {
  const probe = document.createElement('div');
  probe.style.display = 'none';
  probe.dataset['theme'] = theme;
  document.body.append(probe);
  const style = getComputedStyle(probe);
  const vars = CUSTOM_THEME_VARS.map((name) => [name, normalise(name, style.getPropertyValue(name).trim())]);
  probe.remove();
  return Object.fromEntries(vars);
}

/** The built stylesheet writes ".25rem"; the choices of the studio are "0.25rem". */
function normalise(name: string, value: string): string {
  const shape = BUILTIN_SHAPE_DEFAULTS[name];
  if (shape) return value.replace(/^\./, '0.') || shape;
  const color = parseCssColor(value);
  return color ? formatOklch(color) : (THEME_APP_VAR_DEFAULTS[name] ?? 'oklch(50% 0 0)');
}
