import type { Category, Dish } from '../dishes.ts';

const bottles: Dish['portions'] = { 'Şişe (70 cl)': '480%' };

const rakiAndWine: Category = {
  name: 'Rakı & Şarap',
  printer: 'Bar',
  alcohol: true,
  dishes: [
    { name: 'Rakı Tek', price: 240, desc: '4 cl', portions: { Duble: 420 } },
    { name: 'Rakı 20 cl', price: 980 },
    { name: 'Rakı 35 cl', price: 1590 },
    { name: 'Rakı 70 cl', price: 2890 },
    { name: 'Kırmızı Şarap', price: 380, desc: 'Öküzgözü, kadeh', portions: bottles },
    { name: 'Beyaz Şarap', price: 380, desc: 'Narince, kadeh', portions: bottles },
    { name: 'Roze', price: 380, desc: 'Çalkarası, kadeh', portions: bottles },
    { name: 'Köpüklü Şarap', price: 450, desc: 'Kadeh' },
  ],
};

const beerAndCocktails: Category = {
  name: 'Bira & Kokteyl',
  printer: 'Bar',
  alcohol: true,
  dishes: [
    { name: 'Fıçı Bira', price: 260, desc: '50 cl', portions: { 'Küçük (33 cl)': 190 } },
    { name: 'Şişe Bira', price: 240, desc: '50 cl' },
    { name: 'Filtresiz Bira', price: 290, desc: '50 cl' },
    { name: 'Buğday Birası', price: 330, desc: '50 cl' },
    { name: 'Aperol Spritz', price: 560 },
    { name: 'Negroni', price: 590 },
    { name: 'Mojito', price: 570 },
    { name: 'Margarita', price: 580 },
    { name: 'Cin Tonik', price: 560, asks: { Aroma: ['Limon', 'Salatalık', 'Biberiye'] } },
    { name: 'Lale Sour', price: 590, desc: 'Rakı, ayva, limon, yumurta akı' },
    { name: 'Viski', price: 480, desc: '4 cl', portions: { Duble: 860 } },
  ],
};

export const bar = [rakiAndWine, beerAndCocktails];
