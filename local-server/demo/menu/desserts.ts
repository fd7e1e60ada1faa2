/*
 * Holds the desserts as one category of plain data for the Mutfak printer, exported as an array
 * like the other menu files so that menus of one or more categories have the same shape.
 */
import type { Category } from '../dishes.ts';

/**
 * Dishes without a picture fall under the category's subject, while a pale milk dessert borrows
 * meze-0. Two slices of baklava at 55% of 340 come to 187. Seasons are told only in desc, as text
 * for the reader.
 */
const sweets: Category = {
  name: 'Tatlılar',
  printer: 'Mutfak',
  pictures: 'sweet',
  dishes: [
    {
      name: 'Künefe',
      price: 320,
      desc: 'Hatay peyniri, antep fıstığı, sıcak',
      extras: { Yanına: { choices: { Dondurma: 80, Kaymak: 70 }, max: 2 } },
    },
    {
      name: 'Fıstıklı Baklava',
      price: 340,
      desc: 'Dört dilim, Gaziantep',
      portions: { 'İki dilim': '55%' },
      extras: { Yanına: { choices: { Dondurma: 80, Kaymak: 70 }, max: 2 } },
    },
    { name: 'Katmer', price: 380, desc: 'Kaymaklı, fıstıklı, iki kişilik' },
    {
      name: 'Fırın Sütlaç',
      picture: 'meze-0',
      price: 190,
      desc: 'Fındık ve ceviz ile',
      recipe: { optional: ['Fındık, ceviz', 'Tarçın'], fixed: ['Süt', 'Pirinç'] },
    },
    { name: 'Kazandibi', price: 190 },
    { name: 'Tavukgöğsü', price: 190 },
    { name: 'Kabak Tatlısı', price: 210, desc: 'Tahin ve ceviz ile' },
    { name: 'Ayva Tatlısı', price: 210, desc: 'Kaymak ile, kış aylarında' },
    { name: 'İrmik Helvası', price: 200, desc: 'Ortasında dondurma' },
    { name: 'Trileçe', picture: 'sweet-3', price: 220, desc: 'Karamelli' },
    { name: 'San Sebastian', price: 290, desc: 'Sıcak Belçika çikolatası ile' },
    {
      name: 'Maraş Dondurması',
      picture: 'meze-0',
      price: 210,
      asks: { Çeşit: ['Sade', 'Fıstıklı', 'Çikolatalı', 'Karışık'] },
    },
    { name: 'Meyve Tabağı', picture: 'salad-1', price: 390, desc: 'Mevsim meyveleri' },
  ],
};

export const desserts = [sweets];
