/*
 * Checks the name of a colour key together with the pair of colours it is judged by, one table row
 * for both.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { Translations } from '../../../core/languages/translations';
import { colorLabel } from './color-labels';
import { samplePair } from './sample-pair';

/**
 * COLOR has no entry for "online" or "logo-plate"; their names must come from the APP_ texts.
 */
const texts = {
  THEME_EDITOR: {
    COLOR: { base: 'Base', primary: 'Primary' },
    COLOR_TEXT: '{{name}} text',
    APP_ONLINE: 'Online',
    APP_LOGO_PLATE: 'Logo plate',
  },
};

it.each([
  ['', '', 'oklch(50% 0 0)', 'oklch(100% 0 0)'],
  ['base-200', 'Base 200', 'base-200', 'base-content'],
  ['base-content', 'Base text', 'base-100', 'base-content'],
  ['primary', 'Primary', 'primary', 'primary-content'],
  ['primary-content', 'Primary text', 'primary', 'primary-content'],
  ['online-content', 'Online text', 'online', 'online-content'],
  ['logo-plate', 'Logo plate', 'logo-plate', 'oklch(30% 0.05 260)'],
])('"%s" is called "%s" and judged by %s and %s', (key, label, bg, fg) => {
  const translations = TestBed.inject(Translations);
  translations.use('en', texts);
  expect(colorLabel(translations, key)).toBe(label);
  // The lookup returns the key itself, so the result shows which keys were asked for, and a fixed
  // colour stands out as an oklch text.
  expect(samplePair(key, (name) => name)).toEqual({ bg, fg });
});
