import { effect, inject, untracked } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { loadAnew, missingParts } from '../../core/loading/missing-parts';
import { isPublicScreen, openedAt } from '../../core/session/public-screens';
import { Toasts } from '../../core/toasts/toasts';

/** Tells people when a part of the pages did not arrive. They say when the page is loaded anew: it locks the till. */
export function tellOfMissingParts(): void {
  if (isPublicScreen(openedAt())) return;
  const toasts = inject(Toasts);
  const translations = inject(Translations);
  /** A message that is just leaving can't come back. */
  let turn = 0;

  const tell = () =>
    toasts.error(translations.text('ERRORS.PART_MISSING'), {
      id: `missing-part-${turn}`,
      duration: Infinity,
      isAboutPage: true,
      action: { label: translations.text('COMMON.REFRESH'), onClick: () => void refresh() },
    });

  async function refresh(): Promise<void> {
    if (await loadAnew()) return;
    turn++;
    tell();
  }

  effect(() => {
    if (missingParts()) untracked(tell);
  });
}
