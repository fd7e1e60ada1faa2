/*
 * Links order screens and customer displays to a business and feeds them. A screen starts a
 * pairing and gets a secret and a code; staff enter the code, and the screen then collects its
 * token with the secret. From there on the token alone tells which business, and for a display
 * which till, it belongs to. Both kinds of screen share the pairing and device routes, which are
 * built from the kind's name.
 */
import { boardSettings, labelOf, listAnswer, listOrders, secondsSince } from '../prep-queue.ts';
import type { Business } from '../business.ts';
import type { BusinessCall, Call, Routes } from '../calls.ts';
import { roomOfScreen, roomOfTill, type LinkedScreen } from '../linked-screens.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { hasOpenCheck } from './saloon.ts';

/** What a screen that nobody signs in to asks. */
export const publicScreens: Routes<Call> = {
  ...pairing('order_screen'),

  'GET /public/order_screen': ({ server, headers }) => {
    // The call names no business; it is found through the screen that the token belongs to.
    const screen = server.state.screens.with('order_screen', headers['x-screen-token']);
    const business = server.state.businesses.find(({ rest }) => rest._id === screen?.restId);
    // A token whose business cannot be found is refused just like an unknown one.
    if (!screen || !business) throw new Refusal('SCREEN_TOKEN_INVALID', null, 401);
    // Each request refreshes the time that staff see in the list of devices.
    screen.last_seen_at = new Date().toISOString();
    return boardOf(business);
  },

  ...pairing('customer_display'),

  'GET /public/customer_display/state': ({ server, headers }) => {
    const screen = server.state.screens.with('customer_display', headers['x-display-token']);
    if (!screen) throw new Refusal('DISPLAY_TOKEN_INVALID', null, 401);
    screen.last_seen_at = new Date().toISOString();
    const till = roomOfTill(screen.restId, screen.posDeviceId);
    // Null until the till has sent its first state.
    return { state: server.state.screens.shown.get(till) ?? null, name: screen.name };
  },
};

/** How the staff links screens and removes them. */
export const linkedScreens: Routes<BusinessCall> = {
  ...devices('order_screen'),
  ...devices('customer_display'),

  'POST /rest/customer_display_state': ({ server, business, body }) => {
    const { pos_device_id, state } = body;
    const { screens } = server.state;
    // Stored as well as sent, so that a display that connects later can still ask for the latest
    // state. Each new state replaces the one before.
    screens.shown.set(roomOfTill(business.rest._id, pos_device_id), state);
    // Every display of this till has a room of its own, named by its token, so the state is sent
    // to them one by one.
    for (const { token } of screens.of('customer_display', business.rest._id, String(pos_device_id)))
      server.channel.emit('customer_display_state', { state }, roomOfScreen(token));
    return {};
  },
};

/**
 * The code is for the staff to enter, the secret for the screen to ask with. Status stays pending
 * until link has given the screen a token, and a secret that no longer matches a waiting screen
 * gets a 404.
 */
function pairing(kind: string): Routes<Call> {
  return {
    [`POST /public/${kind}/pair/start`]: ({ server }) => {
      const { secret, code, until } = server.state.screens.start(kind);
      // Until is in milliseconds, the answer in seconds: 90,000 ms left are sent as 90.
      return { pair_secret: secret, code, expires_in: Math.round((until - Date.now()) / 1000) };
    },

    [`GET /public/${kind}/pair/status`]: ({ server, headers }) => {
      const screen = server.state.screens.waitingWith(kind, headers['x-pair-secret']);
      if (!screen) throw new Refusal('PAIR_EXPIRED', null, 404);
      if (screen.token) return { state: 'paired', token: screen.token };
      return { state: 'pending', expires_in: Math.round((screen.until - Date.now()) / 1000) };
    },
  };
}

