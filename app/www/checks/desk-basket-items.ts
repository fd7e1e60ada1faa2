import { Adisyon } from './adisyon';
import { AdisyonItem } from './adisyon-item';
import { normalizeItemReceteFromNote } from './left-out-ingredients';
import { buildMergedBasketItems } from './merged-items';

/** The saved lines of a check as the order screen lists them. */
export function resolveDeskBasketItems(adisyon: Adisyon): AdisyonItem[] {
  return adisyon.merged
    ? buildMergedBasketItems(adisyon.items)
    : adisyon.items.map(normalizeItemReceteFromNote);
}
