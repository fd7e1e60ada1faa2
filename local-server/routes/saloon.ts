/*
 * Lists, opens, saves and removes the rooms of a business, and provides two tests that other
 * routes share: whether a table still owes something and whether two names are the same. Rooms
 * live in `business.saloons` and hold their tables themselves, so removing a room removes its
 * tables too; that is why open checks are looked for first.
 */
import { saloonOf } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { isActive } from '../checks.ts';
import { newId } from '../ids.ts';
import { DeskStatus, type Desk, type Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';

export const saloon: Routes<BusinessCall> = {
  /** The rooms without their tables: those come when a room is opened. */
  'GET /saloon/get_saloons': ({ business }) =>
    business.saloons.map(({ desks, ...room }) => ({
      ...room,
      desk_count: desks.length,
      busy_desk_count: desks.filter((desk) => desk.status !== DeskStatus.free).length,
    })),

  'GET /saloon/get': ({ business, query }) => {
    const room = saloonOf(business, query['saloon_id']);
    // Rooms marked in `totalsOnly` go out with the sums of their checks but without the lines.
    return business.totalsOnly.has(room._id) ? { ...room, desks: room.desks.map(withoutLines) } : room;
  },

  'POST /saloon/save': ({ business, body, announce }) => {
    const { _id, name, ...kept } = body['saloon'] as Fields;
    const wanted = String(name ?? '').trim();
    if (!wanted) throw new Refusal("Salon adı ve restoran id'si zorunludur.");
    // The room being saved is skipped, so it can keep its name; a new one has no id and is
    // compared with all.
    if (business.saloons.some((other) => other._id !== _id && sameName(other.name, wanted)))
      throw new Refusal(`${wanted} adında bir salon zaten mevcut`);
    const saved = _id ? saloonOf(business, _id) : { _id: newId(), name: '', type: '', desks: [] };
    // The trimmed name is written last.
    Object.assign(saved, kept, { name: wanted });
    if (!_id) business.saloons.push(saved);
    announce('qr_saloon_refresh', { saloon_id: saved._id });
    return saved;
  },

  'POST /saloon/remove': ({ business, body, announce }) => {
    // For an unknown id the position is -1, the room undefined, and the refusal comes before
    // `splice`.
    const position = business.saloons.findIndex((one) => one._id === body['saloon_id']);
    const room = business.saloons[position];
    if (!room) throw new Refusal('Silinecek salon bulunamadı veya zaten silinmiş.');
    if (room.desks.some(hasOpenCheck))
      throw new Refusal('Bu salonda hesabı kapanmamış masalar bulunduğu için salon silinemez.');
    business.saloons.splice(position, 1);
    announce('qr_saloon_refresh', { saloon_id: room._id });
    return {};
  },
};

/**
 * Works on copies, so the stored check keeps its lines. A desk without a check passes through
 * unchanged.
 */
function withoutLines({ adisyon, ...desk }: Desk) {
  return { ...desk, adisyon: adisyon && { ...adisyon, items: undefined, merged_items: undefined } };
}

export function hasOpenCheck(desk: Desk): boolean {
  // A check counts as open while at least one line is active; an empty check does not hold the
  // table.
  return desk.adisyon?.items.some(isActive) ?? false;
}

export function sameName(a: string, b: string): boolean {
  // Turkish rules decide the lower case: `BALIK` equals `balık`, but not `balik`.
  return a.trim().toLocaleLowerCase('tr') === b.trim().toLocaleLowerCase('tr');
}
