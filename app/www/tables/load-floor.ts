import { Injector, inject } from '@angular/core';
import { SampleFloor } from '../shell/themes/studio/sample-floor';
import type { FloorService } from './floor.service';

/** For what starts with the pages: the sign-in screen does without the code of the tables. */
export async function loadFloor(injector: Injector): Promise<FloorService> {
  const { FloorService } = await import('./floor.service');
  return injector.get(FloorService);
}

export function sampleFloor(): SampleFloor {
  const injector = inject(Injector);
  return {
    leaveSampleDesk: async () => (await loadFloor(injector)).leaveSampleDesk(),
    reloadRooms: async () => (await loadFloor(injector)).reloadRooms(),
  };
}
