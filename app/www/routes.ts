import { Routes } from '@angular/router';

/** From the address to the screen; the first match wins. */
export const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'login' },
  {
    path: '**',
    loadComponent: async () =>
      (await import('./shell/frames/page-not-found.component')).PageNotFoundComponent,
  },
];
