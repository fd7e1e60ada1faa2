/** The number that a further desk gets: one more than the highest in the names, where "1-2" reads as 12. */
export function nextDeskNumber(names: readonly string[]): number {
  const numbers = names.map((name) => Number(name.replace(/\D/g, ''))).filter(Number.isFinite);
  return Math.max(0, ...numbers) + 1;
}
