import { BackgroundPattern } from '../../core/settings/setting-choices';
import { HERO_ICONS, HeroIconName } from '../../shell/drawings/hero-icons';

const icons: Readonly<Record<BackgroundPattern, readonly HeroIconName[]>> = {
  off: [],
  general: ['receipt', 'coin', 'cup', 'card', 'bag', 'clock'],
  restaurant: ['pot', 'cup', 'pan', 'cloche', 'pizza', 'whisk'],
  beauty: ['scissors', 'perfume', 'comb', 'mirror', 'lipstick', 'polish'],
  retail: ['bag', 'tag', 'cart', 'boxc', 'hanger', 'receipt'],
};

const [WIDTH, HEIGHT] = [360, 240];
/** Of each icon in the field that repeats itself: where its middle is, and how far it is turned. */
const places = [
  [45, 60, -14],
  [165, 60, 10],
  [285, 60, -8],
  [85, 180, 12],
  [205, 180, -12],
  [325, 180, 8],
] as const;

/** A drawing to be repeated below the desks, as a mask: it takes the colour of its ground. */
export function backgroundPattern(pattern: BackgroundPattern): string {
  const paths = icons[pattern].map((name, i) => {
    const [x, y, turn] = places[i];
    const place = `translate(${x} ${y}) rotate(${turn}) scale(2) translate(-12 -12)`;
    return `<path d="${HERO_ICONS[name].lines}" transform="${place}"/>`;
  });
  if (!paths.length) return 'linear-gradient(#0000, #0000)';
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" ` +
    `viewBox="0 0 ${WIDTH} ${HEIGHT}" fill="none" stroke="#000" stroke-width="1.2" stroke-linecap="round" ` +
    `stroke-linejoin="round">${paths.join('')}</svg>`;
  return `url("data:image/svg+xml,${encodeURIComponent(svg)}")`;
}
