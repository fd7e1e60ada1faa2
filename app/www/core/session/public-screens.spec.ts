/*
 * Tests both address rules side by side: `/order-screen` is public yet not showing only, and
 * `/displays` fails because the paired pattern needs `?` or the end after the name.
 */
import { expect, it } from 'vitest';
import { isPublicScreen, isShowingOnly } from './public-screens';

it.each([
  ['/customer-display', true, true],
  ['/display?code=1', true, true],
  ['/screen', true, true],
  ['/order-screen', true, false],
  ['/displays', false, false],
  ['/orders/table', false, false],
])('%s', (address, open, showingOnly) =>
  expect([isPublicScreen(address), isShowingOnly(address)]).toEqual([open, showingOnly]),
);
