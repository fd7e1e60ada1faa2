import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { ApplicationConfig, provideAppInitializer, provideZonelessChangeDetection } from '@angular/core';
import { REMOVE_STYLES_ON_COMPONENT_DESTROY } from '@angular/platform-browser';
import {
  RouteReuseStrategy,
  provideRouter,
  withComponentInputBinding,
  withNavigationErrorHandler,
  withPreloading,
  withRouterConfig,
} from '@angular/router';
import { quickClose } from './checkout/quick-close/load-quick-close';
import { SERVER_EVENTS } from './core/channels/server-events';
import { demoModeInterceptor } from './core/demo/demo-mode.interceptor';
import { DUTY_KINDS } from './core/duties/duties';
import { RECEIPT_SETTINGS } from './core/languages/receipt-settings';
import { startLanguage } from './core/languages/start-language';
import { partIsMissing } from './core/loading/missing-parts';
import { authInterceptor } from './core/requests/auth.interceptor';
import { errorToastInterceptor } from './core/requests/error-toast.interceptor';
import { httpLogInterceptor } from './core/requests/http-log.interceptor';
import { loadingInterceptor } from './core/requests/loading.interceptor';
import { SESSION_STORES } from './core/session/session-stores';
import { setReceiptCurrency } from './devices/escpos/amounts';
import { setReceiptLanguage } from './devices/escpos/labels';
import { duties } from './duties';
import { platformDesks } from './online-orders/desks/load-platform-desks';
import { InboxDoor } from './online-orders/inbox/inbox-door';
import { routes } from './routes';
import { serverEvents } from './server-events';
import { sessionStores } from './session-stores';
import { DelayedPreloadStrategy } from './shell/boot/delayed-preload-strategy';
import { KeptScreens } from './shell/frames/kept-screens';
import { ORDER_INBOX } from './shell/frames/navigation/order-inbox';
import { SAMPLE_FLOOR } from './shell/themes/studio/sample-floor';
import { PLATFORM_DESKS } from './tables/desks/platform-desks';
import { QUICK_CLOSE } from './tables/desks/quick-close';
import { sampleFloor } from './tables/load-tables-sync';

/** What starts with the pages. */
export const appConfig: ApplicationConfig = {
  providers: [
    provideZonelessChangeDetection(),
    // The first sees a request first and its outcome last.
    provideHttpClient(
      withInterceptors([
        httpLogInterceptor,
        demoModeInterceptor,
        authInterceptor,
        errorToastInterceptor,
        loadingInterceptor,
      ]),
    ),
    provideRouter(
      routes,
      withPreloading(DelayedPreloadStrategy),
      withComponentInputBinding(),
      withNavigationErrorHandler(partIsMissing),
      withRouterConfig({ canceledNavigationResolution: 'computed' }),
    ),
    { provide: RouteReuseStrategy, useExisting: KeptScreens },
    provideAppInitializer(startLanguage),
    // Windows keep their styles while they leave the screen.
    { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
    {
      provide: RECEIPT_SETTINGS,
      useValue: { setLanguage: setReceiptLanguage, setCurrency: setReceiptCurrency },
    },
    { provide: SERVER_EVENTS, useValue: serverEvents },
    { provide: DUTY_KINDS, useValue: duties },
    { provide: SESSION_STORES, useFactory: sessionStores },
    { provide: SAMPLE_FLOOR, useFactory: sampleFloor },
    { provide: QUICK_CLOSE, useFactory: quickClose },
    { provide: PLATFORM_DESKS, useFactory: platformDesks },
    { provide: ORDER_INBOX, useExisting: InboxDoor },
  ],
};
