/*
 * Builds a fixed gallery of pictures, grouped in categories and captioned in three languages, and
 * returns it as a JSON document. It is put together on each request because the picture addresses
 * begin with the running server's own url.
 */
import type { Call, Routes } from '../calls.ts';

type Texts = Record<'tr' | 'en' | 'fr', string>;

/**
 * These lists say which kinds of business a category is meant for; several categories share one.
 */
const food = ['restoran'];
const shops = ['magaza', 'kozmetik', 'guzellik'];

/** The gallery of pictures for customers' displays. The vendor publishes it as a plain document. */
export const displaySamples: Routes<Call> = {
  'GET /kavro/customer-display-samples/manifest.json': ({ server }) => {
    // Each key of pictures is also the file name, so "coffee-1" leads to /pictures/coffee-1.svg
    // and needs a picture there. The pictures keep the order in which they are written below.
    const category = (
      id: string,
      sektorler: string[],
      ad: Texts,
      pictures: Record<string, [title: Texts, subtitle: Texts]>,
    ) => ({
      id,
      ad,
      sektorler,
      gorseller: Object.entries(pictures).map(([name, [title, subtitle]]) => ({
        url: `${server.url}/pictures/${name}.svg`,
        metin: Object.fromEntries(
          (['tr', 'en', 'fr'] as const).map((language) => [
            language,
            { title: title[language], subtitle: subtitle[language] },
          ]),
        ),
      })),
    });
    const kategoriler = [
      category('kahve', food, say('Kahve', 'Coffee', 'Café'), {
        'coffee-1': [
          say('Günün ilk kahvesi', 'The first coffee of the day', 'Le premier café du jour'),
          say('Taze çekilmiş', 'Freshly ground', 'Fraîchement moulu'),
        ],
        'coffee-2': [
          say('Sütlü mü, sade mi?', 'With milk or without?', 'Avec ou sans lait ?'),
          say('Size göre hazırlıyoruz', 'Made the way you like it', 'Préparé à votre goût'),
        ],
        'tea-1': [
          say('Demli çay', 'Strong tea', 'Thé bien infusé'),
          say('Her saat taze', 'Fresh every hour', 'Frais à toute heure'),
        ],
      }),
      category('tatli', food, say('Tatlılar', 'Desserts', 'Desserts'), {
        'sweet-0': [
          say('Tatlıya yer ayırın', 'Leave room for dessert', 'Gardez une place pour le dessert'),
          say('Her gün taze', 'Fresh every day', 'Frais chaque jour'),
        ],
        'sweet-2': [
          say('Bugün ne var?', 'What is there today?', 'Qu’y a-t-il aujourd’hui ?'),
          say('Garsonunuza sorun', 'Ask your waiter', 'Demandez à votre serveur'),
        ],
      }),
      category('ikram', shops, say('İkramlar', 'Refreshments', 'Rafraîchissements'), {
        'glass-2': [
          say('Serinleyin', 'Cool down', 'Rafraîchissez-vous'),
          say('Beklerken bizden', 'On us while you wait', 'Offert pendant l’attente'),
        ],
      }),
    ];
    // The text is serialised here and carries its own content type, unlike the plain objects that
    // most routes return.
    return new Blob([JSON.stringify({ kategoriler })], { type: 'application/json' });
  },
};

/**
 * Takes the texts in the order Turkish, English, French; all three are strings, so the compiler
 * does not notice a swap.
 */
const say = (tr: string, en: string, fr: string): Texts => ({ tr, en, fr });
