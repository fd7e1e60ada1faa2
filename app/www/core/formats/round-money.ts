/** To the cent; half a cent goes away from zero, also below it. */
export function roundMoney(amount: number): number {
  // In binary 1.005 is a little less, and would lose its cent.
  const cents = Math.round(Number((Math.abs(amount) * 100).toPrecision(15)));
  // Adding 0 keeps a hair below zero from ending as "-0".
  return (Math.sign(amount) * cents) / 100 + 0;
}
