/*
 * Builds the lock screen's name, clock and window actions, while PinPadComponent is brought in for
 * the PIN. Opening the screen already clears the current member of staff, before anything is
 * typed. Which window actions are offered depends on the platform: quitting and minimizing go
 * through the desktop API, going home through a native plugin on Android. Logging out and quitting
 * ask for confirmation first.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { AppPlugin, nativePlatform, nativePlugin } from '../../core/native/native-app';
import { AuthService } from '../../core/session/auth.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { AuthDrawingComponent } from '../../shell/drawings/auth-drawing.component';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { ConfirmService } from '../../shell/window/confirm.service';
import { runningClock } from './clock';
import { PinPadComponent } from './pin-pad.component';

/** The screen that every till returns to between two members of the staff. */
@Component({
  selector: 'app-personnel-login',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AuthDrawingComponent, IconButtonComponent, LineIconComponent, PinPadComponent, TranslatePipe],
  templateUrl: './personnel-login.component.html',
  styleUrls: ['../frame/split.css', './personnel-login.component.css'],
})
export class PersonnelLoginComponent {
  private readonly auth = inject(AuthService);
  private readonly translations = inject(Translations);
  private readonly storage = inject(TokenStorageService);
  private readonly confirm = inject(ConfirmService);
  /**
   * Undefined where no desktop API exists, as in a plain browser; the calls on it then do nothing.
   */
  private readonly windowApi = window.desktopApi?.windowBar;

  /**
   * An empty name falls back to the general title as well, which ?? would not do.
   */
  protected readonly restaurantName = computed(
    () => this.storage.getRest()?.name || this.translations.text('AUTH.LOCK_SCREEN_TITLE'),
  );
  protected readonly clock = runningClock();
  protected readonly canQuit = !!this.windowApi;
  /**
   * Stays false until the desktop API has answered, so the action is not offered too early.
   */
  protected readonly canMinimize = signal(false);
  protected readonly canGoHome = nativePlatform() === 'android';

  constructor() {
    this.auth.clearCurrentPersonnel();
    // Without a desktop API the whole chain is skipped, then() included.
    this.windowApi?.info().then(
      ({ platform }) => this.canMinimize.set(platform === 'win32'),
      () => undefined, // The till goes on without the button.
    );
  }

  protected async logout(): Promise<void> {
    const isSure = await this.confirm.ask({
      title: this.translations.text('AUTH.LOGOUT_CONFIRM_TITLE'),
      text: this.translations.text('AUTH.LOGOUT_CONFIRM_TEXT'),
      confirm: this.translations.text('AUTH.LOGOUT_BUTTON'),
    });
    if (isSure) await this.auth.logout();
  }

  protected async quitApp(): Promise<void> {
    const isSure = await this.confirm.ask({
      title: this.translations.text('AUTH.QUIT_CONFIRM_TITLE'),
      text: this.translations.text('AUTH.QUIT_CONFIRM_TEXT'),
      confirm: this.translations.text('AUTH.QUIT_BUTTON'),
      danger: true,
    });
    if (isSure) this.windowApi?.quit();
  }

  protected minimizeToDesktop(): void {
    this.windowApi?.minimize();
  }

  protected goHome(): void {
    // Optional, since the plugin may be absent; the result is not waited for.
    void nativePlugin<AppPlugin>('App')?.minimizeApp();
  }
}
