import { isDevMode } from '@angular/core';
import { Routes } from '@angular/router';

/** Where developers look at the shared widgets; nothing of it is there in the builds that people use. */
export const widgetsRoutes: Routes = isDevMode()
  ? [
      {
        path: '__widgets',
        loadComponent: async () => (await import('./widgets-page.component')).WidgetsPageComponent,
      },
    ]
  : [];
