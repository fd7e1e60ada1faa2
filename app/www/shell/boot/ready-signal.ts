import { Router, NavigationEnd } from '@angular/router';
import { filter, take } from 'rxjs';

/** Tells the desktop shell that the first screen is painted; it shows its main window then. */
export function signalReadiness(router: Router): void {
  const appIsReady = window.desktopApi?.appIsReady;
  if (!appIsReady) return;
  router.events
    .pipe(
      filter((event) => event instanceof NavigationEnd),
      take(1),
    )
    .subscribe(() => requestAnimationFrame(() => requestAnimationFrame(() => appIsReady())));
}
