import { signal } from '@angular/core';
import { pauseFor } from '../requests/pause-for';

/** So long the server needs at most to hear that somebody signs out, and people to read why they are signed out. */
const LAST_WORDS_MS = 3_000;

/**
 * How often a part of the pages was wanted that did not arrive, because of the network or of a newer version. Browsers ask
 * for each part only once: it stays missing until the page is loaded anew.
 */
export const missingParts = signal(0);

export function partIsMissing(): void {
  missingParts.update((times) => times + 1);
}

/** False without the network, which would take the whole till away. */
export async function loadAnew(): Promise<boolean> {
  const page = await fetch(document.baseURI, { cache: 'no-store' }).catch(() => null);
  if (page?.ok) location.reload();
  return !!page?.ok;
}

const emptied = signal(false);
/** Nothing may be on the screen any more. */
export const isEmptied = emptied.asReadonly();

/** Nobody is signed in any more, and the page that would take the place of names and telephone numbers did not arrive. */
export async function emptyScreen(): Promise<void> {
  if (emptied()) return;
  emptied.set(true);
  do await pauseFor(LAST_WORDS_MS);
  while (!(await loadAnew()));
}
