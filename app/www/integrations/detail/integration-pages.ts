import { Type } from '@angular/core';

/** The settings page of each service, by the last part of its address. */
export const INTEGRATION_PAGES: Readonly<Record<string, () => Promise<Type<unknown>>>> = {
  ingenico: async () => (await import('../services/ingenico/ingenico-page.component')).IngenicoPageComponent,
  pavo: async () => (await import('../services/pavo/pavo-page.component')).PavoPageComponent,
};
