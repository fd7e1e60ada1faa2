import { provideHttpClient } from '@angular/common/http';
import { ApplicationConfig, provideZonelessChangeDetection } from '@angular/core';
import { provideRouter } from '@angular/router';
import { SERVER_EVENTS } from './core/channels/server-events';
import { SESSION_STORES } from './core/session/session-stores';
import { routes } from './routes';
import { serverEvents } from './server-events';
import { sessionStores } from './session-stores';

/** What starts with the pages. */
export const appConfig: ApplicationConfig = {
  providers: [
    provideZonelessChangeDetection(),
    provideHttpClient(),
    provideRouter(routes),
    { provide: SERVER_EVENTS, useValue: serverEvents },
    { provide: SESSION_STORES, useFactory: sessionStores },
  ],
};
