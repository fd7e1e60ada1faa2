import type { Loyalty, Member } from '../loyalty.ts';
import type { Menu } from '../records.ts';

/** The stamp card of the bistro, and the guests who have one: some who come often, and one with a full card. */
export function loyaltyProgramme(menus: Menu[]): Loyalty {
  const products = menus.flatMap((menu) => menu.sub_categories.flatMap((category) => category.products));
  const gift = (name: string) => {
    const product = products.find((one) => one.name === name)!;
    return { _id: `gift-${product._id}`, item_id: product._id, item_name: name };
  };
  const earning = products.filter(({ category }) => category === products[0]?.category);
  return {
    welcome: { active: true, saved: true, amount: 10, discount_type: 'percent' },
    punch: {
      active: true,
      count: 8,
      items: earning.map(({ _id, name }) => ({ _id, name })),
      campaigns: [{ _id: 'eighth', count: 8, gifts: [gift('Türk Kahvesi'), gift('Fıstıklı Baklava')] }],
    },
    members: [
      member('5325550130', 'Nazlı', 'Yılmaz', 3),
      member('5325550131', 'Barış', 'Koç', 7),
      { ...member('5325550132', 'Ece', 'Kurt', 1), prizes: [{ _id: 'prize-ece', campaign: 'eighth' }] },
      // Typed the number where the staff does not see it.
      { ...member('5325550133', 'Deniz', '', 5), tel_hidden: true },
    ],
  };
}

const member = (tel: string, first_name: string, last_name: string, stamp: number): Member => ({
  _id: `guest-${tel}`,
  tel,
  tel_hidden: false,
  first_name,
  last_name,
  stamp,
  prizes: [],
});
