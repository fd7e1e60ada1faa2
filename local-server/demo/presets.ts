/*
 * Gives the demo's ready-made reasons and quick notes, grouped by the list they belong to, as new
 * records on every call. Their ids are made by idOf from the texts.
 */
import { idOf } from '../ids.ts';
import type { Fields } from '../records.ts';

export function presets(): Record<string, Fields[]> {
  return {
    delete_reasons: reasons('Misafir vazgeçti', 'Yanlış girildi', 'Ürün bitti', 'Geç geldi', 'Beğenilmedi'),
    ikram_bahaneler: reasons('Müdavim', 'Geciken sipariş', 'Doğum günü', 'Yemek sonrası'),
    iskonto_bahaneler: [
      ...reasons('Esnaf indirimi', 'Personel yakını', 'Memnuniyetsizlik'),
      ...cardLevels({ 'Gold kart': 20, 'Silver kart': 10 }),
    ],
    quick_notes: [
      ...notes('urun', 'Az pişmiş', 'Çok pişmiş', 'Soğansız', 'Acısız', 'Paket yapılsın', 'Ortaya'),
      ...notes('adisyon', 'Acelesi var', 'Alerjisi var', 'Doğum günü', 'Hesap ayrı ödenecek'),
    ],
  };
}

function reasons(...texts: string[]): Fields[] {
  // The count falls with the position: the first text gets 12, the second 11, and a fifth one 8.
  return texts.map((bahane, i) => ({ _id: idOf('reason', bahane), bahane, count: 12 - i }));
}

/** What guests of the reservation platform get, by their card. */
function cardLevels(levels: Record<string, number>): Fields[] {
  // One level goes in at a time, so the reason of either card has a count of 12.
  return Object.entries(levels).flatMap(([level, tutar]) =>
    reasons(level).map((reason) => ({ ...reason, reztoran_id: idOf('card', level), tutar })),
  );
}

function notes(type: string, ...texts: string[]): Fields[] {
  return texts.map((note) => ({ _id: idOf('quick note', type, note), note, type }));
}
