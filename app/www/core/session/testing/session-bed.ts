/*
 * Sets up the session's services for a test, with HTTP answered by hand and the router, toasts,
 * channel and session stores replaced by objects that mostly just write down what they are told.
 * These notes share one list, so a test can check the order across all of them, such as a store's
 * 'unlocked' before the router's 'go'. With an account given, the session is begun in the token
 * storage before `AuthService` is created.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { GlobalSocketHandler } from '../../channels/global-socket-handler';
import { LanguageService } from '../../languages/language.service';
import { Toasts } from '../../toasts/toasts';
import { AuthService } from '../auth.service';
import { Rest, SessionUser } from '../session-records';
import { SESSION_STORES } from '../session-stores';
import { TokenStorageService } from '../token-storage.service';

/**
 * One PIN is a number and one a string, the two forms in which the server may send it.
 */
export const rest: Rest = {
  _id: 'r1',
  settings: { para_birimi: 'TRY' },
  personels: [
    { email: 'Ayşe', pass: 1234, masa_kapama: true },
    { email: 'Can', pass: '2345' },
  ],
};
export const owner: SessionUser = {
  email: 'owner@k.test',
  rest_id: 'r1',
  rest,
  access_token: 'a1',
  refresh_token: 'r1',
};

/** The session's services with a server to answer for; `told` lists what the session said to the rest, in order. */
export function sessionBed(saved?: SessionUser) {
  const told: string[] = [];
  // Notes only the first argument, so the options of a toast don't reach `told`.
  const say = (text: string) => void told.push(text);
  // Fixes the words beforehand and ignores what the call passes, for example the account given to
  // `accountChanged`.
  const tell = (news: string) => () => void told.push(news);
  // Navigation is noted but leaves `url` at '/login'; a test that needs another address sets it on
  // the returned `router`.
  const router = {
    url: '/login',
    navigateByUrl: (url: string) => told.push(`go ${url}`),
    navigate: ([path]: string[], { queryParams }: { queryParams: object }) =>
      told.push(`go ${path} ${JSON.stringify(queryParams)}`),
    parseUrl: (url: string) => url,
  };
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: Router, useValue: router },
      {
        provide: Toasts,
        useValue: { error: say, success: say, info: say, warning: say },
      },
      {
        provide: GlobalSocketHandler,
        useValue: {
          connect: tell('connect'),
          disconnect: tell('disconnect'),
          joinRestaurantRoom: (id: string) => told.push(`join ${id}`),
        },
      },
      {
        provide: LanguageService,
        useValue: { refreshSector: async () => undefined, setLanguage: async () => undefined },
      },
      {
        provide: SESSION_STORES,
        useValue: [
          {
            sessionStarted: tell('start'),
            sessionEnded: tell('stop'),
            signingIn: tell('forget'),
            unlocked: tell('unlocked'),
            accountChanged: tell('account'),
            backOnline: tell('online'),
          },
        ],
      },
    ],
  });
  // Nothing may be injected before the providers are configured, since the test bed can't be
  // configured any more after that.
  const store = TestBed.inject(TokenStorageService);
  if (saved) {
    store.beginSession(saved);
    store.setRest(saved.rest);
  }
  return {
    told,
    router,
    store,
    auth: TestBed.inject(AuthService),
    server: TestBed.inject(HttpTestingController),
  };
}
