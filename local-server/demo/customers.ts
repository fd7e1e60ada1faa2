import { idOf } from '../ids.ts';
import type { Customer } from '../records.ts';

/** People and firms that pay at the end of the month, then those who had something delivered. */
export function customers(): Customer[] {
  return [
    ...companies.map((sirket, i) =>
      customer('cariUser', { sirket, musteri_tipi: 'tuzel', ad: '', soyad: '' }, i),
    ),
    ...regulars.map((name, i) => customer('cariUser', { ...named(name), musteri_tipi: 'gercek' }, 10 + i)),
    ...callers.map((name, i) => customer('callerUser', named(name), 30 + i)),
  ];
}

const companies = ['Galata Mimarlık Ltd. Şti.', 'Kule Turizm A.Ş.', 'Serdar Matbaacılık'];

const regulars = [
  ...['Ayşe Yılmaz', 'Mehmet Yılmaz', 'Zeynep Kaya', 'Hakan Demir', 'Selin Şahin', 'Emre Çelik'],
  ...['Defne Arslan', 'Kerem Doğan', 'İpek Aydın', 'Ozan Öztürk', 'Işıl Korkmaz'],
];

const callers = ['Nazlı Yılmaz', 'Barış Koç', 'Ece Kurt'];

function named(name: string) {
  const [ad, soyad] = name.split(' ');
  return { ad, soyad, name };
}

function customer(customerType: Customer['customerType'], fields: object, n: number): Customer {
  const tel = `53255501${String(n).padStart(2, '0')}`;
  return {
    _id: idOf('customer', n),
    customerType,
    customerTypeLabel: customerType,
    tel,
    phone: tel,
    total_debt: 0,
    is_active: true,
    ...fields,
  };
}
