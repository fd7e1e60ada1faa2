/*
 * Runs the theme service against the test document and looks at what a browser would use: the
 * `data-theme` attribute and the style elements in the head. Signing in and out goes through the
 * token storage, from which the service derives the business's themes, and an effect then writes
 * the rules. The tests follow a chosen theme through sign-out, deletion, a trial and a new start
 * of the page.
 */
import { TestBed } from '@angular/core/testing';
import { readFileSync } from 'node:fs';
import { beforeEach, expect, it } from 'vitest';
import { Rest } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { CustomTheme, customThemeRule } from './custom-theme';
import { CustomThemesService } from './custom-themes.service';
import { randomThemeVars } from './random-theme';

const theme = (id: string): CustomTheme => ({ id, name: id, dark: true, vars: randomThemeVars(true) });
const [garden, cellar] = [theme('garden'), theme('cellar')];
const owner = (...custom_themes: CustomTheme[]): Rest => ({ _id: 'r1', settings: { custom_themes } });

const root = document.documentElement;
const rules = (id: string) => document.getElementById(id)?.textContent;

function start(business: Rest | null): CustomThemesService {
  const service = TestBed.inject(CustomThemesService);
  signIn(business);
  return service;
}

function signIn(business: Rest | null): void {
  const store = TestBed.inject(TokenStorageService);
  if (business) store.setRest(business);
  else store.clear();
  // The service writes its rules in an effect, which has to run before a test looks at the page.
  TestBed.tick();
}

beforeEach(() => {
  document.head.innerHTML = '';
  // Must stand before the service is created, which reads the attribute once and takes it as the
  // device's theme if none is kept.
  root.dataset['theme'] = 'solva';
  // An empty object will do, because only `save` uses these settings and no test calls it.
  TestBed.configureTestingModule({ providers: [{ provide: RestSettingsService, useValue: {} }] });
});

it('follows the themes of the signed-in business', () => {
  const service = start(owner(garden, cellar));
  expect(rules('kavro-custom-themes')).toMatch(
    /^\[data-theme="ct-garden"\]\{.*\}\n\[data-theme="ct-cellar"\]\{.*\}$/,
  );
  // Only values that begin with "ct-" are looked up, so "dark" counts as known without being in
  // the list.
  expect(['dark', 'ct-garden', 'ct-other'].map((value) => service.knows(value))).toEqual([true, true, false]);
  signIn(owner());
  // An empty list leaves the style element in place with empty text; undefined would mean that it
  // is gone.
  expect([service.themes(), rules('kavro-custom-themes')]).toEqual([[], '']);
  expect(root.dataset['theme']).toBe('solva');
});

it('keeps the chosen theme through a sign-out, and gives it up when another till deletes it', () => {
  const service = start(owner(garden));
  service.useOnThisDevice('ct-garden');
  signIn(null);
  expect([service.themes(), root.dataset['theme']]).toEqual([[], 'ct-garden']);
  // Without a business the effect leaves the rules alone, so the sign-in screen keeps its colours
  // although the list is empty.
  expect(rules('kavro-custom-themes')).toContain('ct-garden');
  signIn(owner(cellar));
  // The default replaces the deleted theme on the page and in storage, so the next start doesn't
  // bring it back.
  expect([root.dataset['theme'], localStorage.getItem('theme')]).toEqual(['mv', 'mv']);
});

it('tries a theme on the page and gives the old one back', () => {
  const service = start(owner(garden));
  // Ending a trial that never began changes nothing.
  service.setLivePreview(null);
  expect(root.dataset['theme']).toBe('solva');

  service.setLivePreview(cellar);
  expect(root.dataset['theme']).toBe('ct-trial');
  expect(rules('kavro-trial-theme')).toMatch(/^\[data-theme="ct-trial"\]\{color-scheme:dark;/);
  expect(service.currentDeviceTheme()).toBe('solva');
  // New themes from the business rewrite their own rules, but don't take the trial off the page.
  signIn(owner());
  expect(root.dataset['theme']).toBe('ct-trial');

  service.setLivePreview(null);
  expect([root.dataset['theme'], rules('kavro-trial-theme')]).toEqual(['solva', undefined]);
});

it('does not go back to a theme that was deleted during the trial', () => {
  const service = start(owner(garden));
  service.useOnThisDevice('ct-garden');
  service.setLivePreview(cellar);
  signIn(owner());
  // The device's choice is still `ct-garden` here; ending the trial finds it unknown and falls
  // back to the default.
  service.setLivePreview(null);
  expect(root.dataset['theme']).toBe('mv');
});

it('gives a pickup board its own theme, where nobody signs in', () => {
  const service = start(null);
  service.applyScreenTheme(cellar);
  // Applying a screen theme makes it known and writes its rules, but doesn't put it on: the
  // attribute stays.
  expect([service.knows('ct-cellar'), root.dataset['theme']]).toEqual([true, 'solva']);
  expect(rules('kavro-screen-theme')).toContain('ct-cellar');
  // This id fails the check on reading, so the result is null and the rules of the earlier screen
  // theme go too.
  service.applyScreenTheme({ ...cellar, id: '"]' });
  expect([service.screenTheme(), rules('kavro-screen-theme')]).toEqual([null, undefined]);
});

it('has the theme on the page before the application starts', () => {
  start(owner(garden)).useOnThisDevice('ct-garden');
  // Imitates a reload: the page is bare again, while the device storage still has the theme and
  // its rules.
  document.head.innerHTML = '';
  root.dataset['theme'] = 'solva';
  new Function(readFileSync('app/www/assets/first-theme.js', 'utf8'))();
  // The script uses the same element id as the service, so the service finds that element later
  // and needn't add a second one.
  expect([root.dataset['theme'], rules('kavro-custom-themes')]).toEqual([
    'ct-garden',
    customThemeRule('ct-garden', garden),
  ]);
});
