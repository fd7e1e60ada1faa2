/*
 * Fills the splash page: the version once, then text, progress and button with each state from the
 * shell.
 */
import type { SplashApi } from '../splash-bridge/splash-api.ts';

declare const kavroSplash: SplashApi;

const part = (id: string) => document.getElementById(id)!;
const later = part('later') as HTMLButtonElement;

part('version').textContent = kavroSplash.version;
showProgress(null);

// Each state replaces the last one whole: a field left out falls back to its default, so a missing
// progress brings back the sliding bar.
kavroSplash.onState(({ text = '', progress = null, later: offersToOpen = false }) => {
  part('text').textContent = text;
  showProgress(progress);
  later.hidden = !offersToOpen;
});

later.addEventListener('click', () => {
  later.hidden = true;
  kavroSplash.later();
});

/** From 0 to 1, or null while nobody knows how long it takes. */
function showProgress(progress: number | null): void {
  // 0.42 gives a bar of 42% and the text %42; at 0 and at 1 no number is shown.
  const percent = Math.round((progress ?? 0) * 100);
  const bar = part('bar');
  bar.classList.toggle('sliding', progress === null);
  bar.style.width = progress === null ? '' : `${percent}%`;
  part('percent').textContent = progress && progress < 1 ? `%${percent}` : '';
  if (progress === null) part('track').removeAttribute('aria-valuenow');
  else part('track').setAttribute('aria-valuenow', String(percent));
}
