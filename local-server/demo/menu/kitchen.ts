/*
 * Holds the food as plain data: eight categories, joined into one array at the end. A dish starts
 * from its price and may add portions, which replace that price by a sum or a percentage, extras
 * and asks, which add to it, and a recipe, which splits the ingredients into optional and fixed.
 * The constants at the top are shared by reference between several grill dishes. Dishes without a
 * picture of their own fall under the subject their category names.
 */
import type { Category, Dish } from '../dishes.ts';

/**
 * Percentages let three kebabs of different prices share one object. For Adana at 590, one and a
 * half portions come to 855.5 and Duble to 1121, so prices with a fraction do occur.
 */
const kebabPortions: Dish['portions'] = { 'Bir buçuk porsiyon': '145%', Duble: '190%' };

/**
 * Shared by four grill dishes. No max is set, unlike the pide toppings further down, which stop at
 * two. Adana with Pilav beside it makes 590 + 70 = 660.
 */
const besideTheGrill: Dish['extras'] = {
  Yanına: { choices: { 'Közlenmiş biber': 45, Pilav: 70, 'Patates kızartması': 95, Yoğurt: 60 } },
};

/**
 * The sea bass names a fish picture because the category's subject draws two meat skewers. Dana
 * Bonfile mixes both forms of a question: Pişme is a bare list, as the answer costs nothing, while
 * Sos is a map, as Mantar adds 60 and brings the dish to 1210. The other two sauces carry an
 * explicit 0, which a map needs for an answer without surcharge.
 */
const grill: Category = {
  name: 'Izgara',
  printer: 'Mutfak',
  pictures: 'grill',
  dishes: [
    {
      name: 'Adana Kebap',
      price: 590,
      desc: 'Zırh kıyması, közlenmiş biber, sumaklı soğan, lavaş',
      portions: kebabPortions,
      extras: besideTheGrill,
      recipe: {
        optional: ['Sumaklı soğan', 'Közlenmiş biber'],
        fixed: ['Kuzu kıyma', 'Kuyruk yağı', 'Lavaş'],
      },
    },
    {
      name: 'Urfa Kebap',
      price: 580,
      desc: 'Acısız zırh kıyması, közlenmiş domates, lavaş',
      portions: kebabPortions,
      extras: besideTheGrill,
      recipe: { optional: ['Sumaklı soğan', 'Közlenmiş domates'], fixed: ['Kuzu kıyma', 'Lavaş'] },
    },
    {
      name: 'İskender',
      price: 690,
      desc: 'Döner, domates sos, tereyağı ve yoğurt',
      portions: kebabPortions,
      recipe: { optional: ['Yoğurt', 'Domates sos'], fixed: ['Döner', 'Pide', 'Tereyağı'] },
    },
    { name: 'Izgara Köfte', price: 480, desc: 'Piyaz ve közlenmiş biber ile', extras: besideTheGrill },
    { name: 'Tavuk Şiş', price: 420, desc: 'Yoğurtlu marine, pilav', extras: besideTheGrill },
    { name: 'Tavuk Kanat', price: 440, desc: 'Acı soslu, sekiz parça' },
    { name: 'Çöp Şiş', price: 560, desc: 'On iki küçük şiş, lavaş' },
    { name: 'Kuzu Şiş', price: 720, desc: 'Marine kuzu but, közlenmiş sebze' },
    { name: 'Kuzu Pirzola', price: 940, desc: 'Dört parça, biberiyeli patates' },
    {
      name: 'Dana Bonfile',
      price: 1150,
      desc: '200 gram, tereyağlı sebze, demi glace sos',
      asks: { Pişme: ['Az', 'Orta', 'İyi'], Sos: { Sossuz: 0, 'Demi glace': 0, Mantar: 60 } },
    },
    { name: 'Beyti Sarma', price: 670, desc: 'Lavaşa sarılı kebap, yoğurt, domates sos' },
    { name: 'Patlıcan Kebap', price: 640, desc: 'Mevsiminde, közlenmiş domates ve biber ile' },
    { name: 'Karışık Izgara', price: 1680, desc: 'İki kişilik: Adana, pirzola, tavuk şiş, köfte' },
    { name: 'Levrek Izgara', picture: 'fish-3', price: 780, desc: 'Roka, kırmızı soğan, limon' },
  ],
};

/**
 * The mixed pizza uses nearly all the options at once. Its portions are full prices, and the
 * middle one repeats the dish price of 385, so change the two together. A large one with Peynirli
 * kenar in a box makes 465 + 45 + 7.5 = 517.5. Servis takes the long form of a question, with min
 * and max, because one or two answers may be given. Both groups of extras include one free choice:
 * two sauces at 18 cost 18 together.
 */
