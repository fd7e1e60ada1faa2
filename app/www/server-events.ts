/*
 * Maps the names of server events to handlers, which get the notice and the injector. Most of the
 * handlers first load the service they need and then pass the notice on, so that code is fetched
 * when an event asks for it. Events about a desk may have two listeners, the guests' side and the
 * tables.
 */
import { loadPavoLinkNews } from './checkout/pavo/load-pavo-link-news';
import { loadTsmPayments } from './checkout/tsm/load-tsm-payments';
import { ServerEventTable } from './core/channels/server-events';
import { SessionEventsService } from './core/channels/session-events.service';
import { MenuRefreshService } from './core/menus/menu-refresh.service';
import { guestEvents, guestsDeskChanged } from './online-orders/store/guest-events';
import { orderEvents } from './online-orders/store/order-events';
import { loadDayEnd } from './day-end/load-day-end';
import { loadTablesSync } from './tables/load-tables-sync';

/** From the server's event to the service that owns the data it concerns. */
export const serverEvents: ServerEventTable = {
  menu_updated: (notice, injector) => injector.get(MenuRefreshService).menuUpdated(notice),
  rest_settings_updated: (_, injector) => injector.get(SessionEventsService).settingsUpdated(),
  // The guests' side is started and not awaited, so the tables don't wait for it. The inner
  // `await` loads the tables' service, the outer one lets the handler end when the update has
  // ended.
  desk_update: async (notice, injector) => {
    void guestsDeskChanged(notice, injector);
    await (await loadTablesSync(injector)).deskUpdated(notice);
  },
  // Another till has written a note, or a guest has used a code: the check says it.
  desk_notes_updated: async (notice, injector) => (await loadTablesSync(injector)).deskUpdated(notice),
  // The loyalty service hears the notice first, and the tables then treat it like any other change
  // of the desk.
  reztoran_loyalty_updated: async (notice, injector) => {
    const { ReztoranService } = await import('./discounts/entry/reztoran.service');
    injector.get(ReztoranService).hear(notice);
    await (await loadTablesSync(injector)).deskUpdated(notice);
  },
  // Has the same two listeners as `desk_update`, but the tables take it through a method of its
  // own.
  desk_status_changed: async (notice, injector) => {
    void guestsDeskChanged(notice, injector);
    await (await loadTablesSync(injector)).deskStatusChanged(notice);
  },
  // The notice is not passed on: the tables learn that the saloons changed, not what changed.
  qr_saloon_refresh: async (_, injector) => (await loadTablesSync(injector)).saloonsChanged(),
  floor_plan_updated: async (notice, injector) => (await loadTablesSync(injector)).floorPlanUpdated(notice),
  pavo_payment_confirmed: async (notice, injector) => (await loadPavoLinkNews(injector)).confirmed(notice),
  pavo_payment_failed: async (notice, injector) => (await loadPavoLinkNews(injector)).failed(notice),
  tsm_payment_created: async (notice, injector) => (await loadTsmPayments(injector)).created(notice),
  ...orderEvents,
  ...guestEvents,
  // Keys from here on win over equal keys in the two spreads above, while the keys before the
  // spreads would lose to them.
  gunsonu_print: async (notice, injector) => (await loadDayEnd(injector)).dayEnded(notice),
  // `SessionEventsService` is imported at the top, so ending a session does not have to wait for
  // code to load.
  force_logout: (notice, injector) => injector.get(SessionEventsService).forceLogout(notice),
  session_revoked: (notice, injector) => injector.get(SessionEventsService).sessionRevoked(notice),
};
