/*
 * Turns the key of a theme colour into its translated name, peeling off "-content" first and a
 * base step next.
 */
import { Translations } from '../../../core/languages/translations';

const APP_COLORS: Record<string, string> = {
  online: 'THEME_EDITOR.APP_ONLINE',
  'logo-plate': 'THEME_EDITOR.APP_LOGO_PLATE',
};

/** What a colour is called: "primary", "base-200", "online-content". */
export function colorLabel(translations: Translations, key: string): string {
  if (!key) return '';
  // "base-content" asks again for "base", which has no step, and becomes "Base text" in English.
  if (key.endsWith('-content')) {
    const name = colorLabel(translations, key.slice(0, -'-content'.length));
    return translations.text('THEME_EDITOR.COLOR_TEXT', { name });
  }
  const [, step] = /^base-(\d+)$/.exec(key) ?? [];
  if (step) return `${translations.text('THEME_EDITOR.COLOR.base')} ${step}`;
  return translations.text(APP_COLORS[key] ?? `THEME_EDITOR.COLOR.${key}`);
}
