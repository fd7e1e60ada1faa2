/*
 * Pins down which icons `placeHeroIcons` picks and in which order, including the repeats and the
 * fallback to the restaurant.
 */
import { expect, it } from 'vitest';
import { placeHeroIcons } from './hero-pattern';

it.each([
  [
    'what the business sells, starting over',
    'business',
    'retail',
    'bag tag boxc cart hanger receipt bag tag',
  ],
  ['the restaurant for an unknown trade', 'business', 'bakery', 'pot pan cup pizza cloche whisk pot pan'],
  ['the page before the business', 'order-screen', 'retail', 'tv cloche chef bag clock hash cloche tv'],
  ['five icons over the ribbons', 'loyalty', 'retail', 'bow star bow star bow'],
])('shows %s', (_, kind, sector, icons) => {
  // The layout may move the icons but not change the choice, so both must give the same list.
  for (const layout of ['row', 'column']) {
    expect(
      placeHeroIcons(kind, layout, sector)
        .map((item) => item.icon)
        .join(' '),
    ).toBe(icons);
  }
});
