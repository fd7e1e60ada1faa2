/*
 * Runs the language service with its real loader, storage and translations; only HTTP and the
 * receipt settings are replaced. A test starts a switch, answers the requests it caused by hand,
 * lets the promises run on and then reads the texts. An answer cannot be awaited before it is
 * given, which is why many calls are started with `void`. Where `server.verify()` follows, it
 * proves that nothing else was requested.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, TestRequest, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { getCurrentLocale, setCurrentLocale } from './current-locale';
import { LanguageService } from './language.service';
import { RECEIPT_SETTINGS } from './receipt-settings';
import { startLanguage } from './start-language';
import { Dictionary, Translations } from './translations';
import { TokenStorageService } from '../session/token-storage.service';

const setLanguage = vi.fn();
/**
 * A timer fires only after the queued microtasks, so by then flushed answers have passed through
 * the loader and a missing text has started its loading.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));
const business = (settings: Record<string, unknown>) =>
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings });

let server: HttpTestingController;
let translations: Translations;

beforeEach(() => {
  // With a token the service asks for the whole dictionary at once, not just for the sign-in part.
  localStorage.setItem('access_token', 'signed in');
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: RECEIPT_SETTINGS, useValue: { setLanguage, setCurrency: vi.fn() } },
    ],
  });
  server = TestBed.inject(HttpTestingController);
  translations = TestBed.inject(Translations);
});

// The mock and the locale signal live outside the TestBed, so their state would reach the next
// test.
afterEach(() => {
  vi.restoreAllMocks();
  setLanguage.mockClear();
  setCurrentLocale('tr');
});

/**
 * The address is compared without its parameters, as `v` is the current time. `expectOne` also
 * fails when the same file was requested twice.
 */
const requested = (file: string): TestRequest =>
  server.expectOne((request) => request.url === `assets/i18n/${file}.json` && request.params.has('v'));

/** The texts of the sign-in screens arrive first. */
function whole(language: string): TestRequest {
  // Both requests are already open, since the loader sends them together. The whole dictionary is
  // merged last, so its HELLO must replace 'first'.
  requested(`sign-in/${language}`).flush({ HELLO: 'first' });
  return requested(language);
}

it.each([
  ['the language last used here', 'EN-GB', 'fr-FR', 'en'],
  ['the language of the browser', null, 'fr-FR', 'fr'],
  ['Turkish when the browser speaks none of ours', null, 'de-DE', 'tr'],
])('starts in %s', async (_, stored, browser, language) => {
  if (stored) localStorage.setItem('app_lang', stored);
  vi.spyOn(navigator, 'language', 'get').mockReturnValue(browser);
  // `startLanguage` calls `inject`, which works only inside an injection context.
  const started = TestBed.runInInjectionContext(startLanguage);
  whole(language).flush({ HELLO: language });
  await started;
  expect(translations.text('HELLO')).toBe(language);
  expect(document.documentElement.lang).toBe(language);
  expect(localStorage.getItem('app_lang')).toBe(language);
});

it('loads only what the sign-in screens say, until somebody signs in or a screen says more', async () => {
  // Without a token only the sign-in part is requested.
  localStorage.clear();
  const language = TestBed.inject(LanguageService);
  void language.start('en');
  requested('sign-in/en').flush({ AUTH: { TITLE: 'Sign in' } });
  await settle();
  expect(translations.text('AUTH.TITLE')).toBe('Sign in');
  server.verify();

  // Reading a missing dotted key is what sets off the loading of the rest; until that arrives the
  // text is empty, not the key.
  expect(translations.text('DESK.FREE')).toBe('');
  await settle();
  whole('en').flush({ DESK: { FREE: 'Free' } });
  await settle();
  expect(translations.text('DESK.FREE')).toBe('Free');
  server.verify();
});

// The first retry starts as soon as a text is found missing; the next ones wait 1000 and then 2000
// ms. Each step of the clock here is long enough for the retry it expects.
it('asks for the texts of the first screen until they are there', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const started = TestBed.inject(LanguageService).start('en');
  for (const pause of [0, 1000, 2000]) {
    await vi.advanceTimersByTimeAsync(pause);
    whole('en').error(new ProgressEvent('offline'));
    await started;
    expect(translations.text('DESK.FREE')).toBe('');
  }
  await vi.advanceTimersByTimeAsync(4000);
  whole('en').flush({ DESK: { FREE: 'Free' } });
  // Lets the answer pass through the promises without `settle`, whose own timer would stand still
  // here.
  await vi.advanceTimersByTimeAsync(0);
  expect(translations.text('DESK.FREE')).toBe('Free');
});

