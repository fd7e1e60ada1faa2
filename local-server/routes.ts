import { account, signIn } from './auth.ts';
import { events } from './events.ts';
import { menu } from './menu.ts';
import type { Fields } from './records.ts';
import { rest } from './rest.ts';
import { saloon } from './saloon.ts';
import type { LocalServer } from './server.ts';
import type { Account, Business } from './state.ts';
import { table } from './table.ts';

/** What anyone may ask. */
export const openRoutes: Routes<Call> = { ...signIn };

/** What needs a signed-in owner. */
export const accountRoutes: Routes<AccountCall> = { ...account };

/** What needs a business too. */
export const businessRoutes: Routes<BusinessCall> = { ...menu, ...saloon, ...table, ...rest, ...events };

/**
 * Method and path ("PATCH /order/desks/:desk/note") to what happens. The result becomes the answer's `data`;
 * a `Refusal` becomes an answer with `status` false.
 */
export type Routes<C> = Readonly<Record<string, (call: C) => unknown>>;

export interface Call {
  server: LocalServer;
  /** The parts of the path that the route names. */
  path: Record<string, string>;
  query: Record<string, string>;
  body: Fields;
  /** The token that came with the request. */
  token: string;
}

export interface AccountCall extends Call {
  account: Account;
}

export interface BusinessCall extends AccountCall {
  business: Business;
  /** Tells every till of the business. */
  announce(event: string, payload: unknown): void;
}
