import { Injectable } from '@angular/core';
import { PreloadingStrategy, Route } from '@angular/router';
import { EMPTY, Observable, catchError, switchMap, timer } from 'rxjs';
import { partIsMissing } from '../../core/loading/missing-parts';

const PRELOAD_DELAY_MS = 4000;

/** Fetches the screens marked `preload` in the background, once the first one has had the network to itself. */
@Injectable({ providedIn: 'root' })
export class DelayedPreloadStrategy implements PreloadingStrategy {
  preload(route: Route, load: () => Observable<unknown>): Observable<unknown> {
    return route.data?.['preload']
      ? timer(PRELOAD_DELAY_MS).pipe(
          switchMap(load),
          catchError(() => {
            partIsMissing();
            return EMPTY;
          }),
        )
      : EMPTY;
  }
}
