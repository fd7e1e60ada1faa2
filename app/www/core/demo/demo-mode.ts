import { signal } from '@angular/core';

/** On while a theme is being made: the tables screen then shows a busy sample floor. */
export const demoMode = signal(false);

const DEMO_ID_PREFIX = 'demo-';

export function isDemoId(value: unknown): value is string {
  return typeof value === 'string' && value.startsWith(DEMO_ID_PREFIX);
}
