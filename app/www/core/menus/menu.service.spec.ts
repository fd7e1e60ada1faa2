/*
 * Takes one menu service through a whole sequence of requests, answered by hand through Angular's
 * HTTP testing controller. The steps build on each other: the menus left by one are what the next
 * must keep or replace.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { environment } from '../requests/environment';
import { SKIP_LOADING } from '../requests/request-options';
import { TokenStorageService } from '../session/token-storage.service';
import { Toasts } from '../toasts/toasts';
import { MenuService } from './menu.service';

it('keeps the menus through a failed request and a late answer, and takes none of another session', async () => {
  const error = vi.fn();
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideHttpClientTesting(), { provide: Toasts, useValue: { error } }],
  });
  const server = TestBed.inject(HttpTestingController);
  const menus = TestBed.inject(MenuService);
  const url = `${environment.get_menu_url}?rest_id=r1`;
  vi.spyOn(console, 'warn').mockReturnValue();
  // Without a session `restId` throws before a request is made, so the handler that explains
  // failures is never reached and no toast appears.
  await expect(menus.fetchMenus()).rejects.toThrow('Rest ID not found');
  expect(error).not.toHaveBeenCalled();

  const store = TestBed.inject(TokenStorageService);
  const user = { email: 'o@demo.test', access_token: 't', rest: { _id: 'r1' } };
  store.beginSession(user);
  void menus.fetchMenus({ silent: true });
  const sent = server.expectOne(url);
  // A silent request must not count towards the loading view.
  expect(sent.request.context.get(SKIP_LOADING)).toBe(true);
  sent.flush({ status: true, data: [{ _id: 'm1' }] });
  await vi.waitFor(() => expect(menus.menus()).toHaveLength(1));

  const failed = menus.fetchMenus();
  server.expectOne(url).error(new ProgressEvent('offline'));
  await expect(failed).rejects.toBeDefined();
  expect(error).toHaveBeenCalledOnce();
  expect(menus.menus()).toHaveLength(1);

  // Both are under way at once, as questions 3 and 4. The answer to 4 arrives first and is noted
  // as answered; 3 is below it, so the older call resolves with the newer menus instead of its
  // own.
  const [older, newer] = [menus.fetchMenus(), menus.fetchMenus()];
  const [slow, fast] = server.match(url);
  fast.flush({ status: true, data: [{ _id: 'new prices' }] });
  await newer;
  slow.flush({ status: true, data: [{ _id: 'old prices' }] });
  expect(await older).toMatchObject([{ _id: 'new prices' }]);
  expect(menus.getMenusValue()).toMatchObject([{ _id: 'new prices' }]);

  const late = menus.fetchMenus();
  // The session changes while the request for r1 is still open. Its answer is then refused with
  // `SessionOver`, and the menus stay untouched, since nothing here calls `forget`.
  store.beginSession({ ...user, rest: { _id: 'r2' } });
  server.expectOne(url).flush({ status: true, data: [{ _id: 'm2' }] });
  await expect(late).rejects.toMatchObject({ name: 'SessionOver' });
  expect(menus.getMenusValue()).toMatchObject([{ _id: 'new prices' }]);
});
