/*
 * Serves the business's menus and, apart from them, their version as text.
 */
import type { BusinessCall, Routes } from './calls.ts';

export const menu: Routes<BusinessCall> = {
  'GET /menu/get': ({ business }) => business.menus,
  'GET /menu/version': ({ business }) => ({ version: String(business.menuVersion) }),
};
