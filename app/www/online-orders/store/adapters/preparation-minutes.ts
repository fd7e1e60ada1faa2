import { numberOf } from '../../../core/records/server-record';

/** How long the kitchen may say it needs. */
const CHOICES = [10, 15, 20, 25, 30, 35, 40, 45];
const USUAL = 20;

/** What a platform is told on accepting; it refuses any other number. */
export function preparationMinutes(setting: unknown): number {
  const minutes = numberOf(setting) ?? USUAL;
  return CHOICES.includes(minutes) ? minutes : USUAL;
}
