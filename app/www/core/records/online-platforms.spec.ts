/*
 * Spaces around a type are ignored but its case counts; empty and null give false.
 */
import { expect, it } from 'vitest';
import { isOnlinePlatformType } from './online-platforms';

it.each([
  [{ type: ' trendyol ' }, true],
  [{ type: 'Trendyol' }, false],
  [{ type: '' }, false],
  [null, false],
])('the type of %o', (record, online) => expect(isOnlinePlatformType(record)).toBe(online));
