import { Type } from '@angular/core';

/** The settings page of each service, by the last part of its address. */
export const INTEGRATION_PAGES: Readonly<Record<string, () => Promise<Type<unknown>>>> = {
  deliveryhero: platformPage,
  fuudy: platformPage,
  trendyol: platformPage,
  migros_yemek: platformPage,
  ingenico: async () => (await import('../services/ingenico/ingenico-page.component')).IngenicoPageComponent,
  pavo: async () => (await import('../services/pavo/pavo-page.component')).PavoPageComponent,
  qapera: async () => (await import('../services/qapera/qapera-page.component')).QaperaPageComponent,
  ticari_one: async () =>
    (await import('../services/ticari/ticari-one-page.component')).TicariOnePageComponent,
  trendyol_eticaret: async () =>
    (await import('../services/marketplace/trendyol-eticaret-page.component')).TrendyolEticaretPageComponent,
  reztoran: async () => (await import('../services/reztoran/reztoran-page.component')).ReztoranPageComponent,
};

/** One page for all delivery platforms: it looks at the address itself. */
async function platformPage(): Promise<Type<unknown>> {
  return (await import('../platforms/platform-page.component')).PlatformPageComponent;
}
