/*
 * Creates a business for an account and afterwards keeps its record up to date. `setup` works with
 * an account alone, while the routes in `rest` need a business to exist already. Those write
 * straight into `business.rest`, the object that other routes read their settings from, so a
 * change takes effect with the next request.
 */
import type { AccountCall, BusinessCall, Routes } from '../calls.ts';
import { newBusiness, type Wishes } from '../new-business.ts';
import { openRooms } from '../platforms/platforms.ts';
import type { Fields, Staff } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { startSession } from './auth.ts';

export const setup: Routes<AccountCall> = {
  'POST /rest/create': ({ server, account, body, language }) => {
    // An account holds one business at most.
    if (server.state.businessOf(account)) throw new Refusal('ALREADY_HAS_REST');
    const business = newBusiness(body as Wishes, language, account.phone_country);
    server.state.businesses.push(business);
    account.rest_id = business.rest._id;
    return startSession(server, account);
  },
};

/** The business record, its staff and its settings; the till that changes them tells the others. */
export const rest: Routes<BusinessCall> = {
  'POST /rest/update_settings': ({ business, body, announce }) => {
    const patch = body['settings'];
    if (!patch || typeof patch !== 'object') throw new Refusal('settings is required and must be an object');
    // Merges the top level only: keys not named stay, but a nested object such as `order_screen`
    // is replaced whole, so the till has to send it complete.
    Object.assign(business.rest.settings, patch as Fields);
    // The favourites stand in the menus.
    if ('favori_urunler_hep_gozuksun' in patch)
      announce('menu_updated', { version: String(++business.menuVersion) });
    // Does not look at which setting changed; any accepted patch can send it.
    if (openRooms(business)) announce('qr_saloon_refresh', {});
    return business.rest.settings;
  },

  'POST /payment/update_method': ({ business, body }) => {
    Object.assign(business.rest.settings, body['method'] as Fields);
    return {};
  },

  'POST /rest/save_info': ({ business, body }) => {
    // Other fields in the body are ignored, and a listed field that is absent keeps its value.
    for (const field of ['unvan', 'vergi_no', 'address', 'location'])
      if (field in body) business.rest[field] = body[field];
    return business.rest;
  },

  'POST /rest/save_manager': ({ business, body }) => {
    // A request without `managers` clears the address stored before.
    business.rest['manager_email'] = String(body['managers'] ?? '');
    return {};
  },

  'POST /rest/save_phone': ({ business, body }) => {
    business.rest['telephone'] = String(body['phones'] ?? '');
    return {};
  },

  'POST /rest/save_personnel': ({ business, body }) => {
    const saved = body['personnel'] as Staff;
    if (!saved?.email?.trim()) throw new Refusal('invalid personnel');
    const staff = business.rest.personels;
    // The email is the key. A known one replaces the whole entry, so fields left out are lost; a
    // changed one adds a second member and leaves the old entry in place.
    const position = staff.findIndex((member) => member.email === saved.email);
    if (position < 0) staff.push(saved);
    else staff[position] = saved;
    return saved;
  },

  'POST /rest/remove_personnel': ({ business, body }) => {
    const staff = business.rest.personels;
    // The field is called a name, but it is matched against the email.
    const position = staff.findIndex((member) => member.email === body['personnel_name']);
    if (position < 0) throw new Refusal('personnel_not_found');
    staff.splice(position, 1);
    return {};
  },
};
