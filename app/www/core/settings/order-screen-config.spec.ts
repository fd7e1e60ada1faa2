/*
 * Checks that the pickup board's setting is read with a fallback for each unusable value, and that
 * storing and reading again changes nothing.
 */
import { expect, it } from 'vitest';
import {
  clampAutoClearMinutes,
  normalizeOrderScreenConfig,
  storedOrderScreenConfig,
} from './order-screen-config';

// An old single layout fills only the half that has none of its own. The switches compare with
// real booleans, so 'true' does not turn one on and 0 does not turn one off.
it.each([
  [{ saloon_ids: [' s1 ', null, 5, ''] }, { saloonIds: ['s1', '5'] }],
  [
    { layout: 'one', preparing_layout: 'two' },
    { preparingLayout: 'two', readyLayout: 'one' },
  ],
  [{ size: 'Normal' }, { size: 'buyuk' }],
  [{ theme: ' dark ' }, { theme: 'dark' }],
  [{ theme: 'ct-a1b2' }, { theme: 'ct-a1b2' }],
  [{ theme: 'ct-A1B2' }, { theme: '' }],
  [
    { dogrudan_satis: 'true', customer_note: 0 },
    { dogrudanSatis: false, customerNote: true },
  ],
])('reads %j', (stored, expected) => expect(normalizeOrderScreenConfig(stored)).toMatchObject(expected));

// Null ends at the minimum like 0, while undefined and 'soon' take the default of 3.
it('keeps a ready order on the board for 1 to 60 minutes', () =>
  expect(['15', 2.9, 0, 90, null, undefined, 'soon'].map(clampAutoClearMinutes)).toEqual([
    15, 2, 1, 60, 1, 3, 3,
  ]));

it('reads back what it stores', () => {
  const config = normalizeOrderScreenConfig({ saloon_ids: ['s1'], layout: 'one', customer_note: false });
  expect(normalizeOrderScreenConfig(storedOrderScreenConfig(config))).toEqual(config);
});
