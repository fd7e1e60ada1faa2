import type { Category, Dish } from '../dishes.ts';

const milk: Dish['asks'] = { Süt: { Normal: 0, Laktozsuz: 25, Yulaf: 40 } };

const hot: Category = {
  name: 'Sıcak İçecekler',
  printer: 'Bar',
  dishes: [
    { name: 'Çay', price: 45 },
    { name: 'Fincan Çay', price: 70 },
    {
      name: 'Türk Kahvesi',
      price: 130,
      desc: 'Lokum ile',
      asks: { Şeker: ['Sade', 'Az şekerli', 'Orta', 'Şekerli'] },
      portions: { Duble: 190 },
    },
    { name: 'Espresso', price: 120, portions: { Duble: 150 } },
    { name: 'Americano', price: 150 },
    { name: 'Latte', price: 180, asks: milk },
    { name: 'Cappuccino', price: 180, asks: milk },
    { name: 'Flat White', price: 190, asks: milk },
    { name: 'Sıcak Çikolata', price: 190 },
    { name: 'Salep', price: 190, desc: 'Tarçınlı, kış aylarında' },
    { name: 'Ihlamur', price: 130, desc: 'Bal ve limon ile' },
    { name: 'Adaçayı', price: 120 },
  ],
};

const cold: Category = {
  name: 'Soğuk İçecekler',
  printer: 'Bar',
  dishes: [
    { name: 'Su', price: 40, desc: '33 cl' },
    { name: 'Büyük Su', price: 80, desc: '75 cl, cam şişe' },
    { name: 'Maden Suyu', price: 70, asks: { Çeşit: ['Sade', 'Limonlu', 'Elmalı'] } },
    { name: 'Ayran', price: 75, desc: 'Yayık' },
    { name: 'Şalgam', price: 80, asks: { Acı: ['Acısız', 'Acılı'] } },
    { name: 'Kola', price: 110, desc: '33 cl', asks: { Çeşit: ['Normal', 'Şekersiz'] } },
    { name: 'Gazoz', price: 100, desc: '25 cl, cam şişe' },
    { name: 'Soğuk Çay', price: 110, asks: { Çeşit: ['Şeftali', 'Limon'] } },
    { name: 'Ev Limonatası', price: 150, desc: 'Naneli' },
    { name: 'Taze Portakal Suyu', price: 170 },
    { name: 'Nar Suyu', price: 180, desc: 'Mevsiminde' },
    { name: 'Osmanlı Şerbeti', price: 140, desc: 'Demirhindi, karanfil' },
    { name: 'Soğuk Latte', price: 200, asks: milk },
  ],
};

export const drinks = [hot, cold];
