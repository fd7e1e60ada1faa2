/*
 * Builds a whole restaurant in memory, ready to be served. Menus and rooms come first, because
 * seating a party needs a desk and the dishes; the events that come out of it go into
 * `businessWith` with everything else. Records refer to each other by ids from `idOf`, which must
 * give the same id for the same words: the set `totalsOnly` names its room that way without
 * looking it up.
 */
import { businessWith, freeDesk, type Business } from '../business.ts';
import { idOf } from '../ids.ts';
import type { Fields, Saloon } from '../records.ts';
import { customers } from './customers.ts';
import { menuOf } from './dishes.ts';
import { floorPlans } from './floor-plans.ts';
import { loyaltyProgramme } from './guests.ts';
import { bar } from './menu/bar.ts';
import { desserts } from './menu/desserts.ts';
import { drinks } from './menu/drinks.ts';
import { kitchen } from './menu/kitchen.ts';
import { presets } from './presets.ts';
import { guestRequests, openTables, rooms, type GuestRequest } from './rooms.ts';
import { seat } from './seating.ts';
import { staff } from './staff.ts';

/**
 * The check number of the first open table; the others count on from it. With three open tables
 * they are 214, 215 and 216, and the business starts with 216 as its latest number.
 */
const firstCheck = 214;

/** A bistro in Istanbul in the middle of its evening. */
export function demoBusiness(url: string): Business {
  const restId = idOf('business', 'Lale Bistro');
  const menus = [
    menuOf('Mutfak', kitchen, url),
    menuOf('Tatlı', desserts, url),
    menuOf('İçecek', drinks, url),
    menuOf('Bar', bar, url),
  ];
  const saloons = Object.entries(rooms).map(([name, tables]) => {
    const saloonId = idOf('saloon', name);
    const desks = tables.map((table) => freeDesk(idOf('desk', name, table), table, restId, saloonId));
    return { _id: saloonId, name, type: '', desks };
  });
  // An open table whose room or name is not in `rooms` is left out without an error, but its place
  // still counts, so its check number stays unused.
  const events = openTables.flatMap((table, i) => {
    const room = saloons.find((saloon) => saloon.name === table.room);
    const desk = room?.desks.find((one) => one.name === table.table);
    return desk ? seat(desk, table, firstCheck + i, menus) : [];
  });
  return businessWith({
    rest: {
      _id: restId,
      name: 'Lale Bistro',
      unvan: 'Lale Yiyecek İçecek Ltd. Şti.',
      vergi_no: '6080712345',
      address: 'Serdar-ı Ekrem Cad. 24, Galata, İstanbul',
      location: [41.0256, 28.9741],
      telephone: '',
      manager_email: 'lale@demo.test, kerem@demo.test',
      logo: [],
      settings: { ...settings },
      personels: structuredClone(staff),
    },
    menus,
    saloons,
    events,
    customers: customers(),
    loyalty: loyaltyProgramme(menus),
    presets: presets(),
    floorPlans: floorPlans(saloons),
    totalsOnly: new Set([idOf('saloon', 'Bahçe')]),
    guestRequests: guestRequests.map((request, i) => asked(request, i, saloons)),
    checkNumber: firstCheck + openTables.length - 1,
  });
}

/** What a guest asked a few minutes ago. */
function asked({ table, ...request }: GuestRequest, i: number, saloons: Saloon[]): Fields {
  // A request names only its table, so the first room that has a table of that name is taken.
  // Without one, `desk_id` and `room` stay undefined.
  const room = saloons.find((saloon) => saloon.desks.some((desk) => desk.name === table));
  return {
    ...request,
    notification_id: idOf('guest request', i),
    desk_id: room?.desks.find((desk) => desk.name === table)?._id,
    desk: table,
    room: room?.name,
    created_at: new Date(Date.now() - 3 * 60_000).toISOString(),
  };
}

/**
 * Copied for each business, so that setting a field there leaves this constant as it is. The
 * printers have loopback addresses, which never lead off the machine.
 */
const settings: Fields = {
  ui_business_sector: 'restaurant',
  ulke: 'Türkiye',
  receipt_language: 'tr',
  para_birimi: '₺',
  personnel_pin_auto_unlock: true,
  loyalty: true,
  reztoran_entegrasyon: true,
  kampo: false,
  floor_plan: { default_view: 'grid' },
  order_receipt_printers: [
    { name: 'Mutfak', ip: '127.0.0.31' },
    { name: 'Bar', ip: '127.0.0.32' },
    { name: 'Adisyon', ip: '127.0.0.33' },
  ],
};