it('speaks the words of the sector, and takes up another sector without a reload', async () => {
  const language = TestBed.inject(LanguageService);
  void language.setLanguage('en');
  whole('en').flush({ DESK: { ONE: 'Table', MANY: 'Tables' } });
  await settle();

  // Receipts in Turkish and a screen in English need two dictionaries, each with its own overlay.
  // The 404 for the Turkish overlay must not cost the receipts their ordinary labels.
  business({ ui_business_sector: 'beauty_salon', receipt_language: 'tr' });
  void language.refreshSector();
  whole('tr').flush({ RECEIPT: { TOTAL: 'Toplam' } });
  requested('sector/beauty_salon.tr').flush(null, { status: 404, statusText: 'Not found' });
  whole('en').flush({ DESK: { ONE: 'Table', MANY: 'Tables' } });
  requested('sector/beauty_salon.en').flush({ DESK: { ONE: 'Chair' } });
  await settle();
  expect([translations.text('DESK.ONE'), translations.text('DESK.MANY')]).toEqual(['Chair', 'Tables']);
  expect(setLanguage).toHaveBeenCalledExactlyOnceWith({ TOTAL: 'Toplam' }, 'tr-TR');

  // Sector and receipt key are unchanged, so a second refresh requests nothing.
  await language.refreshSector();
  server.verify();
});

it('keeps the language on the screen when another cannot be loaded, and asks again later', async () => {
  const failure = vi.spyOn(console, 'error').mockReturnValue();
  const language = TestBed.inject(LanguageService);
  void language.setLanguage('fr');
  whole('fr').flush({ HELLO: 'Bonjour' });
  await settle();
  const switched = language.setLanguage('en');
  whole('en').error(new ProgressEvent('offline'));
  await switched;
  expect(failure).toHaveBeenCalled();
  expect([translations.text('HELLO'), getCurrentLocale(), language.currentLang()]).toEqual([
    'Bonjour',
    'fr-FR',
    'fr',
  ]);

  // The failed load left the loader without a loaded sector, so this refresh loads again although
  // the sector is the same.
  void language.refreshSector();
  whole('fr').flush({ HELLO: 'Salut' });
  await settle();
  expect(translations.text('HELLO')).toBe('Salut');
});

it('ends in the language chosen last, whichever arrives first', async () => {
  const language = TestBed.inject(LanguageService);
  void language.setLanguage('en');
  void language.setLanguage('fr');
  // English is switch 1 and French switch 2. Once French is shown, the late answer of switch 1 is
  // dropped.
  const english = whole('en');
  whole('fr').flush({ HELLO: 'Bonjour' });
  await settle();
  english.flush({ HELLO: 'Hello' });
  await settle();
  expect(translations.text('HELLO')).toBe('Bonjour');
});

it('keeps a choice that is on its way when a shop signs in', async () => {
  const language = TestBed.inject(LanguageService);
  void language.setLanguage('fr');
  business({ ui_business_sector: 'retail' });
  void language.refreshSector();
  // The stored language is not yet French, so this request shows that the refresh took the
  // language still on its way.
  requested('sector/retail.fr').flush({ HELLO: 'Bonjour, la boutique' });
});

it('shows the Turkish text where the language lacks one, and loads it only then', async () => {
  void TestBed.inject(LanguageService).setLanguage('en');
  whole('en').flush({ HELLO: 'Hello' });
  await settle();
  // 'Dark' has no dot and counts as a name, so it comes back as it is and loads nothing.
  expect(['HELLO', 'Dark'].map((key) => translations.text(key))).toEqual(['Hello', 'Dark']);
  await settle();
  server.verify();

  expect(translations.text('NAV.BYE')).toBe('NAV.BYE');
  await settle();
  whole('tr').flush({ NAV: { BYE: 'Güle güle' } });
  await settle();
  // NAV.X is missing in Turkish too. Its key is shown, and with the Turkish texts already there
  // nothing is requested again.
  expect([translations.text('NAV.BYE'), translations.text('NAV.X')]).toEqual(['Güle güle', 'NAV.X']);
  await settle();
  server.verify();
});

// French counts 0 as singular, English does not. Turkish has no FREE_ONE here, so even 1 takes the
// common text.
it.each([
  ['en', 1, '1 table'],
  ['en', 0, '0 tables'],
  ['fr', 0, '0 table'],
  ['tr', 1, '1 tables'],
])('says one as %s does: %i', (language, count, text) => {
  const one: Dictionary = language === 'tr' ? {} : { FREE_ONE: '{{count}} table' };
  translations.use(language, { DESK: { FREE: '{{count}} tables', ...one } });
  expect(translations.text('DESK.FREE', { count })).toBe(text);
  // A `count` already written out as a string cannot choose the plural, so the number in `n` does.
  expect(translations.text('DESK.FREE', { count: `${count}`, n: count })).toBe(text);
});

it('prints receipts with their built-in Turkish labels in a restaurant', async () => {
  // 'de' is not supported and falls back to Turkish, which in a restaurant needs no dictionary.
  // The second refresh finds the same key and stops.
  business({ receipt_language: 'de' });
  const language = TestBed.inject(LanguageService);
  await language.refreshReceipt();
  await language.refreshReceipt();
  expect(setLanguage).toHaveBeenCalledExactlyOnceWith(null, 'tr-TR');
  server.verify();
});
