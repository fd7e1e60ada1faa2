import { Injectable, effect, inject, untracked } from '@angular/core';
import { Translations } from '../languages/translations';
import { SessionStore } from '../session/session-stores';
import { TokenStorageService } from '../session/token-storage.service';
import { Toasts } from '../toasts/toasts';
import { MenuService } from './menu.service';
import { OPEN_BASKET_LINES } from './open-basket-lines';

/** An owner who edits the menu saves many times in a row. */
const MENU_REFRESH_DEBOUNCE_MS = 4000;

/** Keeps the menus of this till at the version of the server, but never while an order is being taken. */
@Injectable({ providedIn: 'root' })
export class MenuRefreshService implements SessionStore {
  private readonly menus = inject(MenuService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly basketLines = inject(OPEN_BASKET_LINES);

  private pendingMenuVersion = '';
  private timer: ReturnType<typeof setTimeout> | null = null;

  constructor() {
    effect(() => {
      if (this.basketLines() === 0 && !this.timer) untracked(() => void this.refreshIfFree());
    });
  }

  /** The server says that another device changed the menus. */
  menuUpdated(notice: unknown): void {
    this.requestMenuRefresh((notice as { version?: unknown } | null)?.version);
  }

  /** Without a version there is nothing to reach, and a version already waiting goes on waiting. */
  requestMenuRefresh(version: unknown): void {
    const wanted = String(version ?? '').trim();
    if (!wanted) return;
    this.pendingMenuVersion = wanted;
    if (this.timer) clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      this.timer = null;
      void this.refreshIfFree();
    }, MENU_REFRESH_DEBOUNCE_MS);
  }

  /** Whoever was offline may have missed a change. A till without a version has only just loaded its menus. */
  async connected(): Promise<void> {
    if (!this.storage.getAccessToken()) return;
    const version = await this.menus.fetchMenuVersion().catch(() => '');
    const known = this.storage.getMenuVersion();
    if (!known) this.storage.setMenuVersion(version);
    else if (version !== known) this.requestMenuRefresh(version);
  }

  /** The next session may be another business's, whose menus may fail to arrive. */
  sessionEnded(): void {
    this.pendingMenuVersion = '';
    this.menus.updateMenus([]);
  }

  private async refreshIfFree(): Promise<void> {
    const version = this.pendingMenuVersion;
    if (!version || this.basketLines() > 0) return;
    this.pendingMenuVersion = '';
    const before = this.menus.getMenusValue();
    try {
      const menus = await this.menus.fetchMenus({ silent: true });
      // No menus at all means a refused request: selling goes on with those of before.
      if (!menus.length) return this.menus.updateMenus(before);
      this.storage.setMenuVersion(version);
      this.toasts.success(this.translations.text('NOTIFICATIONS.GLOBAL_SOCKET.MENU_UPDATED'));
    } catch (error) {
      console.error('[ SOCKET ] menü yenilenemedi:', error);
    }
  }
}
