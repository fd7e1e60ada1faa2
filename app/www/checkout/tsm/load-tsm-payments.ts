import { Injector } from '@angular/core';
import type { TsmPayments } from './tsm-payments';

/** For what starts with the pages: few businesses have terminals that pay tables by themselves. */
export async function loadTsmPayments(injector: Injector): Promise<TsmPayments> {
  const { TsmPayments } = await import('./tsm-payments');
  return injector.get(TsmPayments);
}
