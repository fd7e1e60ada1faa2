/*
 * Holds the hot and cold soft drinks as plain data, both for the Bar printer. The drinks show the
 * forms a choice can take: a list of answers without prices, or a map from answer to surcharge.
 */
import type { Category, Dish } from '../dishes.ts';

/**
 * Shared by four coffees, so a change here reaches them all. The amounts are added to the price: a
 * 180 Latte with Yulaf makes 220.
 */
const milk: Dish['asks'] = { Süt: { Normal: 0, Laktozsuz: 25, Yulaf: 40 } };

/**
 * The tea dishes name tea pictures because the category's subject is a coffee cup seen from above.
 * Duble is a full price here, 190 and not 130 + 190.
 */
const hot: Category = {
  name: 'Sıcak İçecekler',
  printer: 'Bar',
  pictures: 'coffee',
  dishes: [
    { name: 'Çay', picture: 'tea-0', price: 45 },
    { name: 'Fincan Çay', picture: 'tea-1', price: 70 },
    {
      name: 'Türk Kahvesi',
      picture: 'coffee-0',
      price: 130,
      desc: 'Lokum ile',
      asks: { Şeker: ['Sade', 'Az şekerli', 'Orta', 'Şekerli'] },
      portions: { Duble: 190 },
    },
    { name: 'Espresso', picture: 'coffee-3', price: 120, portions: { Duble: 150 } },
    { name: 'Americano', picture: 'coffee-6', price: 150 },
    { name: 'Latte', picture: 'coffee-2', price: 180, asks: milk },
    { name: 'Cappuccino', picture: 'coffee-1', price: 180, asks: milk },
    { name: 'Flat White', picture: 'coffee-4', price: 190, asks: milk },
    { name: 'Sıcak Çikolata', picture: 'coffee-7', price: 190 },
    { name: 'Salep', picture: 'coffee-5', price: 190, desc: 'Tarçınlı, kış aylarında' },
    { name: 'Ihlamur', picture: 'tea-3', price: 130, desc: 'Bal ve limon ile' },
    { name: 'Adaçayı', picture: 'tea-4', price: 120 },
  ],
};

/**
 * The codes come under four keys, barcode, barkod, plu and ean, and as a string, a number or a
 * list. Whatever reads them has to cope with these forms, so keep the variety when editing.
 */
const cold: Category = {
  name: 'Soğuk İçecekler',
  printer: 'Bar',
  pictures: 'glass',
  dishes: [
    { name: 'Su', picture: 'glass-0', price: 40, desc: '33 cl', codes: { barcode: '8690001001018' } },
    {
      name: 'Büyük Su',
      picture: 'glass-0',
      price: 80,
      desc: '75 cl, cam şişe',
      codes: { barkod: '8690001001025' },
    },
    { name: 'Maden Suyu', picture: 'glass-0', price: 70, asks: { Çeşit: ['Sade', 'Limonlu', 'Elmalı'] } },
    { name: 'Ayran', picture: 'glass-0', price: 75, desc: 'Yayık', codes: { plu: 1018 } },
    { name: 'Şalgam', picture: 'glass-4', price: 80, asks: { Acı: ['Acısız', 'Acılı'] } },
    { name: 'Kola', picture: 'glass-1', price: 110, desc: '33 cl', asks: { Çeşit: ['Normal', 'Şekersiz'] } },
    {
      name: 'Gazoz',
      picture: 'glass-0',
      price: 100,
      desc: '25 cl, cam şişe',
      codes: { ean: ['8690001001032', '8690001001049'] },
    },
    { name: 'Soğuk Çay', picture: 'glass-3', price: 110, asks: { Çeşit: ['Şeftali', 'Limon'] } },
    { name: 'Ev Limonatası', picture: 'glass-2', price: 150, desc: 'Naneli' },
    { name: 'Taze Portakal Suyu', picture: 'glass-3', price: 170 },
    { name: 'Nar Suyu', picture: 'glass-4', price: 180, desc: 'Mevsiminde' },
    { name: 'Osmanlı Şerbeti', picture: 'glass-4', price: 140, desc: 'Demirhindi, karanfil' },
    { name: 'Soğuk Latte', picture: 'glass-5', price: 200, asks: milk },
  ],
};

export const drinks = [hot, cold];
