import { Routes } from '@angular/router';

/** From the address to the screen; the first match wins. */
export const routes: Routes = [];
