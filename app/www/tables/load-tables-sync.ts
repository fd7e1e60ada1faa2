import { Injector, inject } from '@angular/core';
import { SampleFloor } from '../shell/themes/studio/sample-floor';
import type { TablesSync } from './tables-sync';

/** For what starts with the pages: the sign-in screen does without the code of the tables. */
export async function loadTablesSync(injector: Injector): Promise<TablesSync> {
  const { TablesSync } = await import('./tables-sync');
  return injector.get(TablesSync);
}

export function sampleFloor(): SampleFloor {
  const injector = inject(Injector);
  return {
    leaveSampleDesk: async () => (await loadTablesSync(injector)).leaveSampleDesk(),
    reloadRooms: async () => (await loadTablesSync(injector)).reloadRooms(),
  };
}
