/*
 * Holds the state that the demo restaurant starts from: its rooms with their tables, the tables in
 * use with what was ordered there, and two requests of guests. It is plain data, and seat in
 * seating.ts turns an OpenTable into a check on a desk. Times are given as minutes before now, so
 * the demo looks current whenever it is started. Entries refer to a table by its name, so a table
 * that is renamed in rooms has to be renamed in openTables and guestRequests too.
 */
import type { Ordered } from '../ordered-lines.ts';

/** The rooms with the names of their tables. */
export const rooms = {
  Salon: [...numbered('Masa', 1, 10), 'Bar 1', 'Bar 2'],
  Bahçe: numbered('Bahçe', 1, 8),
  Teras: [...numbered('Teras', 1, 6), 'Trendyol 730518'],
};

/**
 * Both ends count: 1 to 10 has a length of 10, and i runs from 0 to 9, which gives "Masa 1" to
 * "Masa 10". As a function declaration it is hoisted, so rooms can call it above while the module
 * loads.
 */
function numbered(name: string, first: number, last: number): string[] {
  return Array.from({ length: last - first + 1 }, (_, i) => `${name} ${first + i}`);
}

export interface OpenTable {
  /**
   * Only the keys of rooms are accepted, so renaming a room there stops its entries here from
   * compiling.
   */
  room: keyof typeof rooms;
  /**
   * Any string compiles here, so a name that its room does not list goes unnoticed by the type
   * check.
   */
  table: string;
  /**
   * Becomes the cover count (kuver) of the check; the marketplace order has 0.
   */
  guests: number;
  /**
   * Goes down as the user of the desk, of its lines and of its log events, and as the author of
   * the note.
   */
  waiter: string;
  /** How long ago they sat down. */
  minutes: number;
  /** The check lies on the table. */
  printed?: boolean;
  /** The staff member who has the table open on another till. */
  heldBy?: string;
  /**
   * A percent of 10 means ten per cent. The reasons used below have the same text as one of the
   * discount presets.
   */
  discount?: { percent: number; why: string };
  note?: string;
  /** What a guest paid by phone. */
  paidOnline?: number;
  /** An older till opened it, which names some fields of its check otherwise. */
  olderTill?: true;
  /** Somebody has ordered it at a marketplace, and nobody sits there. */
  atMarketplace?: true;
  /**
   * The place of an entry in this list is one of the parts that seat builds the id of its lines
   * from, so the order of entries matters beyond display.
   */
  order: Ordered[];
}

