const STARTS_AT = 5;

/** The last guests of a night belong to the day before. */
export function businessDayStart(now: number): number {
  const day = new Date(now);
  if (day.getHours() < STARTS_AT) day.setDate(day.getDate() - 1);
  return day.setHours(STARTS_AT, 0, 0, 0);
}
