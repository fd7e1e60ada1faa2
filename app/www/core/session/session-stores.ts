import { InjectionToken } from '@angular/core';
import { SessionUser } from './session-records';

/** Something that holds data of the signed-in business and must follow the session. */
export interface SessionStore {
  /** The session began, or went on after a reload. May be called again while it runs. */
  sessionStarted?(): void;
  /** The account or its business was read anew, or a setting changed; also before every start. */
  accountChanged?(user: SessionUser): void;
  /** Somebody signs out, with the session still at work: nobody waits for longer than three seconds. */
  signingOut?(): Promise<void>;
  /** The session ends on this device; the server hears of it after the last words that are waited for here. */
  sessionEnded?(): void | Promise<void>;
  /** An owner or a staff member signs in: forget what the previous person had open. */
  signingIn?(): void;
  /** A staff member unlocked the till and the tables screen is about to open. */
  unlocked?(): void;
  /** The real-time channel is up, for the first time or again: events sent meanwhile never arrived. */
  connected?(): void | Promise<void>;
  /** The network is back. */
  backOnline?(): void;
}

/** The stores in the order in which they start and stop; the application fills the list. */
export const SESSION_STORES = new InjectionToken<readonly SessionStore[]>('session stores', {
  factory: () => [],
});
