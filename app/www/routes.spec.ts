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

it('opens no further page of the settings to somebody who has lost the right to them', async () => {
  const settings = routes.flatMap(({ children = [] }) => children).find(({ path }) => path === 'settings');
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ ...settings, children: pages('one', 'other') }, ...pages('orders/table')]),
      { provide: Toasts, useValue: { error: () => undefined } },
    ],
  });
  const [router, storage] = [TestBed.inject(Router), TestBed.inject(TokenStorageService)];
  const open = async (ayarlara_gir: boolean, address: string) => {
    storage.setPersonnel({ email: 'Elif', ayarlara_gir });
    await router.navigateByUrl(address);
    return router.url;
  };
  expect(await open(true, '/settings/one')).toBe('/settings/one');
  expect(await open(false, '/settings/other')).toBe('/orders/table');
});
