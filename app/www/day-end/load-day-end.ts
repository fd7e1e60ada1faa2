import { Injector } from '@angular/core';
import type { DayEnd } from './day-end';

/** For what starts with the pages: a day ends once a day. */
export async function loadDayEnd(injector: Injector): Promise<DayEnd> {
  const { DayEnd } = await import('./day-end');
  return injector.get(DayEnd);
}
