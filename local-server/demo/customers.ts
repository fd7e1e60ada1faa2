/*
 * Invents customer records of two types, those with an account and those who call, and both end in
 * `customer`, which adds the common defaults. The number handed down decides the id, the telephone
 * and a caller's street, orders and source, so the same number gives the same person, save for the
 * date of the last order, which is counted back from now.
 */
import { idOf } from '../ids.ts';
import type { Customer } from '../records.ts';

/** People and firms that pay at the end of the month, then those who had something delivered. */
export function customers(): Customer[] {
  // The starting numbers keep the groups apart: firms from 0, regulars from 10, callers from 30.
  // An eleventh firm would get the id and telephone of the first regular. The callers' telephones
  // also match those of the loyalty members with the same names, which hangs on the 30.
  return [
    ...companies.map((sirket, i) => onAccount({ sirket, musteri_tipi: 'tuzel', ad: '', soyad: '' }, i)),
    ...regulars.map((name, i) => onAccount({ ...named(name), musteri_tipi: 'gercek' }, 10 + i)),
    ...callers.map((name, i) => caller(name, 30 + i)),
  ];
}

/** Everybody who has called or paid on account in ten years; every tenth of them pays on account. */
export function manyCustomers(count: number): Customer[] {
  return Array.from({ length: count }, (_, i) => {
    // The last name moves on only after seven people, so the pairs vary: 15 gives first name 4 and
    // last name 2, Selin Kaya.
    const name = `${firstNames[i % firstNames.length]} ${lastNames[Math.floor(i / 7) % lastNames.length]}`;
    return i % 10 ? caller(name, 100 + i) : onAccount({ ...named(name), musteri_tipi: 'gercek' }, 100 + i);
  });
}

const companies = ['Galata Mimarlık Ltd. Şti.', 'Kule Turizm A.Ş.', 'Serdar Matbaacılık'];

const regulars = [
  ...['Ayşe Yılmaz', 'Mehmet Yılmaz', 'Zeynep Kaya', 'Hakan Demir', 'Selin Şahin', 'Emre Çelik'],
  ...['Defne Arslan', 'Kerem Doğan', 'İpek Aydın', 'Ozan Öztürk', 'Işıl Korkmaz'],
];

const callers = ['Nazlı Yılmaz', 'Barış Koç', 'Ece Kurt'];

/**
 * Takes word 0 of the regulars and word 1 of regulars and callers; each name must therefore have
 * exactly two words.
 */
const [firstNames, lastNames] = [regulars, [...regulars, ...callers]].map((names, part) =>
  names.map((name) => name.split(' ')[part]!),
) as [string[], string[]];

/** Where those who call have found the bistro. */
const ways = [
  { sourceLabel: 'Telefon' },
  { sourceLabel: 'Yemeksepeti', deliveryhero: true },
  { sourceLabel: 'Getir', getir: true },
  { sourceLabel: 'Migros Yemek', migrosyemek: true },
  { sourceLabel: 'Trendyol', trendyol: true },
];

const streets = ['Serdar-ı Ekrem Cad.', 'Lüleci Hendek Cad.', 'Galip Dede Cad.', 'Kumbaracı Yok.'];

function named(name: string) {
  const [ad, soyad] = name.split(' ');
  return { ad, soyad, name };
}

function onAccount(fields: object, n: number): Customer {
  const place = { ulke: 'Türkiye', il: 'İstanbul', ilce: 'Beyoğlu' };
  return customer('cariUser', { ...place, sourceLabel: 'Cari', ...fields }, n);
}

function caller(name: string, n: number): Customer {
  const adres = `${streets[n % streets.length]} ${1 + (n % 90)}`;
  const address = { adres, tarif: '', bolge: 'Galata', city: 'İstanbul' };
  const total_orders = 1 + (n % 17);
  // Caller 30 has 14 orders, 3997 spent and the last order 931 hours ago.
  const figures = {
    total_orders,
    total_spend: total_orders * 285.5,
    last_order_date: new Date(Date.now() - (1 + ((n * 31) % 5000)) * 3_600_000).toISOString(),
  };
  const fields = { ...named(name), ...ways[n % ways.length], ...figures };
  return customer('callerUser', { ...fields, address: adres, adresList: [address] }, n);
}

function customer(customerType: Customer['customerType'], fields: object, n: number): Customer {
  // From 100 on another prefix is used, so the two kinds of number cannot meet: 100 ends in
  // 0000700.
  const tel = n < 100 ? `53255501${String(n).padStart(2, '0')}` : `533${String(n * 7).padStart(7, '0')}`;
  return {
    _id: idOf('customer', n),
    customerType,
    customerTypeLabel: customerType,
    tel,
    phone: tel,
    total_debt: 0,
    total_orders: 0,
    total_spend: 0,
    is_active: true,
    ...fields,
  };
}
