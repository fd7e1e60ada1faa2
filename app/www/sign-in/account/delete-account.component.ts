/*
 * Shows a link that opens a confirming window, and on consent sends the request for deletion and
 * signs the person out. One signal decides whether the window is in the template, so cancelling,
 * dismissing and succeeding all close it the same way. A failure is explained in a toast and
 * leaves the window as it is, so that the person can try again.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { AccountApiService } from '../../core/session/account-api.service';
import { AuthService } from '../../core/session/auth.service';
import { Toasts } from '../../core/toasts/toasts';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { WindowComponent } from '../../shell/window/window.component';

/** A link by which owners ask for the end of their account. */
@Component({
  selector: 'app-delete-account',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BusyButtonComponent, TranslatePipe, WindowComponent],
  template: `
    <button type="button" class="text-muted min-h-11 px-1 font-medium" (click)="open.set(true)">
      {{ 'SETTINGS.ACCOUNT.DELETE_ACCOUNT.BUTTON' | translate }}
    </button>
    @if (open()) {
      <app-window
        width="30rem"
        [label]="'SETTINGS.ACCOUNT.DELETE_ACCOUNT.MODAL_TITLE' | translate"
        (closed)="open.set(false)"
      >
        <div class="flex flex-col gap-2 p-6">
          <h2 class="text-xl font-bold">{{ 'SETTINGS.ACCOUNT.DELETE_ACCOUNT.MODAL_TITLE' | translate }}</h2>
          <p class="text-muted">{{ 'SETTINGS.ACCOUNT.DELETE_ACCOUNT.MODAL_DESC' | translate }}</p>
          <div class="mt-4 flex gap-2 *:flex-auto">
            <button type="button" class="btn btn-large" (click)="open.set(false)">
              {{ 'SETTINGS.ACCOUNT.DELETE_ACCOUNT.CANCEL' | translate }}
            </button>
            <app-busy-button type="button" look="btn-neutral" [busy]="busy()" (click)="confirm()">
              {{ 'SETTINGS.ACCOUNT.DELETE_ACCOUNT.CONFIRM' | translate }}
            </app-busy-button>
          </div>
        </div>
      </app-window>
    }
  `,
  host: { class: 'contents' },
})
export class DeleteAccountComponent {
  private readonly account = inject(AccountApiService);
  private readonly auth = inject(AuthService);
  private readonly failures = inject(FailureToasts);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /**
   * The window exists only while this is true; taking it out of the template also takes it off the
   * window stack.
   */
  protected readonly open = signal(false);
  /**
   * Kept here and not in the window, so a window that is closed and opened again during the
   * request still shows it as running.
   */
  protected readonly busy = signal(false);

  /** Goes on when the window is closed meanwhile: the server may have taken the request already. */
  protected async confirm(): Promise<void> {
    this.busy.set(true);
    try {
      await this.account.requestAccountDeletion();
    } catch (error) {
      // The return skips the success toast and the logout, so the person stays signed in after a
      // failure; the finally block still runs before it and frees the button.
      this.failures.explain('SETTINGS.ACCOUNT.DELETE_ACCOUNT.FAILED', error);
      return;
    } finally {
      this.busy.set(false);
    }
    // Changes nothing if the person has closed the window during the request.
    this.open.set(false);
    this.toasts.success(this.translations.text('SETTINGS.ACCOUNT.DELETE_ACCOUNT.SUCCESS'));
    // Comes last, after the server has accepted: the request for deletion is made while the person
    // is still signed in.
    await this.auth.logout(false);
  }
}
