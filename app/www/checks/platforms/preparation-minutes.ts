import { numberOf } from '../../core/records/server-record';

/** How long the kitchen may say it needs. */
export const PREPARATION_MINUTES: readonly number[] = [10, 15, 20, 25, 30, 35, 40, 45];
export const USUAL_PREPARATION_MINUTES = 20;

/** What a platform is told on accepting; it refuses any other number. */
export function preparationMinutes(setting: unknown): number {
  const minutes = numberOf(setting) ?? USUAL_PREPARATION_MINUTES;
  return PREPARATION_MINUTES.includes(minutes) ? minutes : USUAL_PREPARATION_MINUTES;
}
