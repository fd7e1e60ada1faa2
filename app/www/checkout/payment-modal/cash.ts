/** What a guest may hand over for an amount, the nearest first. */
export function cashQuickAmounts(due: number): number[] {
  const roundedUp = [10, 50, 100].map((note) => Math.ceil(due / note) * note);
  return [...new Set([...roundedUp, 200, 500, 1000])]
    .filter((amount) => amount > due)
    .sort((a, b) => a - b)
    .slice(0, 3);
}
