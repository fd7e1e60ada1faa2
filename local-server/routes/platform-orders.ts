/*
 * Serves the tills' side of delivery platform orders and, under `/__local/`, plays the platforms
 * themselves. `familyOf` builds the same set of routes for each platform from its own addresses,
 * and a few routes that do not fit the pattern are written out beside them. Orders start in
 * `placeOrder`, move on through `takeStep`, and get a table from `deskOfOrder`; `tell` then sends
 * the news under the event name that the platform uses. Closed branches and branch hours are kept
 * on the business, where the list of branches reads them back.
 */
import type { Business } from '../business.ts';
import type { BusinessCall, Call, Routes } from '../calls.ts';
import { isActive } from '../checks.ts';
import { log } from '../open-check.ts';
import { orderRecord } from '../platforms/order-records.ts';
import {
  deskOfOrder,
  isListed,
  placeOrder,
  platformOrderOf,
  takeStep,
  type PlatformOrder,
  type Step,
} from '../platforms/platform-order.ts';
import {
  isPlatform,
  isSwitchedOn,
  knowsKey,
  openRooms,
  splitNights,
  usualHours,
  platformNames,
  platforms,
  platformSettings,
  type Platform,
  type WorkingDay,
} from '../platforms/platforms.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import type { LocalServer } from '../server.ts';

/** Under which addresses each platform's orders take their steps. */
const addresses: Record<Platform, Partial<Record<Step, string>>> = {
  deliveryhero: { prepare: 'prepared', dispatch: 'picked_up', complete: 'delivered' },
  trendyol: { prepare: 'prepare', dispatch: 'shipped', complete: 'delivered' },
  fuudy: { dispatch: 'ontheway', complete: 'complete' },
  migrosyemek: { prepare: 'prepare', dispatch: 'shipped', complete: 'delivered' },
  reztoran: { prepare: 'prepare', dispatch: 'handover', complete: 'deliver' },
  getir: {},
};

/** What the tills ask of the platforms. */
export const platformOrders: Routes<BusinessCall> = {
  ...Object.fromEntries(platformNames.flatMap((platform) => Object.entries(familyOf(platform)))),

  'PUT /trendyol/rest/working-hours': ({ business, body }) => {
    refuseStrangers(business, 'trendyol', body['platformRestaurantId']);
    const hours = splitNights(body['workingHours'] as WorkingDay[]);
    // Kept under the id as a string, the form in which the list of branches looks it up; new hours
    // replace the earlier ones.
    business.branchHours.set(String(body['platformRestaurantId']), hours);
    return {};
  },

  'PUT /trendyol/rest/delivery-time': ({ business, body }) => {
    refuseStrangers(business, 'trendyol', body['platformRestaurantId']);
    // Equal limits are refused too: 30 to 30 fails, 30 to 40 passes.
    if (Number(body['min']) >= Number(body['max'])) throw new Refusal('Teslimat süresi geçersiz.');
    return {};
  },

  /** Nobody will eat it: what becomes of the ingredients of dishes with a recipe, somebody has to say (`envanter`). */
  'POST /online-orders/desk-cancel': ({ business, body, announce }) => {
    const order = platformOrderOf(business, body['notification_id']);
    // The room is needed as well as the desk, because the desk is later taken out of that room's
    // list.
    const room = business.saloons.find(({ desks }) => desks.some(({ _id }) => _id === order.deskId));
    const desk = room?.desks.find(({ _id }) => _id === order.deskId);
    const items = desk?.adisyon?.items.filter(isActive) ?? [];
    // A table that is gone or has no active lines is answered with a code instead of a refusal, so
    // asking twice does no harm.
    if (!room || !desk || !items.length) return { code: 'NOTHING_TO_CANCEL' };
    const recete_count = items.filter((line) => line['recete']).length;
    const about = { item_count: items.length, recete_count, desk_name: desk.name };
    // Asked before anything is changed, so the till can send the same call again with the choice.
    // Any value counts as an answer, even false; only a missing one brings the question.
    if (recete_count && body['envanter'] === undefined)
      return { code: 'INVENTORY_CHOICE_REQUIRED', ...about };
    // Logged while the desk still stands in its room, with the lines that go away with it.
    log(business, desk, 'desk.cancel', order.platform, { items, reason: body['reason'] });
    room.desks.splice(room.desks.indexOf(desk), 1);
    announce('desk_update', { desk_id: desk._id, saloon_id: room._id });
    return { code: 'CANCELED', desk_closed: true, ...about };
  },
};

