export type Sector = 'restoran' | 'kafe' | 'magaza' | 'kozmetik' | 'guzellik';
/** What a business counts: tables, registers or chairs. */
export type Unit = 'masa' | 'kasa' | 'koltuk';

export interface SectorPreset {
  readonly key: Sector;
  readonly unit: Unit;
  readonly defaultCount: number;
  readonly quickCounts: readonly number[];
  /** The last two are what the server sets up by itself; here they are only told. */
  readonly askGuests: boolean;
  readonly kitchenTicket: boolean;
}

const tables = [4, 8, 12, 20, 30];
const registers = [1, 2, 3, 4];

export const SECTOR_PRESETS: readonly SectorPreset[] = [
  {
    key: 'restoran',
    unit: 'masa',
    defaultCount: 12,
    quickCounts: tables,
    askGuests: true,
    kitchenTicket: true,
  },
  { key: 'kafe', unit: 'masa', defaultCount: 8, quickCounts: tables, askGuests: false, kitchenTicket: true },
  {
    key: 'magaza',
    unit: 'kasa',
    defaultCount: 1,
    quickCounts: registers,
    askGuests: false,
    kitchenTicket: false,
  },
  {
    key: 'kozmetik',
    unit: 'kasa',
    defaultCount: 1,
    quickCounts: registers,
    askGuests: false,
    kitchenTicket: false,
  },
  {
    key: 'guzellik',
    unit: 'koltuk',
    defaultCount: 4,
    quickCounts: [2, 4, 6, 8, 12],
    askGuests: false,
    kitchenTicket: false,
  },
];
