import { expect, it } from 'vitest';
import { hasPlatformFlag, isOnlinePlatformType } from './online-platforms';

it.each([
  [{ type: ' trendyol ' }, true],
  [{ type: 'Trendyol' }, false],
  [{ type: '' }, false],
  [null, false],
])('the type of %o', (record, online) => expect(isOnlinePlatformType(record)).toBe(online));

it.each([
  [{ is_getir: true }, true],
  [{ is_getir: 'true', is_fuudy: 1 }, false],
  [{ is_reztoran: true }, false],
  [undefined, false],
])('the flags of %o', (record, flagged) => expect(hasPlatformFlag(record as object)).toBe(flagged));
