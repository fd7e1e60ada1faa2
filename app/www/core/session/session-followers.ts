import { Injectable, inject } from '@angular/core';
import { GlobalSocketHandler } from '../channels/global-socket-handler';
import { SecondarySocketHandler } from '../channels/secondary-socket-handler';
import { LanguageService } from '../languages/language.service';
import { MotionPreferenceService } from '../motion/motion-preference.service';
import { pauseFor } from '../requests/pause-for';
import { SessionUser } from './session-records';
import { SESSION_STORES, SessionStore } from './session-stores';

const LAST_DEEDS_MS = 3_000;

/** Everything that starts, changes and stops with the session. Nobody waits for it. */
@Injectable({ providedIn: 'root' })
export class SessionFollowers {
  private readonly channel = inject(GlobalSocketHandler);
  private readonly secondary = inject(SecondarySocketHandler);
  private readonly language = inject(LanguageService);
  private readonly motion = inject(MotionPreferenceService);
  private readonly stores = inject(SESSION_STORES);

  start(user: SessionUser): void {
    this.channel.connect();
    if (user.rest) {
      this.motion.refresh();
      this.channel.joinRestaurantRoom(user.rest._id);
    }
    this.accountChanged(user);
    this.tell((store) => store.sessionStarted?.());
  }

  accountChanged(user: SessionUser): void {
    if (user.rest) void this.language.refreshSector();
    this.secondary.follow();
    this.tell((store) => store.accountChanged?.(user));
  }

  signingIn(): void {
    this.tell((store) => store.signingIn?.());
  }

  unlocked(): void {
    this.tell((store) => store.unlocked?.());
  }

  backOnline(): void {
    this.channel.connect();
    this.secondary.backOnline();
    this.tell((store) => store.backOnline?.());
  }

  /** What others wait for is settled as long as the server still knows this session; null when there is nothing. */
  signingOut(): Promise<unknown> | null {
    const deeds: (void | Promise<void>)[] = [];
    this.tell((store) => store.signingOut && deeds.push(store.signingOut()));
    return deeds.length ? Promise.race([Promise.allSettled(deeds), pauseFor(LAST_DEEDS_MS)]) : null;
  }

  /** Ends when the last words of all have reached the server, or can't. */
  async stop(): Promise<void> {
    this.channel.disconnect();
    this.secondary.disconnect();
    const lastWords: (void | Promise<void>)[] = [];
    this.tell((store) => lastWords.push(store.sessionEnded?.()));
    await Promise.allSettled(lastWords);
  }

  /** One store's failure must not keep the others running, nor the session open. */
  private tell(news: (store: SessionStore) => void): void {
    for (const store of this.stores) {
      try {
        news(store);
      } catch (error) {
        console.error('A session store failed:', error);
      }
    }
  }
}
