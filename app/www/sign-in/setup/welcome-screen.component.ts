/*
 * Greets the owner and looks, on request, whether the account has been linked to a business
 * meanwhile. `refreshInvite()` leaves that question to `BusinessCheck` and turns its outcome into
 * the state of the invite window and a notice.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { WindowComponent } from '../../shell/window/window.component';
import { DeleteAccountComponent } from '../account/delete-account.component';
import { SetupDrawingComponent } from '../drawings/setup-drawing.component';
import { ScreenHeadingComponent } from '../frame/screen-heading.component';
import { SignInFrameComponent } from '../frame/sign-in-frame.component';
import { BusinessCheck } from './business-check';
import { LogOutButtonComponent } from './log-out-button.component';
import { SetupEntries } from './setup-entries';
import { SetupSteps } from './setup-steps';

/** Greets an owner without a business, and whoever waits to be linked to one. */
@Component({
  selector: 'app-welcome-screen',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    DeleteAccountComponent,
    LineIconComponent,
    LogOutButtonComponent,
    ScreenHeadingComponent,
    SetupDrawingComponent,
    SignInFrameComponent,
    TranslatePipe,
    WindowComponent,
  ],
  templateUrl: './welcome-screen.component.html',
  styleUrl: '../frame/form.css',
  host: { class: 'contents' },
})
export class WelcomeScreenComponent {
  private readonly existing = inject(BusinessCheck);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  protected readonly entries = inject(SetupEntries);
  protected readonly steps = inject(SetupSteps);
  protected readonly inviteOpen = signal(false);
  /**
   * A plain field is enough, since no template reads it.
   */
  private isAsking = false;

  /** One question at a time: the second answer would lock a till that the first one has opened. */
  protected async refreshInvite(): Promise<void> {
    if (this.isAsking) return;
    // Set before the first `await`, so a second tap finds it even while the request has barely
    // begun.
    this.isAsking = true;
    try {
      const isLinked = await this.existing.openExisting();
      // Closes for both answers, linked or not. A failed request skips this line, so the window
      // stays open for another try.
      this.inviteOpen.set(false);
      if (!isLinked) this.toasts.info(this.translations.text('ONBOARDING.WELCOME.NOT_LINKED_YET'));
    } catch {
      this.toasts.error(this.translations.text('ERRORS.NETWORK'));
    } finally {
      // Runs after a failure too; otherwise one lost connection would block further questions for
      // as long as the screen lives.
      this.isAsking = false;
    }
  }
}
