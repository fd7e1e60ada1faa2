/*
 * Builds the list of services that live and end with a session. A few are injected at once; the
 * others are wrapped in `lazyStore` or `patientStore` with a callback that imports the module and
 * then asks the injector for the class. Call it within an injection context even when you hand in
 * an injector, because the list itself also uses `inject`.
 */
import { Injector, inject } from '@angular/core';
import { Duties } from './core/duties/duties';
import { MenuRefreshService } from './core/menus/menu-refresh.service';
import { lazyStore, patientStore } from './core/session/lazy-store';
import { SessionStore } from './core/session/session-stores';
import { loadDayEnd } from './day-end/load-day-end';
import { CablePrintersService } from './devices/printers/cable-printers.service';
import { Dialogs } from './shell/window/dialogs';
import { loadTablesSync } from './tables/load-tables-sync';

/** What starts and stops with a session, in this order. */
export const sessionStores = (injector = inject(Injector)): SessionStore[] => [
  inject(MenuRefreshService),
  lazyStore(() => loadTablesSync(injector)),
  lazyStore(async () => injector.get((await import('./sending/order-sending')).OrderSending)),
  lazyStore(async () => {
    // `inject` would fail in here, since the callback can run when the injection context is gone.
    // That is why the injector is taken once, in the parameter, and kept for the callbacks.
    const { PendingPayments } = await import('./checkout/stored-payments/pending-payments');
    return injector.get(PendingPayments);
  }),
  lazyStore(async () => {
    // The imported class is also the token, so this gives the same instance that others get from
    // this injector, not a second one.
    const { CustomerDisplayService } = await import('./customer-display/customer-display.service');
    return injector.get(CustomerDisplayService);
  }),
  patientStore(async () => {
    // The import stands inside the callback so that the module need not be loaded for the list to
    // be built. An import of the class at the top of the file would undo that.
    const { OnlineOrdersService } = await import('./online-orders/store/online-orders.service');
    return injector.get(OnlineOrdersService);
  }),
  patientStore(async () => {
    const { OrderAutomations } = await import('./online-orders/automations/order-automations');
    return injector.get(OrderAutomations);
  }),
  patientStore(async () => {
    const { GuestRequests } = await import('./online-orders/store/guest-requests');
    return injector.get(GuestRequests);
  }),
  patientStore(async () => {
    const { GuestOrders } = await import('./online-orders/store/guest-orders');
    return injector.get(GuestOrders);
  }),
  patientStore(async () => {
    const { NotificationFeed } = await import('./online-orders/inbox/notification-feed');
    return injector.get(NotificationFeed);
  }),
  patientStore(async () => {
    // Comes from the same folder as `OrderAutomations` and still has an entry of its own, so that
    // it is loaded and started for itself.
    const { GuestPrinting } = await import('./online-orders/automations/guest-printing');
    return injector.get(GuestPrinting);
  }),
  patientStore(async () => {
    const { OrderArrivals } = await import('./online-orders/arrivals/order-arrivals');
    return injector.get(OrderArrivals);
  }),
  patientStore(() => loadDayEnd(injector)),
  patientStore(async () => {
    const { QaperaSyncCard } = await import('./integrations/jobs/qapera-sync-card');
    return injector.get(QaperaSyncCard);
  }),
  inject(CablePrintersService),
  inject(Dialogs),
  // The last: whoever ends before it may still have to say what it leaves undone.
  inject(Duties),
];
