/*
 * Builds an oversized business for measuring by taking the demo bistro and swapping its rooms,
 * customers and floor plans for generated ones, while its own menus stay behind five new ones.
 * Names and prices are computed from counters, so they come out the same on each run. The rooms
 * are made before the result is put together, because the floor plans are derived from them.
 */
import { freeDesk, type Business } from '../business.ts';
import { idOf } from '../ids.ts';
import { demoBusiness } from './business.ts';
import { manyCustomers } from './customers.ts';
import { largeFloorPlans } from './floor-plans.ts';
import { openTables } from './rooms.ts';
import { seat } from './seating.ts';

/**
 * Tables count per room, categories per menu and products per category: 5 × 20 × 200 makes the
 * 20,000 products.
 */
const sizes = { rooms: 10, tables: 40, menus: 5, categories: 20, products: 200, customers: 20_000 };

/** The same business grown out of proportion, for measuring: 400 tables, 20,000 products, 20,000 customers. */
export function largeBusiness(url: string): Business {
  const business = demoBusiness(url);
  const restId = business.rest._id;
  const bistroMenus = business.menus;
  // Prices stay between 20 and 499. Menu 1, category 1, product 1 costs 20 + 53 = 73 and is named
  // "Zeytin 101001".
  const shelves = times(sizes.menus, (m) => ({
    _id: idOf('large menu', m),
    name: `Reyon ${m}`,
    sub_categories: times(sizes.categories, (c) => ({
      _id: idOf('large category', m, c),
      name: `Raf ${m}-${c}`,
      products: times(sizes.products, (p) => ({
        _id: idOf('large product', m, c, p),
        name: `${goods[(p - 1) % goods.length]} ${m}${String(c).padStart(2, '0')}${String(p).padStart(3, '0')}`,
        price: 20 + ((p * 37 + c * 11 + m * 5) % 480),
        desc: '',
        kdv: 10,
        category: `Raf ${m}-${c}`,
        printer: 'Mutfak',
        imageURL: '',
      })),
    })),
  }));
  const saloons = times(sizes.rooms, (r) => {
    const saloonId = idOf('large saloon', r);
    const desks = times(sizes.tables, (t) => {
      // Numbering runs on across rooms, so room 2 starts at Masa 41 and room 10 ends at 400, the
      // checkNumber below.
      const number = (r - 1) * sizes.tables + t;
      const desk = freeDesk(idOf('large desk', r, t), `Masa ${number}`, restId, saloonId);
      // Every other table is taken, by the bistro's guests over and over.
      if (t % 2 === 0) seat(desk, openTables[(t / 2) % openTables.length]!, number, bistroMenus);
      return desk;
    });
    return { _id: saloonId, name: `Kat ${r}`, type: '', desks };
  });
  return {
    ...business,
    guestRequests: [],
    events: [],
    checkNumber: sizes.rooms * sizes.tables,
    menus: [...shelves, ...bistroMenus],
    saloons,
    customers: manyCustomers(sizes.customers),
    floorPlans: largeFloorPlans(saloons),
    totalsOnly: new Set([idOf('large saloon', sizes.rooms)]),
  };
}

const goods = [
  'Zeytin',
  'Peynir',
  'Makarna',
  'Pirinç',
  'Deterjan',
  'Şampuan',
  'Bisküvi',
  'Çikolata',
  'Kahve',
  'Çay',
];

/**
 * Counts from 1, which the table numbers and the even-table test above rely on.
 */
function times<T>(count: number, make: (n: number) => T): T[] {
  return Array.from({ length: count }, (_, i) => make(i + 1));
}
