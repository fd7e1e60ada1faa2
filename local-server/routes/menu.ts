import type { BusinessCall, Call, Routes } from '../calls.ts';
import { drawing } from '../demo/pictures.ts';
import { Refusal } from '../refusal.ts';

export const menu: Routes<BusinessCall> = {
  'GET /menu/get': ({ business }) => business.menus,
  'GET /menu/version': ({ business }) => ({ version: String(business.menuVersion) }),
};

export const pictures: Routes<Call> = {
  'GET /pictures/:name.svg': ({ path }) => {
    const svg = drawing(path['name'] ?? '');
    if (!svg) throw new Refusal('NOT_FOUND', null, 404);
    return new Blob([svg], { type: 'image/svg+xml' });
  },
};
