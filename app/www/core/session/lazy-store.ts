import { partIsMissing } from '../loading/missing-parts';
import { SessionStore } from './session-stores';

/** A store whose code is fetched when a session starts; until then it has nothing to forget. */
export function lazyStore(load: () => Promise<SessionStore>): SessionStore {
  let store: Promise<SessionStore> | null = null;
  let loaded: SessionStore | null = null;

  function fetched(): Promise<SessionStore> {
    store ??= load().then(
      (it) => (loaded = it),
      (error: unknown) => {
        store = null;
        partIsMissing();
        throw error;
      },
    );
    return store;
  }

  async function tell(
    to: Promise<SessionStore> | null,
    news: (store: SessionStore) => void | Promise<void>,
  ): Promise<void> {
    try {
      // A loaded one hears it at once: what it has to say when a session ends still goes out with the token of that session.
      if (to) await news(loaded ?? (await to));
    } catch (error) {
      console.error('A session store failed:', error);
    }
  }

  return {
    sessionStarted: () => void tell(fetched(), (it) => it.sessionStarted?.()),
    accountChanged: (user) => void tell(store, (it) => it.accountChanged?.(user)),
    signingOut: () => tell(store, (it) => it.signingOut?.()),
    sessionEnded: () => tell(store, (it) => it.sessionEnded?.()),
    signingIn: () => void tell(store, (it) => it.signingIn?.()),
    unlocked: () => void tell(fetched(), (it) => it.unlocked?.()),
    connected: () => tell(store, (it) => it.connected?.()),
    backOnline: () => void tell(store, (it) => it.backOnline?.()),
  };
}

/** The lock screen, and often the tables behind it, have the line and the processor for themselves so long. */
const FIRST_SCREENS_MS = 3000;

/** One that nobody needs for the first screens: its code and its questions come after them. */
export function patientStore(load: () => Promise<SessionStore>): SessionStore {
  const store = lazyStore(load);
  let start: ReturnType<typeof setTimeout> | undefined;
  let isWaiting = false;
  let isUnlocked = false;
  return {
    ...store,
    sessionStarted: () => {
      if (isWaiting) return;
      isWaiting = true;
      start = setTimeout(() => {
        isWaiting = false;
        store.sessionStarted?.();
        if (isUnlocked) store.unlocked?.();
      }, FIRST_SCREENS_MS);
    },
    unlocked: () => {
      isUnlocked = true;
      if (!isWaiting) store.unlocked?.();
    },
    sessionEnded: () => {
      clearTimeout(start);
      isWaiting = isUnlocked = false;
      return store.sessionEnded?.();
    },
  };
}
