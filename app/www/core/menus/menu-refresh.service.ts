import { Injectable, effect, inject, untracked } from '@angular/core';
import { afterPaint } from '../loading/after-paint';
import { Translations } from '../languages/translations';
import { textOf } from '../records/server-record';
import { SessionStore } from '../session/session-stores';
import { TokenStorageService } from '../session/token-storage.service';
import { SETTINGS } from '../settings/settings';
import { Toasts } from '../toasts/toasts';
import { MenuService } from './menu.service';
import { OPEN_BASKET_LINES } from './open-basket-lines';

/** An owner who edits the menu saves many times in a row. */
const MENU_REFRESH_DEBOUNCE_MS = 4000;
const RETRY_MS = 15_000;
/** Nobody can order anything without menus: they are asked for soon again, and then ever more rarely. */
const FIRST_PAUSE_MS = 3000;
const LONGEST_PAUSE_MS = 60_000;

/**
 * Loads the menus when a session starts and keeps them at the version of the server, but never changes them while an order
 * is being taken. What is wanted stays wanted until it has arrived.
 */
@Injectable({ providedIn: 'root' })
export class MenuRefreshService implements SessionStore {
  private readonly menus = inject(MenuService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly basketLines = inject(OPEN_BASKET_LINES);

  /** '' for the menus of the session's start, null when nothing is wanted. */
  private pendingMenuVersion: string | null = null;
  /** Of the menus in this window; the device may have noted a newer one for those of another. */
  private version: string | null = null;
  /** Whether the favourites stand in the menus; null before a session knows. */
  private hasFavourites: boolean | null = null;
  private pause = FIRST_PAUSE_MS;
  private timer: ReturnType<typeof setTimeout> | null = null;
  private nextCheck?: ReturnType<typeof setTimeout>;

  constructor() {
    effect(() => {
      if (this.basketLines() === 0 && !this.timer) untracked(() => void this.refreshIfFree());
    });
  }

  sessionStarted(): void {
    if (!this.storage.hasBusiness()) return;
    this.version ??= this.storage.getMenuVersion();
    this.pendingMenuVersion ??= '';
    void this.refreshIfFree();
  }

  /** The server puts the favourites into the menus, or leaves them out, as the business wishes. */
  accountChanged(): void {
    const before = this.hasFavourites;
    this.hasFavourites = SETTINGS.areFavouritesAlwaysShown.of(this.storage.getRest()?.settings);
    if (before === null || before === this.hasFavourites) return;
    this.pendingMenuVersion ??= '';
    if (!this.timer) void this.refreshIfFree();
  }

  /** The server says that another device changed the menus. */
  menuUpdated(notice: unknown): void {
    this.requestMenuRefresh((notice as { version?: unknown } | null)?.version);
  }

  /** Without a version there is nothing to reach, and a version already waiting goes on waiting. */
  requestMenuRefresh(version: unknown): void {
    const wanted = textOf(version);
    if (!wanted) return;
    this.pendingMenuVersion = wanted;
    this.refreshIn(MENU_REFRESH_DEBOUNCE_MS);
  }

  /** Whoever was offline may have missed a change. A till without a version has only just loaded its menus. */
  async connected(): Promise<void> {
    clearTimeout(this.nextCheck);
    if (!this.storage.getAccessToken()) return;
    try {
      this.version ??= this.storage.getMenuVersion();
      const version = await this.menus.fetchMenuVersion();
      if (!this.version) this.noteVersion(version);
      else if (version !== this.version) this.requestMenuRefresh(version);
    } catch {
      this.nextCheck = setTimeout(() => void this.connected(), RETRY_MS);
    }
  }

  /** The next session may be another business's, whose menus may fail to arrive. */
  sessionEnded(): void {
    clearTimeout(this.nextCheck);
    this.pendingMenuVersion = null;
    this.version = null;
    this.hasFavourites = null;
    this.pause = FIRST_PAUSE_MS;
    this.menus.forget();
  }

  private noteVersion(version: string): void {
    this.version = version;
    this.storage.setMenuVersion(version);
  }

  private refreshIn(delay: number): void {
    if (this.timer) clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      this.timer = null;
      void this.refreshIfFree();
    }, delay);
  }

  private async refreshIfFree(): Promise<void> {
    const version = this.pendingMenuVersion;
    const hasMenus = this.menus.getMenusValue().length > 0;
    if (version === null || (hasMenus && this.basketLines() > 0)) return;
    this.pendingMenuVersion = null;
    const { session } = this.storage;
    // Whoever goes on with the menus of before misses nothing, and the others read once what they miss.
    const ownToast = hasMenus || this.pause > FIRST_PAUSE_MS;
    try {
      await this.menus.fetchMenus({ silent: true, ownToast });
    } catch (error) {
      console.error('[ SOCKET ] menü yenilenemedi:', error);
      if (this.storage.isOver(session)) return;
      this.pendingMenuVersion ??= version;
      this.refreshIn(this.pause);
      this.pause = Math.min(this.pause * 2, LONGEST_PAUSE_MS);
      return;
    }
    this.pause = FIRST_PAUSE_MS;
    if (!version) return;
    this.noteVersion(version);
    // To draw the toast takes a slow till as long as to read the menus.
    afterPaint(() => this.toasts.success(this.translations.text('NOTIFICATIONS.GLOBAL_SOCKET.MENU_UPDATED')));
  }
}