export const openTables: OpenTable[] = [
  {
    room: 'Salon',
    table: 'Masa 1',
    guests: 2,
    waiter: 'Elif',
    minutes: 38,
    order: [
      [2, 'Mercimek Çorbası', { first: true }],
      [1, 'Adana Kebap', { portion: 'Bir buçuk porsiyon', fired: true }],
      [1, 'Izgara Köfte', { fired: true }],
      [2, 'Ayran'],
    ],
  },
  {
    room: 'Salon',
    table: 'Masa 3',
    guests: 4,
    waiter: 'Elif',
    minutes: 96,
    note: 'Doğum günü, pasta saat dokuzda',
    order: [
      [1, 'Rakı 35 cl'],
      [1, 'Haydari'],
      [1, 'Atom'],
      [1, 'Köz Patlıcan Salatası'],
      [1, 'Beyaz Peynir'],
      [1, 'Kalamar Tava'],
      [2, 'Levrek Izgara', { waits: true, note: 'Az pişmiş' }],
      [2, 'Kuzu Pirzola', { waits: true }],
      [2, 'Büyük Su'],
      [1, 'Meyve Tabağı', { treat: 'Müdavim' }],
    ],
  },
  {
    room: 'Salon',
    table: 'Masa 4',
    guests: 2,
    waiter: 'Murat',
    minutes: 71,
    printed: true,
    order: [
      [1, 'İskender'],
      [1, 'Beyti Sarma'],
      [1, 'Gavurdağı Salata', { note: 'Cevizsiz' }],
      [2, 'Kola'],
      [1, 'Künefe'],
      [2, 'Çay', { treat: 'Yemek sonrası' }],
    ],
  },
  {
    room: 'Salon',
    table: 'Masa 6',
    guests: 3,
    waiter: 'Elif',
    minutes: 12,
    heldBy: 'Elif',
    order: [
      [1, 'Kaşarlı Pide'],
      [2, 'Lahmacun', { answers: ['Acılı'] }],
      [3, 'Ayran'],
    ],
  },
  {
    room: 'Salon',
    table: 'Masa 9',
    guests: 6,
    waiter: 'Murat',
    minutes: 54,
    discount: { percent: 10, why: 'Esnaf indirimi' },
    order: [
      [2, 'Karışık Izgara'],
      [2, 'Çoban Salata'],
      [1, 'Humus'],
      [1, 'Sigara Böreği'],
      [1, 'Paçanga Böreği', { cancelled: 'Misafir vazgeçti' }],
      [4, 'Fıçı Bira'],
      [2, 'Ev Limonatası'],
    ],
  },
  {
    room: 'Salon',
    table: 'Bar 1',
    guests: 1,
    waiter: 'Deniz',
    minutes: 26,
    order: [
      [1, 'Negroni'],
      [1, 'Fıçı Bira', { portion: 'Küçük (33 cl)' }],
    ],
  },
  {
    room: 'Bahçe',
    table: 'Bahçe 2',
    guests: 2,
    waiter: 'Elif',
    minutes: 19,
    order: [
      [2, 'Türk Kahvesi', { answers: ['Orta'] }],
      [1, 'San Sebastian'],
      [1, 'Fırın Sütlaç'],
    ],
  },
  {
    room: 'Bahçe',
    table: 'Bahçe 5',
    guests: 5,
    waiter: 'Elif',
    minutes: 133,
    printed: true,
    order: [
      [2, 'Serpme Kahvaltı'],
      [1, 'Menemen'],
      [1, 'Taze Portakal Suyu'],
      [2, 'Latte'],
    ],
  },
  {
    room: 'Bahçe',
    table: 'Bahçe 7',
    guests: 2,
    waiter: 'Murat',
    minutes: 7,
    order: [
      [2, 'Ev Limonatası'],
      [1, 'Su'],
    ],
  },
  {
    room: 'Teras',
    table: 'Teras 1',
    guests: 3,
    waiter: 'Elif',
    minutes: 44,
    paidOnline: 250,
    order: [
      [2, 'Öğle Menüsü'],
      [1, 'Menemen', { answers: ['Soğanlı'], extras: ['Kaşar'] }],
      [1, 'Etli Kuru Fasulye', { instead: { 'Pirinç pilavı': { name: 'Bulgur pilavı', price: 15 } } }],
      [1, 'Fırın Sütlaç', { without: ['Fındık, ceviz'], note: 'Alerjisi var' }],
    ],
  },
  {
    room: 'Teras',
    table: 'Teras 2',
    guests: 2,
    waiter: 'Murat',
    minutes: 31,
    discount: { percent: 5, why: 'Esnaf indirimi' },
    note: 'Hesap ayrı ödenecek',
    olderTill: true,
    order: [
      [2, 'Kaşarlı Tost'],
      [3, 'Çay'],
    ],
  },
  {
    room: 'Teras',
    table: 'Trendyol 730518',
    guests: 0,
    waiter: 'system',
    minutes: 64,
    atMarketplace: true,
    order: [
      [3, 'Fıstıklı Baklava'],
      [2, 'İrmik Helvası'],
    ],
  },
];

export interface GuestRequest {
  table: string;
  /**
   * A request for the bill can name how the guest wants to pay; the call for a waiter below
   * carries a note instead.
   */
  kind: 'waiter' | 'bill';
  note?: string;
  payment_method?: string;
}

/**
 * Both tables are among the open ones, and the check of Masa 4 is printed already.
 */
export const guestRequests: GuestRequest[] = [
  { table: 'Masa 3', kind: 'waiter', note: 'Buz rica ederiz' },
  { table: 'Masa 4', kind: 'bill', payment_method: 'Kredi Kartı' },
];
