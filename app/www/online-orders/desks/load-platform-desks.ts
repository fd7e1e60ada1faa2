import { Injector, inject, signal } from '@angular/core';
import { deskOnlinePlatform, isOnlineOrderDesk } from '../../checks/platforms/platform-desk';
import { partIsMissing } from '../../core/loading/missing-parts';
import type { OrdersOnDesks } from '../../tables/desks/platform-desks';

/** The first screen does without the code of the orders, which follows when a platform's table is first looked at. */
export function platformDesks(): OrdersOnDesks {
  const injector = inject(Injector);
  const loaded = signal<OrdersOnDesks | null>(null);
  let loading: Promise<OrdersOnDesks> | null = null;

  function load(): Promise<OrdersOnDesks> {
    loading ??= import('./platform-desks').then(
      ({ PlatformDesks }) => {
        const desks = injector.get(PlatformDesks);
        loaded.set(desks);
        return desks;
      },
      (error: unknown) => {
        loading = null;
        throw error;
      },
    );
    return loading;
  }

  return {
    orderOf(desk) {
      if (!isOnlineOrderDesk(desk)) return null;
      if (!loaded()) load().catch(() => undefined); // Without the network the table's own record has to do.
      return loaded()?.orderOf(desk) ?? null;
    },
    wasCancelled: (desk) => loaded()?.wasCancelled(desk) ?? false,
    mayClose: async (desk) =>
      !deskOnlinePlatform(desk) || load().then((desks) => desks.mayClose(desk), refuseWithoutCode),
    close: async (order, methodIndex) => (await load()).close(order, methodIndex),
    paid: (desk) => loaded()?.paid(desk),
  };
}

/** Whoever pays hears why nothing happens. */
function refuseWithoutCode(): boolean {
  partIsMissing();
  return false;
}
