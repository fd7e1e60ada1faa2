import { textOf } from '../records/server-record';
import { deployment } from '../requests/environment';

/** Older menus name the store where the pictures once lay, from which secure pages may not load. */
export function getProductImageUrl(stored: unknown): string {
  const { oldProductImagesUrl, productImagesUrl } = deployment;
  return oldProductImagesUrl ? textOf(stored).replace(oldProductImagesUrl, productImagesUrl) : textOf(stored);
}
