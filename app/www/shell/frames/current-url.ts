/*
 * Gives the router's address as a signal that changes when a navigation has ended, not while it is
 * under way.
 */
import { Signal, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, map } from 'rxjs';

/** The address of the open screen, after redirects. */
export function currentUrl(): Signal<string> {
  const router = inject(Router);
  const completed = router.events.pipe(
    filter((event) => event instanceof NavigationEnd),
    map((event) => event.urlAfterRedirects),
  );
  // No event may come for a while, so the router's present address is the first value.
  return toSignal(completed, { initialValue: router.url });
}