const flatbreads: Category = {
  name: 'Pide & Lahmacun',
  printer: 'Mutfak',
  pictures: 'flatbread',
  dishes: [
    {
      name: 'Lahmacun',
      price: 170,
      desc: 'İnce hamur, maydanoz ve limon ile',
      asks: { Acı: ['Acısız', 'Acılı'] },
    },
    { name: 'Fındık Lahmacun', price: 260, desc: 'Altı küçük lahmacun' },
    {
      name: 'Kıymalı Pide',
      price: 390,
      desc: 'Taş fırında, tereyağlı',
      extras: { Üzerine: { choices: { Yumurta: 30, Kaşar: 60, Sucuk: 85 }, max: 2 } },
    },
    {
      name: 'Kaşarlı Pide',
      price: 370,
      desc: 'Bol Kars kaşarı',
      extras: { Üzerine: { choices: { Yumurta: 30, Sucuk: 85, Pastırma: 130 }, max: 2 } },
    },
    { name: 'Kuşbaşılı Pide', price: 460, desc: 'Dana kuşbaşı, biber, domates' },
    { name: 'Karışık Pide', price: 480, desc: 'Kıyma, kaşar, sucuk, kuşbaşı' },
    { name: 'Ispanaklı Pide', price: 350, desc: 'Taze ispanak, beyaz peynir' },
    { name: 'Karadeniz Pidesi', price: 440, desc: 'Kapalı, kavurmalı' },
    { name: 'Sucuklu Yumurtalı Pide', price: 430 },
    { name: 'Gözleme', price: 240, asks: { İç: ['Peynirli', 'Patatesli', 'Ispanaklı'] } },
    {
      name: 'Karışık Pizza',
      price: 385,
      desc: 'Sucuk, sosis, mantar, soğan, yeşil biber, mısır ve siyah zeytin; taş fırında',
      portions: { 'Küçük, 25 cm': 310, 'Orta, 30 cm': 385, 'Büyük, 36 cm': 465, 'Aile boyu, 45 cm': 640 },
      extras: {
        'Ekstra malzeme': {
          choices: {
            'Ekstra mozzarella': 45,
            'Füme kaburga': 85,
            'Közlenmiş biber': 32.5,
            'Kuru domates': 35,
            Jalapeno: 25,
            'Rokfor peyniri': 55,
            Kapari: 30,
            Parmesan: 48,
          },
          max: 4,
          free: 1,
        },
        Soslar: {
          choices: { 'Acı sos': 18, 'Sarımsaklı sos': 18, 'Barbekü sos': 18, 'Ranch sos': 18 },
          max: 2,
          free: 1,
        },
      },
      asks: {
        Hamur: { İnce: 0, Klasik: 0, 'Peynirli kenar': 45, Glutensiz: 60 },
        Servis: {
          answers: { Dilimlenmiş: 0, Dilimlenmemiş: 0, 'Ayrı tabakta': 0, Kutuda: 7.5 },
          min: 1,
          max: 2,
        },
      },
      recipe: {
        optional: ['Sucuk', 'Sosis', 'Mantar', 'Soğan', 'Yeşil biber', 'Mısır', 'Siyah zeytin', 'Kekik'],
        fixed: ['Hamur', 'Domates sos', 'Mozzarella'],
      },
    },
  ],
};

/**
 * Yarım is 60% wherever it is offered: 234 for Mantı at 390, 204 for Kuru Fasulye at 340 and 78
 * for Pilav at 130. The rice names a meze picture, since the category's subject is a plate of stew
 * with chunks of meat.
 */
const homeCooking: Category = {
  name: 'Ev Yemekleri',
  printer: 'Mutfak',
  pictures: 'stew',
  dishes: [
    { name: 'Mantı', price: 390, desc: 'El açması, sarımsaklı yoğurt', portions: { Yarım: '60%' } },
    { name: 'Hünkâr Beğendi', price: 620, desc: 'Közlenmiş patlıcan yatağında dana kuşbaşı' },
    {
      name: 'Etli Kuru Fasulye',
      price: 340,
      desc: 'Pilav ile',
      portions: { Yarım: '60%' },
      recipe: { optional: ['Pirinç pilavı', 'Turşu'], fixed: ['Kuru fasulye', 'Dana eti'] },
    },
    { name: 'İmam Bayıldı', price: 290, desc: 'Zeytinyağlı, ılık' },
    { name: 'Karnıyarık', price: 340, desc: 'Pilav ile' },
    { name: 'Kuzu Tandır', price: 790, desc: 'Altı saat fırında, iç pilav' },
    { name: 'Zeytinyağlı Enginar', price: 310, desc: 'Bakla ve dereotu ile' },
    { name: 'Taze Fasulye', price: 260, desc: 'Zeytinyağlı' },
    { name: 'Etli Yaprak Sarma', price: 380, desc: 'Yoğurt ile' },
    { name: 'Tavuk Sote', price: 390, desc: 'Mantar, biber, kekik' },
    { name: 'Tereyağlı Pilav', picture: 'meze-1', price: 130, desc: 'Şehriyeli', portions: { Yarım: '60%' } },
    { name: 'Patates Kızartması', price: 190, desc: 'El kesimi, baharatlı' },
  ],
};

