/*
 * Makes the demo's three staff members: Murat with the cashier's list, Elif with one entry, and
 * Deniz without a list.
 */
import { member } from '../members.ts';

const cashier = [
  ...['siparis_girme', 'adisyon_cikarma', 'urun_ikram', 'onden', 'mars', 'bekle', 'tasima', 'tasima_urun'],
  ...['masa_kapama', 'masa_duzenle', 'yeni_masa', 'iskonto', 'kasa_aktarma', 'gunsonu_al', 'musteri_listesi'],
];

export const staff = [
  member('Deniz', 'Deniz Aksoy', '1234'),
  member('Murat', 'Murat Çelik', '2345', cashier),
  member('Elif', 'Elif Yıldız', '3456', ['siparis_girme']),
];