function devices(kind: string): Routes<BusinessCall> {
  return {
    [`GET /rest/${kind}_devices`]: ({ server, business, query }) => ({
      devices: server.state.screens.of(kind, business.rest._id, query['pos_device_id']).map(shown),
    }),

    [`POST /rest/${kind}_devices/pair`]: ({ server, business, body }) => {
      const owner = {
        name: String(body['name'] ?? ''),
        restId: business.rest._id,
        posDeviceId: body['pos_device_id'] as string | undefined,
      };
      // Nothing comes back when the code fits no waiting screen of this kind.
      const linked = server.state.screens.link(kind, body['code'], owner);
      if (!linked) throw new Refusal('PAIR_CODE_INVALID');
      // The screen does not know its token yet, so it is reached in the room of its secret. The
      // event carries no data; the token comes with the next status call.
      server.channel.emit(`${kind}_pair_claimed`, {}, roomOfScreen(linked.secret));
      return { device: shown(linked.device) };
    },

    [`DELETE /rest/${kind}_devices/:device`]: ({ server, business, path }) => {
      const { screens } = server.state;
      // The search covers this business's devices only, so an id from another one counts as not
      // found.
      const device = screens.of(kind, business.rest._id).find(({ id }) => id === path['device']);
      if (!device) throw new Refusal('device not found');
      screens.remove(device);
      // The two kinds do not follow one naming pattern here, so the event cannot be built from the
      // kind alone.
      const event = kind === 'order_screen' ? 'order_screen_device_revoked' : `${kind}_revoked`;
      // The removed record still holds the token, which names the room to tell.
      server.channel.emit(event, {}, roomOfScreen(device.token));
      return {};
    },
  };
}

/**
 * Leaves out the token, which would let anyone who reads the list act as the screen.
 */
const shown = ({ id, name, last_seen_at }: LinkedScreen): Fields => ({ id, name, last_seen_at });

function boardOf(business: Business): Fields {
  const { name, logo, settings } = business.rest;
  const { isOn, isDirectSale } = boardSettings(business);
  const config = (settings['order_screen'] ?? {}) as Fields;
  const themes = (settings['custom_themes'] ?? []) as Fields[];
  // Mode is off whenever the board is switched off, whatever kind of sale it is set to. Otherwise
  // direct sale shows the queue and the rest shows desks. A custom theme with id 7 is picked when
  // the theme is ct-7, and stays undefined when none fits.
  return {
    rest: { name, logo },
    config: { ...config, custom_theme: themes.find(({ id }) => config['theme'] === `ct-${id}`) },
    mode: !isOn ? 'off' : isDirectSale ? 'prep' : 'desk',
    tickets: isDirectSale ? queueTickets(business) : deskTickets(business),
  };
}

/**
 * Cuts the queue's records down to the four fields that desk tickets have too, so a screen reads
 * both alike.
 */
function queueTickets(business: Business): Fields[] {
  const records = listAnswer(business, listOrders(business, false))['orders'] as Fields[];
  return records.map(({ _id, label, ready, ready_age_seconds }) => ({
    id: _id,
    label,
    ready,
    ready_age_seconds,
  }));
}

function deskTickets(business: Business): Fields[] {
  const { saloonIds } = boardSettings(business);
  // Tickets follow the order of the saloons in the settings, then that of their desks. An id
  // without a saloon adds nothing, and desks of online platforms are left out.
  return saloonIds
    .flatMap((id) => business.saloons.find(({ _id }) => _id === id)?.desks ?? [])
    .filter((desk) => hasOpenCheck(desk) && !desk['online_platform'])
    .map((desk) => {
      // A desk without this record counts as not ready.
      const { hazirlandi, hazirlandi_at } = (desk['siparis_ekrani'] ?? {}) as Fields;
      const ready = hazirlandi === true;
      // The age has a meaning only once the order is ready; until then it is null.
      const ready_age_seconds = ready ? secondsSince(Date.parse(String(hazirlandi_at))) : null;
      return { id: desk._id, label: labelOf(desk.adisyon!), ready, ready_age_seconds };
    });
}
