import { signal } from '@angular/core';

/**
 * How often a part of the pages was wanted that did not arrive, because of the network or of a newer version. Browsers ask
 * for each part only once: it stays missing until the page is loaded anew.
 */
export const missingParts = signal(0);

export function partIsMissing(): void {
  missingParts.update((times) => times + 1);
}
