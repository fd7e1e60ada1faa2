import { BackgroundPattern } from '../../core/settings/setting-choices';
import { HERO_ICONS, HeroIconName } from '../../shell/drawings/hero-icons';

const icons: Readonly<Record<BackgroundPattern, readonly HeroIconName[]>> = {
  off: [],
  general: ['receipt', 'coin', 'cup', 'card', 'bag', 'clock'],
  restaurant: ['pot', 'cup', 'pan', 'cloche', 'pizza', 'whisk'],
  beauty: ['scissors', 'perfume', 'comb', 'mirror', 'lipstick', 'polish'],
  retail: ['bag', 'tag', 'cart', 'boxc', 'hanger', 'receipt'],
};

const SIZE = 360;
/** Of each icon in the square that repeats itself: where, and how far it is turned. */
const places = [
  [18, 44, -14],
  [138, 36, 10],
  [258, 48, -8],
  [78, 216, 12],
  [198, 228, -12],
  [312, 220, 8],
] as const;

/** A drawing to be repeated behind the desks, as a mask: it takes the colour of its ground. */
export function backgroundPattern(pattern: BackgroundPattern): string {
  const paths = icons[pattern].map((name, i) => {
    const [x, y, turn] = places[i];
    return `<path d="${HERO_ICONS[name].lines}" transform="translate(${x} ${y}) rotate(${turn}) scale(2)"/>`;
  });
  if (!paths.length) return 'linear-gradient(#0000, #0000)';
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" width="${SIZE}" height="${SIZE}" fill="none" stroke="#000" ` +
    `stroke-width="1.2" stroke-linecap="round" stroke-linejoin="round">${paths.join('')}</svg>`;
  return `url("data:image/svg+xml,${encodeURIComponent(svg)}")`;
}
