import { InjectionToken, Injector } from '@angular/core';

/**
 * What happens when the server pushes an event: the row asks the injector for the service that owns
 * the data and hands it the payload. A failing row is logged and disturbs no other.
 */
export type ServerEventTable = Readonly<
  Record<string, (payload: unknown, injector: Injector) => void | Promise<void>>
>;

export const SERVER_EVENTS = new InjectionToken<ServerEventTable>('server events', { factory: () => ({}) });
