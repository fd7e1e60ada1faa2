import { freeDesk, type Business } from '../business.ts';
import { idOf } from '../ids.ts';
import type { Desk } from '../records.ts';
import { demoBusiness } from './business.ts';

const sizes = { rooms: 10, tables: 40, menus: 5, categories: 20, products: 200 };

/** The same business grown out of proportion, for measuring: 400 tables and 20,000 products. */
export function largeBusiness(url: string): Business {
  const business = demoBusiness(url);
  const restId = business.rest._id;
  const openDesks = business.saloons.flatMap((saloon) => saloon.desks).filter((desk) => desk.adisyon);
  return {
    ...business,
    guestRequests: [],
    menus: times(sizes.menus, (m) => ({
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
    })),
    saloons: times(sizes.rooms, (r) => {
      const saloonId = idOf('large saloon', r);
      const tables = times(sizes.tables, (t) => {
        const desk = freeDesk(
          idOf('large desk', r, t),
          `Masa ${(r - 1) * sizes.tables + t}`,
          restId,
          saloonId,
        );
        // Every other table is taken, by the bistro's guests over and over.
        if (t % 2) return desk;
        const taken = structuredClone(openDesks[(t / 2) % openDesks.length]);
        return { ...taken, _id: desk._id, name: desk.name, room_id: saloonId } as Desk;
      });
      return { _id: saloonId, name: `Kat ${r}`, type: '', desks: tables };
    }),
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

function times<T>(count: number, make: (n: number) => T): T[] {
  return Array.from({ length: count }, (_, i) => make(i + 1));
}
