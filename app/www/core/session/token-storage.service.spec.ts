/*
 * Runs the token storage service against the browser's real localStorage. Each test drives the
 * service through its public methods and then looks at what it reads back, what lies on the
 * device, or both. Changes from another window are imitated by a direct write to localStorage, in
 * one test followed by a hand-made storage event.
 */
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { TokenStorageService } from './token-storage.service';

/**
 * The staff PIN and both keys hold the same digits, so one search of the whole storage finds any
 * of them that leaks.
 */
const settings = { market: true, pavo_api_key: 'k-1234', fuudy_rests: [{ app_secret_key: 's-1234' }] };
const rest = { _id: 'r1', personels: [{ email: 'ayşe', pass: '1234' }], settings };
let store: TokenStorageService;
beforeEach(() => (store = TestBed.inject(TokenStorageService)));

it('stores accounts, businesses and staff without PINs and the keys of outside services', () => {
  store.setUser({ email: 'o@k.test', rest });
  store.setRest(rest);
  store.setPersonnel(rest.personels[0]);
  expect(JSON.stringify({ ...localStorage })).not.toContain('1234');
  expect(store.getUser()?.rest?.personels?.[0].pin_length).toBe(4);
  expect(store.getRest()?.settings).toEqual({
    market: true,
    pavo_api_key: '••••',
    fuudy_rests: [{ app_secret_key: '••••' }],
  });
  // Null means two things here: the stored business ignores it and stays, while the staff member
  // is removed.
  store.setRest(null);
  store.setPersonnel(null);
  expect([store.getRest()?._id, store.getPersonnel()]).toEqual(['r1', null]);
});

it('reads a broken record as absent and follows what another window writes', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  // Browsers send a storage event only to the other windows, so the test has to dispatch it
  // itself.
  const elsewhere = (key: string, text: string) => {
    localStorage.setItem(key, text);
    dispatchEvent(new StorageEvent('storage', { key }));
  };
  const name = computed(() => store.getRest()?.name);
  elsewhere('rest', '{"_id":"r1","name":"Solva"}');
  expect(name()).toBe('Solva');
  // The computed has already been read once, so a cached name would still say Solva if the event
  // did not reach the signal.
  elsewhere('rest', '{"_id":"r1","name":"Kavro"}');
  expect(name()).toBe('Kavro');
  elsewhere('user', '{broken');
  expect([store.getUser(), store.getUserName()]).toEqual([null, 'Ana Kullanıcı']);
  expect(warn).toHaveBeenCalledWith('Failed to parse user data:', expect.anything());
  // An empty name is neither null nor undefined, so the fallback name does not replace it.
  elsewhere('user', '{"full_name":""}');
  expect(store.getUserName()).toBe('');
});

it('keeps the language and the menu version when the session ends', () => {
  store.beginSession({ email: 'o@k.test', access_token: 'a', refresh_token: 'r', rest_id: 'r1' });
  store.setLanguage('fr');
  store.setMenuVersion(' 12 ');
  // A blank version is ignored and leaves 12 in place.
  store.setMenuVersion('  ');
  localStorage.setItem('pavo_last_desk', 'x');
  expect([store.getMenuVersion(), store.hasBusiness()]).toEqual(['12', true]);
  store.clear();
  expect({ ...localStorage }).toEqual({ app_lang: 'fr', menu_version: '12' });
});

it('tells a session that is over, here or in another window', () => {
  const user = { email: 'o@k.test', access_token: 'a', refresh_token: 'r' };
  store.beginSession(user);
  const { session } = store;
  expect(store.isOver(session)).toBe(false);
  // Without an event the session number stays the same; the session counts as over because both
  // tokens are gone.
  localStorage.clear();
  expect(store.isOver(session)).toBe(true);
  store.beginSession(user);
  // Tokens are back, but the new sign-in raised the number, so the old one stays over.
  expect(store.isOver(session)).toBe(true);
});
