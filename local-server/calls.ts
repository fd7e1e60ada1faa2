import type { IncomingHttpHeaders } from 'node:http';
import type { Business } from './business.ts';
import type { Fields } from './records.ts';
import type { LocalServer } from './server.ts';
import type { Account } from './state.ts';

/**
 * Method and path ("PATCH /order/desks/:desk/note") to what happens. The result becomes the answer's `data`;
 * a `Refusal` becomes an answer with `status` false.
 */
export type Routes<C> = Readonly<Record<string, (call: C) => unknown>>;

/** Data that come with a remark for the pages, such as "PRIZE_SKIPPED". */
export class Remark {
  readonly reason: string;
  readonly data: unknown;

  constructor(reason: string, data: unknown) {
    this.reason = reason;
    this.data = data;
  }
}

/** Data that stand beside the answer's envelope, where some older answers have them. */
export class Beside {
  constructor(data: Fields) {
    Object.assign(this, data);
  }
}

export interface Call {
  server: LocalServer;
  /** The parts of the path that the route names. */
  path: Record<string, string>;
  /** What is asked for several times stands here once, with commas. */
  query: Record<string, string>;
  body: Fields;
  headers: IncomingHttpHeaders;
  /** The token that came with the request. */
  token: string;
  /** What the caller's browser speaks. */
  language: Language;
}

export type Language = 'tr' | 'en' | 'fr';

export interface AccountCall extends Call {
  account: Account;
}

export interface BusinessCall extends AccountCall {
  business: Business;
  /** Tells every till of the business. */
  announce(event: string, payload: unknown): void;
}
