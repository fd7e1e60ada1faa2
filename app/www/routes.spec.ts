/*
 * Checks the guards of the two `settings` routes with a real router. The entries are taken from
 * the real table with their guards, but their screens are replaced by an empty one, so no real
 * page is loaded. Each step stores a person with certain rights, navigates, and compares the
 * address reached.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Route, Router, provideRouter } from '@angular/router';
import { expect, it } from 'vitest';
import { TokenStorageService } from './core/session/token-storage.service';
import { Toasts } from './core/toasts/toasts';
import { routes } from './routes';

@Component({ template: '' })
class AnyPage {}

const pages = (...paths: string[]): Route[] => paths.map((path) => ({ path, component: AnyPage }));

it('opens the first page of the settings to whoever ends the day, and the others to nobody without the right', async () => {
  const found = routes.flatMap(({ children = [] }) => children).filter(({ path }) => path === 'settings');
  // Relies on the order in `routes`: the entry for the bare address stands before the one with the
  // children.
  const [hub, settings] = found as [Route, Route];
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { ...hub, loadComponent: async () => AnyPage },
        { ...settings, children: pages('one', 'other') },
        ...pages('orders/table'),
      ]),
      { provide: Toasts, useValue: { error: () => undefined } },
    ],
  });
  const [router, storage] = [TestBed.inject(Router), TestBed.inject(TokenStorageService)];
  // All steps share one router and one storage, so each begins at the address where the last one
  // ended.
  const open = async (rights: object, address: string) => {
    storage.setPersonnel({ email: 'Elif', ...rights });
    await router.navigateByUrl(address);
    return router.url;
  };
  expect(await open({ ayarlara_gir: true }, '/settings/one')).toBe('/settings/one');
  expect(await open({ gunsonu_al: true }, '/settings')).toBe('/settings');
  // The right that opened the first page does not reach its children; the guard sends the person
  // to the tables, which is why `orders/table` is among the test routes.
  expect(await open({ gunsonu_al: true }, '/settings/other')).toBe('/orders/table');
  expect(await open({}, '/settings')).toBe('/orders/table');
});