/**
 * Returns the routes of one platform, keyed by method and address, ready to be spread into
 * `platformOrders`. All handlers close over `platform`, so one body of code serves them all.
 */
function familyOf(platform: Platform): Routes<BusinessCall> {
  const { reasons, branches } = platforms[platform];
  // Every platform can accept and reject; the table above adds the rest. The step `dispatch` thus
  // sits at `/trendyol/order/shipped` but at `/fuudy/order/ontheway`, and `getir` has just the
  // two.
  const steps = { accept: 'accept', reject: 'reject', ...addresses[platform] };
  const cancelOptions = platform === 'deliveryhero' ? 'cancel_options' : 'cancel-options';
  const setStatus = platform === 'deliveryhero' ? 'rest/status/set' : 'rest/status';
  return {
    [`GET /${platform}/orders`]: ({ business, query }) => {
      refuseStrangers(business, platform, query['remote_id']);
      return business.platformOrders
        .filter((order) => order.platform === platform)
        .filter(({ remoteId }) => [undefined, remoteId].includes(query['remote_id']))
        .filter(isListed)
        .map((order) => orderRecord(order, business.rest._id));
    },

    ...Object.fromEntries(
      Object.entries(steps).map(([step, address]) => [
        `PUT /${platform}/order/${address}`,
        ({ server, business, body }: BusinessCall) => {
          const order = platformOrderOf(business, body['notification_id']);
          // The reason may come under either name, and steps without one pass an empty string.
          takeStep(order, step as Step, String(body['reason'] ?? body['reason_id'] ?? ''));
          // A rejection made at a till also goes out as an update; "cancelled" is kept for one
          // that comes from the platform's side.
          tell(server, business, order, 'updated');
          return {};
        },
      ]),
    ),

    [`POST /${platform}/order/open_desk`]: ({ business, body, announce }) => {
      const order = platformOrderOf(business, body['notification_id']);
      // Read before `deskOfOrder` runs, so that only the first opening is announced; a later call
      // just returns the desk.
      const isNew = !order.deskId;
      const desk = deskOfOrder(business, order);
      if (isNew) announce('desk_update', { desk_id: desk._id, saloon_id: desk.room_id });
      return desk;
    },

    [`GET /${platform}/${cancelOptions}`]: () => reasons,

    [`GET /${platform}/rests`]: ({ business, query }) => {
      refuseStrangers(business, platform, query['remote_id']);
      // A branch counts as open unless its key is in `closedBranches`, so nothing has to be set up
      // for a new one.
      return branches
        .filter(({ id }) => [undefined, id].includes(query['remote_id']))
        .map(({ id, name }) => ({
          _id: id,
          remote_id: id,
          rest_name: name,
          platformVendorId: id,
          availabilityState: business.closedBranches.has(`${platform} ${id}`) ? 'CLOSED' : 'OPEN',
          _workingHours:
            platform === 'trendyol'
              ? (business.branchHours.get(id) ?? usualHours())
              : { start_time: '10:00', end_time: '23:00' },
        }));
    },

    [`PUT /${platform}/${setStatus}`]: ({ business, body }) => {
      // Must have the same form, platform, space and id, as the key that the list of branches
      // checks, or the change would not show there.
      const branch = `${platform} ${body['remote_id']}`;
      // Only the exact word OPEN opens a branch; any other value, or none, closes it.
      const isOpen = body['availabilityState'] === 'OPEN';
      if (isOpen) business.closedBranches.delete(branch);
      else business.closedBranches.add(branch);
      return { availabilityState: isOpen ? 'OPEN' : 'CLOSED' };
    },

    // Nothing is fetched here: the answer is fixed, and orders come in through `placeOrder`.
    [`POST /${platform}/orders/poll`]: () => ({ enabled: true, polled: true, throttled: false }),
  };
}

/** Nobody hears anything of a platform with the wrong keys. */
function refuseStrangers(business: Business, platform: Platform, remoteId: unknown): void {
  if (!knowsKey(business, platform, remoteId))
    throw new Refusal(`${platforms[platform].label} anahtarları tanımıyor.`);
}

