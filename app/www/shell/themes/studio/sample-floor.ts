import { InjectionToken } from '@angular/core';

/** What the theme studio needs of the tables: while it is open, they show a sample floor. Nothing here fails. */
export interface SampleFloor {
  /** Goes back to the tables and gives up the desk, if a sample desk is open on this till. */
  leaveSampleDesk(): Promise<void>;
  /** Reads the rooms anew without a word, and opens the first. */
  reloadRooms(): Promise<void>;
}

/** Null as long as there are no tables. */
export const SAMPLE_FLOOR = new InjectionToken<SampleFloor | null>('sample floor', { factory: () => null });
