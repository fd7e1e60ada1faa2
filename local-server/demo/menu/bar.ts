/*
 * Holds the alcoholic drinks as plain data, in two categories that go to the Bar printer. Nothing
 * is computed here. The picture names are the ones drawing() turns into SVG, where the number
 * picks the colours.
 */
import type { Category, Dish } from '../dishes.ts';

/**
 * A percentage instead of a sum, so the three wines can share it: a bottle of a 380 wine comes to
 * 1824.
 */
const bottles: Dish['portions'] = { 'Şişe (70 cl)': '480%' };

/**
 * There are four wine colours, so wine-4 shows the same drink as wine-0 on another tablecloth, and
 * wine-6 the same as wine-2.
 */
const rakiAndWine: Category = {
  name: 'Rakı & Şarap',
  printer: 'Bar',
  pictures: 'wine',
  alcohol: true,
  dishes: [
    { name: 'Rakı Tek', picture: 'wine-0', price: 240, desc: '4 cl', portions: { Duble: 420 } },
    { name: 'Rakı 20 cl', picture: 'wine-4', price: 980 },
    { name: 'Rakı 35 cl', picture: 'wine-0', price: 1590 },
    { name: 'Rakı 70 cl', picture: 'wine-4', price: 2890 },
    { name: 'Kırmızı Şarap', picture: 'wine-1', price: 380, desc: 'Öküzgözü, kadeh', portions: bottles },
    { name: 'Beyaz Şarap', picture: 'wine-2', price: 380, desc: 'Narince, kadeh', portions: bottles },
    { name: 'Roze', picture: 'wine-3', price: 380, desc: 'Çalkarası, kadeh', portions: bottles },
    { name: 'Köpüklü Şarap', picture: 'wine-6', price: 450, desc: 'Kadeh' },
  ],
};

/**
 * The beers and the whisky name a picture of another subject, since the category's own is a
 * cocktail glass. A portion can cost less than the dish: 190 for the small beer against 260.
 */
const beerAndCocktails: Category = {
  name: 'Bira & Kokteyl',
  printer: 'Bar',
  pictures: 'cocktail',
  alcohol: true,
  dishes: [
    { name: 'Fıçı Bira', picture: 'beer-0', price: 260, desc: '50 cl', portions: { 'Küçük (33 cl)': 190 } },
    { name: 'Şişe Bira', picture: 'beer-1', price: 240, desc: '50 cl' },
    { name: 'Filtresiz Bira', picture: 'beer-4', price: 290, desc: '50 cl' },
    { name: 'Buğday Birası', picture: 'beer-3', price: 330, desc: '50 cl' },
    { name: 'Aperol Spritz', picture: 'cocktail-0', price: 560 },
    { name: 'Negroni', picture: 'cocktail-1', price: 590 },
    { name: 'Mojito', picture: 'cocktail-2', price: 570 },
    { name: 'Margarita', picture: 'cocktail-3', price: 580 },
    {
      name: 'Cin Tonik',
      picture: 'cocktail-8',
      price: 560,
      asks: { Aroma: ['Limon', 'Salatalık', 'Biberiye'] },
    },
    { name: 'Lale Sour', picture: 'cocktail-4', price: 590, desc: 'Rakı, ayva, limon, yumurta akı' },
    { name: 'Viski', picture: 'glass-3', price: 480, desc: '4 cl', portions: { Duble: 860 } },
  ],
};

export const bar = [rakiAndWine, beerAndCocktails];
