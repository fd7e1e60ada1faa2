/*
 * Maps every address of the app to a screen and to the guards that must agree first. Screens are
 * imported only when needed, each loader picking the named class out of its module. Signing in,
 * ordering and the main area each have a layout whose children are drawn inside it, and guards on
 * a layout hold for its children. The boards and displays stand alone without guards. Since the
 * first match wins, fixed addresses come before those with parameters, and the catch-all comes
 * last.
 */
import { Routes } from '@angular/router';
import { REPORTS_RIGHTS, SETTINGS_HUB_RIGHTS } from './core/permissions/permission.service';
import {
  authGuard,
  canDeactivateGuard,
  permissionGuard,
  personnelGuard,
  setupOnlyGuard,
  setupRedirectGuard,
  signedOutGuard,
} from './core/session/guards';
import type { OrdersCreateV2Component } from './ordering/screen/orders-create-v2.component';
import { widgetsRoutes } from './shell/widgets-page/widgets-routes';
import { menuImportGuard } from './sign-in/products/menu-import-guard';

/** From the address to the screen; the first match wins. */
export const routes: Routes = [
  ...widgetsRoutes,
  { path: '', pathMatch: 'full', redirectTo: 'login' },
  {
    path: 'login',
    // Where a session ends, this has to be there at once: names and telephone numbers are on the screen until then.
    data: { preload: true },
    // The layout itself has no guard, because its children need opposite things: the login wants
    // nobody signed in, while others ask for a session.
    loadComponent: async () => (await import('./shell/frames/auth-layout')).AuthLayout,
    children: [
      {
        path: '',
        canActivate: [signedOutGuard],
        data: { preload: true },
        // The empty path makes this the page at `/login` itself.
        loadComponent: async () => (await import('./sign-in/login/login.component')).LoginComponent,
      },
      {
        path: 'personel',
        canActivate: [authGuard, setupRedirectGuard],
        // Asks for a session but not for `personnelGuard`, which stands on the areas behind this
        // page.
        loadComponent: async () =>
          (await import('./sign-in/lock/personnel-login.component')).PersonnelLoginComponent,
      },
      {
        path: 'verify',
        // This page and `reset` have no guard, so they open with or without a session.
        loadComponent: async () =>
          (await import('./sign-in/code/verify-email.component')).VerifyEmailComponent,
      },
      {
        path: 'reset',
        loadComponent: async () =>
          (await import('./sign-in/code/reset-password.component')).ResetPasswordComponent,
      },
      {
        path: 'products',
        canActivate: [authGuard, menuImportGuard],
        loadComponent: async () =>
          (await import('./sign-in/products/product-import.component')).ProductImportComponent,
      },
      {
        path: 'setup',
        canActivate: [authGuard, setupOnlyGuard],
        loadComponent: async () =>
          (await import('./sign-in/setup/business-setup.component')).BusinessSetupComponent,
      },
    ],
  },
  {
    path: 'screen',
    // From here to `display` the routes lie outside the layouts and carry no guard, so these pages
    // open without a session and without the frame of the main area.
    loadComponent: async () =>
      (await import('./kitchen/board/public-screen.component')).PublicScreenComponent,
  },
  {
    path: 'order-screen',
    loadComponent: async () => (await import('./kitchen/board/order-screen.component')).OrderScreenComponent,
  },
  {
    path: 'customer-display',
    loadComponent: async () =>
      (await import('./customer-display/page/customer-display.component')).CustomerDisplayComponent,
  },
  {
    path: 'display',
    loadComponent: async () =>
      (await import('./customer-display/page/paired-display.component')).PairedDisplayComponent,
  },
  {
    path: 'orders/create2',
    canActivate: [authGuard, personnelGuard],
    data: { preload: true },
    // Paths are compared by whole segments, so `orders/create2` and the `orders/create` further
    // down never take each other's address. The two guards here cover the child too, which
    // therefore names none.
    loadComponent: async () => (await import('./shell/frames/orders-create-layout')).OrdersCreateLayout,
    children: [
      {
        path: '',
        data: { preload: true },
        // The class is imported at the top as a type only, which leaves no import at run time; the
        // screen stays in its own lazily loaded part although `canDeactivate` names it. The router
        // hands over the living screen, and `mayLeave` decides whether the navigation goes on.
        loadComponent: async () =>
          (await import('./ordering/screen/orders-create-v2.component')).OrdersCreateV2Component,
        canDeactivate: [(screen: OrdersCreateV2Component) => screen.mayLeave()],
      },
    ],
  },
  {
    path: '',
    canActivate: [authGuard, personnelGuard],
    data: { preload: true, keptBehind: '/orders/create2' },
    // An empty path without a full match uses up no segment, so every address not matched above is
    // tried against these children. If none fits, the router goes on to the catch-all, and the
    // guards here are not asked, because they run only once a route has been found.
    loadComponent: async () => (await import('./shell/frames/main-layout')).MainLayout,
    children: [
      {
        path: 'orders/table',
        data: { preload: true, keptBehind: '/orders/create2' },
        loadComponent: async () =>
          (await import('./tables/screen/table-orders.component')).TableOrdersComponent,
      },
      {
        path: 'floor-plan/:saloonId',
        canActivate: [permissionGuard('kroki_duzenle')],
        canDeactivate: [canDeactivateGuard],
        // Guarded both ways: the right is checked on entering, and `canDeactivateGuard` is asked
        // before leaving.
        loadComponent: async () =>
          (await import('./tables/floor-editor/floor-plan-editor.component')).FloorPlanEditorComponent,
      },
      {
        path: 'orders',
        pathMatch: 'full',
        data: { preload: true },
        // Matches the bare `/orders` only; the longer addresses that begin with it have entries of
        // their own.
        loadComponent: async () => (await import('./online-orders/board/orders.component')).OrdersComponent,
      },
      {
        path: 'orders/create',
        // The orders from outside stand beside it, and this screen does not know them.
        resolve: {
          // A resolver finishes before the screen is shown, so the class is already loaded and
          // lies in the route's data under `board`. The import is the same as that of `/orders`,
          // so the module is fetched once for both. If it fails, the navigation fails too.
          board: async () => (await import('./online-orders/board/orders.component')).OrdersComponent,
        },
        loadComponent: async () =>
          (await import('./ordering/older/order-create.component')).OrderCreateComponent,
      },
      {
        path: 'orders/prep',
        data: { preload: true },
        // Names no right of its own: the session and personnel guards of the layout are all it
        // asks for.
        loadComponent: async () => (await import('./kitchen/prep/orders-prep.component')).OrdersPrepComponent,
      },
      {
        path: 'reports',
        canActivate: [permissionGuard(...REPORTS_RIGHTS)],
        data: { preload: true },
        loadComponent: async () => (await import('./reports/reports.component')).ReportsComponent,
      },
      {
        path: 'customers',
        canActivate: [permissionGuard('musteri_listesi')],
        data: { preload: true },
        loadComponent: async () => (await import('./customers/list/customers.component')).CustomersComponent,
      },
      {
        path: 'customers/:id',
        canActivate: [permissionGuard('musteri_listesi')],
        // Repeats the right of the list, because the two are siblings and a guard on one does not
        // cover the other.
        loadComponent: async () =>
          (await import('./customers/detail/customer-detail.component')).CustomerDetailComponent,
      },
      {
        path: 'settings',
        pathMatch: 'full',
        canActivate: [permissionGuard(...SETTINGS_HUB_RIGHTS)],
        data: { preload: true },
        // Answers `/settings` alone; anything longer goes on to the next entry of the same path.
        // Its rights are wider than those of the pages below: `gunsonu_al` is enough here but not
        // there, as `routes.spec.ts` checks.
        loadComponent: async () => (await import('./settings/hub/settings.component')).SettingsComponent,
      },
      {
        path: 'settings',
        // Asked at each page: another till may take the right from somebody who is in here.
        canActivateChild: [permissionGuard('ayarlara_gir')],
        children: [
          {
            path: 'account',
            canActivate: [permissionGuard('calisan_ekle')],
            // Takes two rights: `ayarlara_gir` from the parent, and `calisan_ekle` for this page.
            loadComponent: async () =>
              (await import('./settings/account/account-settings.component')).AccountSettingsComponent,
          },
          {
            path: 'customer-display',
            loadComponent: async () =>
              (await import('./customer-display/settings/customer-display-settings.component'))
                .CustomerDisplaySettingsComponent,
          },
          {
            path: 'integrations',
            loadComponent: async () =>
              (await import('./integrations/list/integrations.component')).IntegrationsComponent,
          },
          {
            path: 'integrations/restaurants',
            // Has to stand before `integrations/:key`, which would otherwise match first and take
            // `restaurants` for a key.
            loadComponent: async () =>
              (await import('./integrations/branches/integration-restaurants.component'))
                .IntegrationRestaurantsComponent,
          },
          {
            path: 'integrations/:key',
            loadComponent: async () =>
              (await import('./integrations/detail/integration-detail.component')).IntegrationDetailComponent,
          },
          {
            path: 'loyalty',
            loadComponent: async () =>
              (await import('./customers/loyalty/loyalty-settings.component')).LoyaltySettingsComponent,
          },
          {
            path: 'order-screen',
            loadComponent: async () =>
              (await import('./kitchen/board-settings/order-screen-settings.component'))
                .OrderScreenSettingsComponent,
          },
          {
            path: 'order-receipt',
            loadComponent: async () =>
              (await import('./settings/reasons/order-receipt-settings.component'))
                .OrderReceiptSettingsComponent,
          },
          {
            path: 'payments',
            loadComponent: async () =>
              (await import('./settings/payments/payment-settings.component')).PaymentSettingsComponent,
          },
          {
            path: 'preferences',
            loadComponent: async () =>
              (await import('./settings/preferences/preferences-settings.component'))
                .PreferencesSettingsComponent,
          },
          {
            path: 'printers',
            loadComponent: async () =>
              (await import('./devices/settings/printer-settings.component')).PrinterSettingsComponent,
          },
          {
            path: 'restaurant',
            canActivate: [permissionGuard('calisan_ekle')],
            // Needs `calisan_ekle` on top of the parent's right, like the account page.
            loadComponent: async () =>
              (await import('./settings/business/restaurant-settings.component')).RestaurantSettingsComponent,
          },
          {
            path: 'table-saloon',
            loadComponent: async () =>
              (await import('./settings/rooms/table-saloon-settings.component')).TableSaloonSettingsComponent,
          },
        ],
      },
    ],
  },
  {
    path: '**',
    // Matches anything, so a route placed after it would never be reached. Unknown addresses below
    // `/settings` or `/login` end here as well, since the router leaves a parent when none of its
    // children fits.
    loadComponent: async () =>
      (await import('./shell/frames/page-not-found.component')).PageNotFoundComponent,
  },
];
