import { HttpErrorResponse, provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { environment } from '../requests/environment';
import { AuthRefreshService } from './auth-refresh.service';
import { TokenStorageService } from './token-storage.service';

let refresh: AuthRefreshService;
let store: TokenStorageService;
let server: HttpTestingController;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  refresh = TestBed.inject(AuthRefreshService);
  store = TestBed.inject(TokenStorageService);
  server = TestBed.inject(HttpTestingController);
  store.beginSession({ email: 'o@k.test', access_token: 'old', refresh_token: 'r1' });
});

const request = () => vi.waitFor(() => server.expectOne(environment.refresh_token_url));

it('renews once for everybody who asks meanwhile, and again later', async () => {
  const tokens = Promise.all([refresh.refreshAccessToken(), refresh.refreshAccessToken()]);
  const sent = await request();
  expect(sent.request.headers.get('Authorization')).toBe('Bearer r1');
  sent.flush({ status: true, data: { access_token: 'new', refresh_token: 'r2' } });
  expect(await tokens).toEqual(['new', 'new']);

  const next = refresh.refreshAccessToken();
  (await request()).flush({ status: true, data: { access_token: 'newer' } });
  expect(await next).toBe('newer');
  expect([store.getAccessToken(), store.getRefreshToken()]).toEqual(['newer', 'r2']);
});

it('reads a refusal as the end of the session', async () => {
  const token = refresh.refreshAccessToken().catch((error: HttpErrorResponse) => error);
  (await request()).flush({ status: false });
  expect(await token).toMatchObject({ status: 401, error: { message: 'invalid refresh token' } });
  expect(store.getAccessToken()).toBe('old');
});

it('takes the token that another window has renewed meanwhile', async () => {
  const other = TestBed.runInInjectionContext(() => new AuthRefreshService());
  const tokens = Promise.all([refresh.refreshAccessToken(), other.refreshAccessToken()]);
  (await request()).flush({ status: true, data: { access_token: 'new', refresh_token: 'r2' } });
  expect(await tokens).toEqual(['new', 'new']);
});

it('drops a token that arrives after the session has ended', async () => {
  const token = refresh.refreshAccessToken().catch((error: Error) => error);
  const sent = await request();
  localStorage.clear();
  sent.flush({ status: true, data: { access_token: 'new', refresh_token: 'r2' } });
  expect(await token).toBeInstanceOf(Error);
  expect(store.getAccessToken()).toBeNull();
});