/** The hungry city, and the business's dealings with the platforms. */
export const hungryCity: Routes<Call> = {
  'GET /__local/platforms': ({ server }) => {
    // These routes get a plain `Call` with no business in it, so they work on the one in
    // `server.state.played`.
    const { played: business } = server.state;
    return platformNames.map((name) => ({
      name,
      label: platforms[name].label,
      /** What the owner types in on the platform's page. */
      branches: platforms[name].branches.map((branch) => platforms[name].codes(branch)),
      isOn: isSwitchedOn(business, name),
      orders: business.platformOrders.filter(({ platform }) => platform === name).toReversed(),
    }));
  },

  /** An order that has been accepted, on its table. `wishes` as in `placeOrder`. */
  'POST /__local/platforms/order': ({ server, body }) => {
    const { played: business } = server.state;
    const order = placeOrder(business, platformNamed(body['platform'] ?? 'trendyol'), body);
    // Accepted before it gets its table, the same order of steps as when a till does it in two
    // calls.
    takeStep(order, 'accept');
    const desk = deskOfOrder(business, order);
    server.channel.emit('desk_update', { desk_id: desk._id, saloon_id: desk.room_id }, business.rest._id);
    return desk;
  },

  /** As if the owner had switched a platform on, with one branch and its tickets, or off. */
  'POST /__local/platforms/:platform': ({ server, path, body }) => {
    // Checked first, so an unknown name is refused with 400 before any setting changes.
    const platform = platformNamed(path['platform']);
    // Anything but an explicit false switches the platform on, an empty body included.
    const settings = server.changeSettings(() => platformSettings(platform, body['on'] !== false));
    const { played: business } = server.state;
    // Guests' pages are told to refresh only when `openRooms` reports something for the changed
    // settings.
    if (openRooms(business)) server.channel.emit('qr_saloon_refresh', {}, business.rest._id);
    return settings;
  },

  /** Somebody orders there. `wishes` as in `placeOrder`. */
  'POST /__local/platforms/:platform/order': ({ server, path, body }) => {
    const { played: business } = server.state;
    const order = placeOrder(business, platformNamed(path['platform']), body);
    tell(server, business, order, 'new');
    return order;
  },

  /** The platform, its courier or its guest changes an order: a `step`, with the `reason` of a rejection. */
  'POST /__local/platform-orders/:order': ({ server, path, body }) => {
    const { played: business } = server.state;
    const order = platformOrderOf(business, path['order']);
    takeStep(order, body['step'] as Step, String(body['reason'] ?? ''));
    // Only a rejection is told as a cancellation, with its reason; the other steps are updates.
    tell(server, business, order, body['step'] === 'reject' ? 'cancelled' : 'updated');
    return order;
  },
};

/**
 * Narrows a name from a path or body to `Platform`, so the lookups keyed by it cannot miss.
 */
function platformNamed(name: unknown): Platform {
  if (!isPlatform(name)) throw new Refusal(`There is no platform ${name}.`, null, 400);
  return name;
}

/** Some platforms announce a changed order as they do a new one. */
function tell(
  server: LocalServer,
  business: Business,
  order: PlatformOrder,
  news: 'new' | 'updated' | 'cancelled',
): void {
  const { platform, id, number, cancelReason } = order;
  const hasUpdates = platform !== 'fuudy' && platform !== 'migrosyemek';
  // Decides whether the event name stays bare. An update gives `trendyol_order_updated` but plain
  // `fuudy_order`, while a cancellation gets its suffix on every platform.
  const isPlain = news === 'new' || (news === 'updated' && !hasUpdates);
  const notice: Fields = { notification_id: id, code: number };
  if (news === 'cancelled') {
    // A setting that was never made counts as on; only an explicit false turns it off.
    const isCleared = business.rest.settings['entegrasyon_otomatik_iptal'] !== false;
    // The choice is needed only if the order had a table, and an empty `deskId` means it had none.
    Object.assign(notice, { reason: cancelReason, needs_inventory_choice: isCleared && order.deskId !== '' });
  }
  server.channel.emit(`${platform}_order${isPlain ? '' : `_${news}`}`, notice, business.rest._id);
}
