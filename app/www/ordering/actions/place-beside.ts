const MARGIN = 8;
const GAP = 12;
/** Below a message: most taps in the card are answered by one, which would hide the card's name and way out. */
const BELOW_MESSAGE = 84;

/** Puts a card to the left of a row of the basket, at the row's height as far as the window allows. */
export function placeBeside(card: HTMLElement, row: HTMLElement): void {
  const { left, top, height } = row.getBoundingClientRect();
  const middle = top + height / 2 - card.offsetHeight / 2;
  const lowest = innerHeight - card.offsetHeight - MARGIN;
  card.style.left = `${Math.max(MARGIN, left - GAP - card.offsetWidth)}px`;
  card.style.top = `${Math.max(MARGIN, Math.min(Math.max(BELOW_MESSAGE, middle), lowest))}px`;
}
