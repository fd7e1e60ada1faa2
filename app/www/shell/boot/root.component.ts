/*
 * Lays out the window bar, the current screen and, beside them, the confirm window, theme studio
 * and toaster, and starts the helpers that last as long as the page. The constructor works through
 * them in one pass: what each page gets comes first, and sound and the automatic sign-in follow
 * only where the page is not a display-only one. The network notice is fed from two sides, once by
 * the constructor and afterwards by the window's online and offline events.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { Translations } from '../../core/languages/translations';
import { isEmptied } from '../../core/loading/missing-parts';
import { MotionPreferenceService } from '../../core/motion/motion-preference.service';
import { startSoundWithTaps } from '../../core/native/sound';
import { loadNativeAppInfo } from '../../core/requests/client-platform';
import { AuthService } from '../../core/session/auth.service';
import { isShowingOnly, openedAt } from '../../core/session/public-screens';
import { Toasts } from '../../core/toasts/toasts';
import { KeptScreens, ScreenOutlet } from '../frames/kept-screens';
import { followMainHeading } from '../frames/main-heading';
import { ORDER_INBOX } from '../frames/navigation/order-inbox';
import { ignoreHeldKeys } from '../gestures/held-keys';
import { ignoreStrayTaps } from '../gestures/stray-taps';
import { KeyboardStateService } from '../layout/keyboard-state.service';
import { ThemeStudioComponent } from '../themes/studio/theme-studio.component';
import { ToasterComponent } from '../toasts/toaster.component';
import { AppUpdatesService } from '../window-bar/app-updates.service';
import { WindowBarComponent } from '../window-bar/window-bar.component';
import { followBackButton } from '../window/back-button';
import { ConfirmComponent } from '../window/confirm.component';
import { ignoreScannedCodes } from '../window/scanned-codes';
import { tellOfMissingParts } from './missing-parts-notice';
import { NetworkNotice } from './network-notice';
import { signalReadiness } from './ready-signal';
import { followThemeInStatusBar } from './status-bar';

/** Holds every screen, and starts what runs as long as the pages do. */
@Component({
  selector: 'app-root',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ScreenOutlet, WindowBarComponent, ConfirmComponent, ThemeStudioComponent, ToasterComponent],
  template: `
    <app-window-bar />
    <div class="behind-windows relative flex min-h-0 flex-1 flex-col">
      @if (!isEmptied()) {
        <ng-container appScreenOutlet />
      }
    </div>
    <app-confirm />
    <app-theme-studio />
    <app-toaster />
  `,
  host: {
    '(window:offline)': 'notice.update(false)',
    '(window:online)': 'notice.update(true)',
  },
})
export class RootComponent {
  /**
   * A template reaches only members of its class, so the imported function is held here. While it
   * returns true the outlet is left out, but the window bar, dialogs and toasts stay.
   */
  protected readonly isEmptied = isEmptied;
  /**
   * Field initialisers run before the constructor body, which already uses the notice.
   */
  protected readonly notice = new NetworkNotice(inject(Toasts), inject(Translations));

  constructor() {
    const auth = inject(AuthService);
    const router = inject(Router);
    inject(GlobalSocketHandler); // Connects at once where a business is known.
    inject(MotionPreferenceService).start();
    // The browser's events report changes only, so a page opened without a network would get no
    // offline event; the starting state is passed in by hand.
    this.notice.update(navigator.onLine);
    inject(KeyboardStateService).start();
    inject(AppUpdatesService).start();
    inject(KeptScreens).follow(router);
    followBackButton(router, inject(ORDER_INBOX));
    ignoreStrayTaps();
    ignoreHeldKeys();
    ignoreScannedCodes();
    void loadNativeAppInfo();
    // Router events are not replayed: subscribed after the first navigation has ended, this would
    // hold the shell's window back until the next one.
    signalReadiness(router);
    followThemeInStatusBar();
    followMainHeading();
    tellOfMissingParts();
    // A customer display beside the till shares its storage: a session start there would lock the till.
    if (isShowingOnly(openedAt())) return;
    startSoundWithTaps();
    // The guards lead to the sign-in.
    auth.autoLogin().catch((error: unknown) => console.info('Session expired or no token:', error));
  }
}
