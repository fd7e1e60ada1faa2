import { Injector } from '@angular/core';
import type { OrderPlatform } from '../../checks/platforms/platforms';
import { ServerEventTable } from '../../core/channels/server-events';

/** Written out, since the first screen also does without the code of the platforms. */
const platforms: Readonly<Record<OrderPlatform, true>> = {
  deliveryhero: true,
  trendyol: true,
  fuudy: true,
  migrosyemek: true,
  reztoran: true,
};

/** "trendyol_order", "trendyol_order_updated", "trendyol_order_cancelled" and their like. */
export const orderEvents: ServerEventTable = Object.fromEntries(
  (Object.keys(platforms) as OrderPlatform[]).flatMap((platform) => {
    const changed = async (_: unknown, injector: Injector) => (await loadNews(injector)).changed(platform);
    return [
      [`${platform}_order`, changed],
      [`${platform}_order_updated`, changed],
      [
        `${platform}_order_cancelled`,
        async (notice, injector) => (await loadNews(injector)).cancelled(platform, notice),
      ],
    ] satisfies [string, ServerEventTable[string]][];
  }),
);

/** The first screen does without the code of the orders. */
async function loadNews(injector: Injector) {
  return injector.get((await import('./order-news')).OrderNews);
}
