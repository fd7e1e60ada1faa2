/** To the cent, half a cent up. 1.005 is a little less in binary, and would lose its cent. */
export function roundMoney(amount: number): number {
  return Math.round(Number((amount * 100).toPrecision(15))) / 100;
}
