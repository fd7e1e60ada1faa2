import { foldTurkish } from '../../core/formats/fold-turkish';

/** Those whose names begin like this, for a list that nobody has to scroll. */
export function suggestProvinces(text: string, limit: number): string[] {
  const typed = foldTurkish(text);
  if (!typed) return [];
  return TURKISH_PROVINCES.filter((name) => foldTurkish(name).startsWith(typed)).slice(0, limit);
}

/** The name as it is written, for one that was typed in a hurry; any other text as it is. */
export function namedProvince(text: string): string {
  const typed = foldTurkish(text);
  return TURKISH_PROVINCES.find((name) => foldTurkish(name) === typed) ?? text;
}

const TURKISH_PROVINCES = `
  Adana, Adıyaman, Afyonkarahisar, Ağrı, Aksaray, Amasya, Ankara, Antalya, Ardahan, Artvin, Aydın, Balıkesir, Bartın,
  Batman, Bayburt, Bilecik, Bingöl, Bitlis, Bolu, Burdur, Bursa, Çanakkale, Çankırı, Çorum, Denizli, Diyarbakır, Düzce,
  Edirne, Elazığ, Erzincan, Erzurum, Eskişehir, Gaziantep, Giresun, Gümüşhane, Hakkari, Hatay, Iğdır, Isparta, İstanbul,
  İzmir, Kahramanmaraş, Karabük, Karaman, Kars, Kastamonu, Kayseri, Kilis, Kırıkkale, Kırklareli, Kırşehir, Kocaeli,
  Konya, Kütahya, Malatya, Manisa, Mardin, Mersin, Muğla, Muş, Nevşehir, Niğde, Ordu, Osmaniye, Rize, Sakarya, Samsun,
  Şanlıurfa, Siirt, Sinop, Şırnak, Sivas, Tekirdağ, Tokat, Trabzon, Tunceli, Uşak, Van, Yalova, Yozgat, Zonguldak
`
  .trim()
  .split(/,\s+/);