/**
 * Two ways to sell several things at one price. The lunch menu brings a fixed list, given by name
 * only, and none of these names is a dish in the categories of this file. The sharing plate asks
 * instead: two to four meze, where Kalamar adds 120 and makes 800, and one to three sauces with
 * two of them free. Its desc spells out the same limits in words, so edit both together. It also
 * names two printers in one string, separated by a comma, in place of the category's single one.
 */
const setMenus: Category = {
  name: 'Menüler',
  printer: 'Mutfak',
  pictures: 'stew',
  dishes: [
    {
      name: 'Öğle Menüsü',
      price: 450,
      desc: 'Hafta içi 12.00 ile 15.00 arası',
      brings: ['Günün çorbası', 'Günün yemeği', 'Menü ayranı'],
    },
    {
      name: 'Paylaşma Tabağı',
      price: 680,
      desc: 'En az iki, en çok dört meze, ilk iki sos bedava',
      printer: 'Mutfak,Bar',
      asks: {
        Mezeler: { answers: { Haydari: 0, Humus: 0, Atom: 0, Muhammara: 40, Kalamar: 120 }, min: 2, max: 4 },
        Ekmek: ['Lavaş', 'Bazlama'],
      },
      extras: {
        Soslar: { choices: { 'Acı sos': 25, 'Nar ekşisi': 30, Tahin: 35 }, min: 1, max: 3, free: 2 },
      },
    },
  ],
};

/**
 * These dishes have no portions, questions or extras, so the listed price is the whole price. They
 * leave the picture to the category, whose subject knows five colours of soup.
 */
const soups: Category = {
  name: 'Çorbalar',
  printer: 'Mutfak',
  pictures: 'soup',
  dishes: [
    { name: 'Mercimek Çorbası', price: 180, desc: 'Limon ve kruton ile' },
    { name: 'Ezogelin Çorbası', price: 180, desc: 'Nane ve pul biber ile' },
    { name: 'Yayla Çorbası', price: 180, desc: 'Yoğurtlu, naneli' },
    { name: 'Domates Çorbası', price: 190, desc: 'Rendelenmiş kaşar ile' },
    { name: 'Tavuk Suyu', price: 190, desc: 'Şehriyeli, limonlu' },
    { name: 'Beyran', price: 320, desc: 'Kuzu incik, pirinç, acı sos' },
    { name: 'Kelle Paça', price: 290, desc: 'Sarımsaklı sirke ile' },
    { name: 'İşkembe Çorbası', price: 270, desc: 'Sarımsaklı sirke ile' },
  ],
};

/**
 * The pinned pictures match the colour of the food: meze-0 is pale for yoghurt and cheese, meze-2
 * red for tomato and pepper, meze-3 green for Fava. The sharing plate in setMenus repeats some of
 * these names as its own answers, with its own surcharges, so a new name or price here does not
 * reach it.
 */
const meze: Category = {
  name: 'Mezeler',
  printer: 'Mutfak',
  pictures: 'meze',
  dishes: [
    { name: 'Haydari', picture: 'meze-0', price: 170, desc: 'Süzme yoğurt, sarımsak, nane' },
    { name: 'Humus', picture: 'meze-1', price: 190, desc: 'Tahin, zeytinyağı, kimyon' },
    { name: 'Atom', picture: 'meze-0', price: 190, desc: 'Süzme yoğurt, kızarmış acı biber' },
    { name: 'Şakşuka', picture: 'meze-2', price: 190, desc: 'Patlıcan, biber, domates sos' },
    { name: 'Fava', picture: 'meze-3', price: 180, desc: 'Dereotu ve zeytinyağı' },
    { name: 'Acılı Ezme', picture: 'meze-2', price: 170, desc: 'Nar ekşili' },
    { name: 'Köz Patlıcan Salatası', price: 200, desc: 'Sarımsak, zeytinyağı' },
    { name: 'Muhammara', price: 200, desc: 'Ceviz, kırmızı biber, nar ekşisi' },
    { name: 'Zeytinyağlı Yaprak Sarma', price: 230, desc: 'Vişneli' },
    { name: 'Girit Ezmesi', price: 210, desc: 'Beyaz peynir, antep fıstığı, fesleğen' },
    { name: 'Deniz Börülcesi', price: 210, desc: 'Sarımsaklı, limonlu' },
    { name: 'Çerkez Tavuğu', price: 230, desc: 'Cevizli' },
    { name: 'Beyaz Peynir', picture: 'meze-0', price: 220, desc: 'Ezine, tam yağlı' },
    { name: 'Sigara Böreği', price: 230, desc: 'Beş adet, beyaz peynirli' },
    { name: 'Paçanga Böreği', price: 290, desc: 'Pastırma, kaşar, domates' },
    { name: 'Kalamar Tava', price: 480, desc: 'Tarator sos ile' },
    { name: 'Arnavut Ciğeri', price: 390, desc: 'Sumaklı soğan ile' },
  ],
};

