import { Routes } from '@angular/router';

declare const KAVRO_PRODUCTION: boolean;

/** Where developers look at the shared widgets; nothing of it is there in the builds that people use. */
export const widgetsRoutes: Routes = KAVRO_PRODUCTION
  ? []
  : [
      {
        path: '__widgets',
        loadComponent: async () => (await import('./widgets-page.component')).WidgetsPageComponent,
      },
    ];
