import { Injector, inject, signal } from '@angular/core';
import { QuickClose } from '../../tables/desks/quick-close';

/** The tables' screen opens without the code of the payments, which follows when a menu first asks for it. */
export function quickClose(): QuickClose {
  const injector = inject(Injector);
  const loaded = signal<QuickClose | null>(null);
  let loading: Promise<QuickClose> | null = null;

  function load(): Promise<QuickClose> {
    loading ??= import('./quick-close.service').then(
      ({ QuickCloseService }) => {
        const service = injector.get(QuickCloseService);
        loaded.set(service);
        return service;
      },
      (error: unknown) => {
        loading = null;
        throw error;
      },
    );
    return loading;
  }

  return {
    plan(desk) {
      if (!loaded()) load().catch(() => undefined); // Without the network the menu does without, until the next time.
      return loaded()?.plan(desk) ?? null;
    },
    close: async (desk, methodIndex) => (await load()).close(desk, methodIndex),
  };
}
