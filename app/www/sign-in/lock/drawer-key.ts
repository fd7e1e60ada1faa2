import { DestroyRef, Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { CashDrawerService } from '../../devices/drawer/cash-drawer.service';
import { haptic } from './haptic';

const HOLD_MS = 1000;

/** The 0 key on the screen: a tap types a 0, holding it opens the cash drawer. */
@Injectable()
export class DrawerKey {
  private readonly drawer = inject(CashDrawerService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.cancel());
  }

  /** False where no drawer waits behind the key, which then is a digit like the others. */
  hold(onOpen: () => void): boolean {
    this.cancel();
    if (!this.drawer.canOpenFromLockScreen()) return false;
    this.timer = setTimeout(() => {
      this.timer = undefined;
      onOpen();
      void this.open();
    }, HOLD_MS);
    return true;
  }

  /** Ends the hold; true when it was still a tap. */
  cancel(): boolean {
    const wasHeld = this.timer !== undefined;
    clearTimeout(this.timer);
    this.timer = undefined;
    return wasHeld;
  }

  private async open(): Promise<void> {
    // The drawer's service says itself what kept it shut.
    if ((await this.drawer.openFromLockScreen()) !== 'ok') return;
    haptic('success');
    this.toasts.success(this.translations.text('SETTINGS.CASH_DRAWER.LOCK_OPENED'));
  }
}
