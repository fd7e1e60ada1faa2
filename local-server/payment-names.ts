/** By the number under which a payment method travels. */
const names = [
  ...['Nakit', 'Kredi Kartı', 'Ticket', 'Pluxee', 'Multinet', 'Setcard', 'Grupanya', 'Morlent Ödenmez'],
  ...['Paket Taxi', 'Hopi', 'Morlent Online', 'YemekSepeti Online', 'Metropol', 'Oda Hesabı', 'Online'],
  ...['Glovo', 'Havale', 'Yemeksepeti Cüzdan', 'Paket Taxi Nakit', 'Yemek Çeki', 'Mobil', 'Orange Mobil'],
  ...['Getir', 'Zomato', 'Paye', 'Pluxee Plus', 'Trendyol', 'Zubizu', 'Fuudy', 'Croqco', 'Croqco Mobil'],
  ...['Chippin', 'GoFody', 'Özel Ödeme', 'Ulak', 'Pluxee Mobil', 'Pluxee Online', 'MigrosYemek', 'Tokenflex'],
  ...['Gastro', 'EnerjiSa', 'Kart', 'Multinet Mobil', 'Multinet Online', 'Edenred Mobil', 'Edenred Online'],
  ...['Pickies', 'SetCard Mobil', 'Pluxee (Sodexo) - ONLINE', 'Test Ödeme', 'Pluxee Kod', 'Setcard Kod'],
  ...['Metropol Kod', 'Tokenflex Kod', 'Multinet Kod', 'Edenred Kod', 'Personel Yemeği', 'SetCard Online'],
  'Kampo',
];

/**
 * It lies beyond the end of the list, so paymentName has to ask for it before it looks there.
 */
export const onAccount = 99;

/**
 * Takes the number as a number or as text: 0 gives 'Nakit' and '1' gives 'Kredi Kartı'. The
 * position in the list is the number, so an entry put in between would rename all that follow. A
 * number without a name, such as 500, becomes 'Ödeme 500'.
 */
export const paymentName = (index: number | string): string =>
  Number(index) === onAccount ? 'Cari' : (names[Number(index)] ?? `Ödeme ${index}`);