/**
 * The recipes keep what makes the salad in fixed and the rest in optional. In the Sezar the
 * chicken is fixed while a question decides how it is cooked: Izgara adds nothing, Çıtır adds 30
 * and makes 450.
 */
const salads: Category = {
  name: 'Salatalar',
  printer: 'Mutfak',
  pictures: 'salad',
  dishes: [
    {
      name: 'Çoban Salata',
      price: 220,
      desc: 'Domates, salatalık, biber, soğan',
      recipe: { optional: ['Soğan', 'Biber', 'Maydanoz'], fixed: ['Domates', 'Salatalık'] },
    },
    {
      name: 'Gavurdağı Salata',
      price: 270,
      desc: 'Ceviz, nar ekşisi, ince kıyılmış domates',
      recipe: { optional: ['Ceviz', 'Soğan', 'Nar ekşisi'], fixed: ['Domates'] },
    },
    {
      name: 'Sezar Salata',
      price: 420,
      desc: 'Izgara tavuk, parmesan, kruton',
      asks: { Tavuk: { Izgara: 0, Çıtır: 30 } },
      recipe: { optional: ['Parmesan', 'Kruton'], fixed: ['Marul', 'Tavuk'] },
    },
    { name: 'Mevsim Salata', price: 220, desc: 'Marul, havuç, kırmızı lahana' },
    { name: 'Roka Salata', price: 250, desc: 'Parmesan, kiraz domates, limon' },
    { name: 'Akdeniz Salata', price: 310, desc: 'Beyaz peynir, zeytin, kekik' },
    { name: 'Ton Balıklı Salata', price: 420, desc: 'Mısır, kapari, haşlanmış yumurta' },
    { name: 'Piyaz', price: 210, desc: 'Tahinli, Antalya usulü' },
  ],
};

/**
 * Toast and simit borrow flatbread pictures and Bal Kaymak a meze bowl, because the category's
 * subject is a pan of fried eggs. The additions to Menemen have no max, so all three together
 * would make 280 + 245 = 525.
 */
const breakfast: Category = {
  name: 'Kahvaltı',
  printer: 'Mutfak',
  pictures: 'breakfast',
  dishes: [
    { name: 'Serpme Kahvaltı', picture: 'breakfast-1', price: 1290, desc: 'İki kişilik, sınırsız çay ile' },
    { name: 'Kahvaltı Tabağı', price: 490, desc: 'Peynirler, zeytin, bal, kaymak, yumurta' },
    {
      name: 'Menemen',
      price: 280,
      desc: 'Bakır sahanda',
      asks: { Soğan: ['Soğansız', 'Soğanlı'] },
      extras: { İçine: { choices: { Kaşar: 50, Sucuk: 75, Pastırma: 120 } } },
    },
    { name: 'Sahanda Yumurta', price: 220, asks: { Pişme: ['Az', 'Orta', 'İyi'] } },
    { name: 'Sucuklu Yumurta', price: 290 },
    { name: 'Mıhlama', price: 310, desc: 'Mısır unu, tereyağı, Trabzon peyniri' },
    { name: 'Kaşarlı Tost', picture: 'flatbread-1', price: 210 },
    { name: 'Karışık Tost', picture: 'flatbread-2', price: 250, desc: 'Kaşar ve sucuk' },
    { name: 'Peynirli Omlet', price: 250, desc: 'Üç yumurta, maydanoz' },
    { name: 'Simit Tabağı', picture: 'flatbread-5', price: 230, desc: 'Beyaz peynir, domates, zeytin' },
    { name: 'Bal Kaymak', picture: 'meze-1', price: 230, desc: 'Çiçek balı, manda kaymağı' },
  ],
};

/**
 * This order is the order of the exported array, whatever the order of the declarations: setMenus
 * is declared fourth but comes last. A new category has to be added here too, or it is not
 * exported.
 */
export const kitchen = [grill, flatbreads, homeCooking, soups, meze, salads, breakfast, setMenus];
