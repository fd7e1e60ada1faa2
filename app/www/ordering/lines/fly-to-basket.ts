/** What shows the basket: its list, or on a phone the button that opens it. */
const BASKET = '[data-basket-target]';

const FLIGHT_MS = 560;

/** A copy of the tapped card flies to where its line stands now. */
export function flyToBasket(card: HTMLElement, marker = BASKET): void {
  // A card no longer in the document has an empty rectangle, so there would be no place to start
  // from.
  if (document.documentElement.dataset['motion'] !== 'full' || !card.isConnected) return;
  const target = lastVisibleElement(marker);
  if (!target) return;
  const [from, to] = [card.getBoundingClientRect(), target.getBoundingClientRect()];
  // Measured from centre to centre, since the copy shrinks around its own middle. A card at 100,
  // 200 wide, and a basket at 1000, 400 wide, give 1000 + 288 - 100 - 100 = 1088.
  const x = to.left + 0.72 * to.width - from.left - from.width / 2;
  const y = landingHeight(target, to) - from.top - from.height / 2;
  // The arc rises by 22% of the height to cover, within 56 and 110: 300 px give 66.
  const lift = Math.min(110, Math.max(56, 0.22 * Math.abs(y)));

  const copy = card.cloneNode(true) as HTMLElement;
  copy.inert = true;
  copy.ariaHidden = 'true';
  Object.assign(copy.style, {
    position: 'fixed',
    inset: `${from.top}px auto auto ${from.left}px`,
    width: `${from.width}px`,
    height: `${from.height}px`,
    margin: '0',
    zIndex: '99999',
    pointerEvents: 'none',
  });
  document.body.append(copy);
  const way = [
    { transform: 'none', opacity: 0.98 },
    { transform: `translate(${0.38 * x}px, ${0.34 * y - lift}px) scale(0.62)`, opacity: 0.92, offset: 0.58 },
    { transform: `translate(${x}px, ${y}px) scale(0.16)`, opacity: 0.08 },
  ];
  copy.animate(way, { duration: FLIGHT_MS, easing: 'cubic-bezier(0.22, 0.74, 0.18, 1)' }).onfinish = () =>
    copy.remove();
  // The empty keyframes stand for the element's own style, so the pulse ends where it began.
  const pulse = [{}, { scale: 1.012, filter: 'brightness(1.08)', offset: 0.45 }, {}];
  target.animate(pulse, { duration: 420, easing: 'ease-out' });
}

/** The newest line, as far as it is in sight. */
function landingHeight(target: HTMLElement, { top, bottom }: DOMRect): number {
  const line = [...target.querySelectorAll('app-basket-item-row')].at(-1);
  const height = line ? line.getBoundingClientRect().bottom + 14 : bottom - 16;
  // In a target less than 40 px high the two limits cross, and the lower edge wins.
  return Math.min(Math.max(height, top + 28), bottom - 12);
}

function lastVisibleElement(selector: string): HTMLElement | undefined {
  // An element that is not displayed has no client rectangles.
  return [...document.querySelectorAll<HTMLElement>(selector)].findLast(
    (element) => element.getClientRects().length,
  );
}
