/*
 * Turns the answers of the setup wizard into a complete business that has no menu yet. The wishes
 * are checked first, and a Refusal is thrown before any id is made. Then sector, country and
 * language each pick their words and settings from the tables here, and businessWith receives the
 * finished rest, room and desks.
 */
import { businessWith, freeDesk, type Business } from './business.ts';
import type { Language } from './calls.ts';
import { newId } from './ids.ts';
import { member } from './members.ts';
import type { Fields } from './records.ts';
import { Refusal } from './refusal.ts';

/** What the setup wizard asked. */
export interface Wishes extends Fields {
  name: string;
  sector: string;
  desk_count: number;
  pin: string;
  phone?: string;
  personnel_name?: string;
}

interface Sector {
  ui: string;
  seats: Record<Language, string>;
  asksGuests: boolean;
  /** What is drawn behind the tables. */
  pattern?: string;
}

/**
 * The keys are what `wishes.sector` may hold; a sector that isn't listed is refused. `ui` also
 * decides about the kitchen: anything but 'restaurant' gets `noprint`.
 */
const sectors: Record<string, Sector> = {
  restoran: { ui: 'restaurant', seats: { tr: 'Masa', en: 'Table', fr: 'Table' }, asksGuests: true },
  kafe: { ui: 'restaurant', seats: { tr: 'Masa', en: 'Table', fr: 'Table' }, asksGuests: false },
  magaza: {
    ui: 'retail',
    seats: { tr: 'Kasa', en: 'Register', fr: 'Caisse' },
    asksGuests: false,
    pattern: 'retail',
  },
  kozmetik: {
    ui: 'cosmetics_store',
    seats: { tr: 'Kasa', en: 'Register', fr: 'Caisse' },
    asksGuests: false,
    pattern: 'beauty',
  },
  guzellik: {
    ui: 'beauty_salon',
    seats: { tr: 'Koltuk', en: 'Chair', fr: 'Fauteuil' },
    asksGuests: false,
    pattern: 'beauty',
  },
};

/**
 * Each entry is spread into the settings as it stands, so its keys have to be names of settings.
 */
const countries = {
  TR: { ulke: 'Türkiye', receipt_language: 'tr', para_birimi: '₺', gunsonu_timezone: 'Europe/Istanbul' },
  GB: { ulke: 'İngiltere', receipt_language: 'en', para_birimi: '£', gunsonu_timezone: 'Europe/London' },
  FR: { ulke: 'Fransa', receipt_language: 'fr', para_birimi: '€', gunsonu_timezone: 'Europe/Paris' },
};

/**
 * The fallback when the phone's country is not among those above.
 */
const homes: Record<Language, keyof typeof countries> = { tr: 'TR', en: 'GB', fr: 'FR' };

const words = {
  room: { tr: 'Salon', en: 'Main room', fr: 'Salle' },
  manager: { tr: 'Yönetici', en: 'Manager', fr: 'Responsable' },
};

/**
 * A business as it opens its doors: one room, one manager, no menu yet. It stands where its owner's phone is from, or else
 * where the owner's language is spoken.
 */
export function newBusiness(wishes: Wishes, language: Language, phoneCountry = ''): Business {
  const sector = sectors[wishes.sector];
  const name = String(wishes.name ?? '').trim();
  // Text such as '12' becomes 12. What is no number becomes NaN, which fails both comparisons, and
  // the negated range below then refuses it.
  const seats = Number(wishes.desk_count);
  if (!sector || !name || !(seats >= 1 && seats <= 200) || !/^\d{4,6}$/.test(wishes.pin))
    throw new Refusal('validation_error');
  // An empty or unlisted phone country finds nothing, so the language decides: 'fr' leads to FR,
  // with € and Paris time.
  const country = countries[phoneCountry as keyof typeof countries] ?? countries[homes[language]];
  // Both ids are made up front because each desk has to carry them.
  const restId = newId();
  const saloonId = newId();
  // With `||`, a name of nothing but spaces also falls back to the word for a manager. The result
  // serves as both email and name of the first staff member.
  const manager = wishes.personnel_name?.trim() || words.manager[language];
  return businessWith({
    rest: {
      _id: restId,
      name,
      telephone: wishes.phone ?? '',
      manager_email: '',
      logo: [],
      settings: {
        ui_business_sector: sector.ui,
        ui_background_pattern: sector.pattern ?? 'restaurant',
        kuver_sor: sector.asksGuests,
        // Without a kitchen there are no tickets, and no warnings about printers that nobody has.
        noprint: sector.ui !== 'restaurant',
        ...country,
      },
      personels: [member(manager, manager, wishes.pin)],
    },
    menus: [],
    saloons: [
      {
        _id: saloonId,
        name: words.room[language],
        type: '',
        desks: Array.from({ length: seats }, (_, i) =>
          freeDesk(newId(), `${sector.seats[language]} ${i + 1}`, restId, saloonId),
        ),
      },
    ],
  });
}
