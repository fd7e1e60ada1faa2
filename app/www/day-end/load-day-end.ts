import { Injector } from '@angular/core';
import type { DayEnd } from './day-end.service';

/** For what starts with the pages: a day ends once a day. */
export async function loadDayEnd(injector: Injector): Promise<DayEnd> {
  const { DayEnd } = await import('./day-end.service');
  return injector.get(DayEnd);
}
