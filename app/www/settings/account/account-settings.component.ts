/*
 * Shows the signed-in owner, saves whether marketing is allowed, and asks for the account's
 * deletion. What is shown is computed from the auth service's current user, so the page keeps no
 * copy that could grow stale. Both actions raise a busy flag around their request, explain a
 * failure and stop there; after a success one offers to undo, the other signs out. A consent whose
 * answer got lost is looked up in the account before it counts as failed.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { NoAnswer } from '../../core/requests/server-calls';
import { AccountApiService } from '../../core/session/account-api.service';
import { AuthService } from '../../core/session/auth.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { Toasts } from '../../core/toasts/toasts';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { SettingsRowComponent } from '../../shell/settings/settings-row.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { UndoToastController } from '../../shell/toasts/undo-toast';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { ConfirmService } from '../../shell/window/confirm.service';
import { firstInitials, ownerOf } from './owner';

/** The owner's account: who it is, whether we may write to its owner, and its end. */
@Component({
  selector: 'app-account-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SettingsRowComponent,
    SwitchRowComponent,
    TranslatePipe,
  ],
  templateUrl: './account-settings.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class AccountSettingsComponent {
  private readonly auth = inject(AuthService);
  private readonly account = inject(AccountApiService);
  private readonly storage = inject(TokenStorageService);
  private readonly confirm = inject(ConfirmService);
  private readonly failures = inject(FailureToasts);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  /** Stays when the page is left: the last change can still be taken back. */
  private readonly saved = new UndoToastController();

  protected readonly owner = computed(() => ownerOf(this.auth.currentUser()));
  protected readonly initials = computed(() =>
    firstInitials(this.owner().name || this.owner().email, this.translations.language()),
  );
  protected readonly infoRows = computed(() => [
    { label: 'SETTINGS.ACCOUNT.FULL_NAME', value: this.owner().name },
    { label: 'SETTINGS.EMAIL', value: this.owner().email },
    { label: 'SETTINGS.ACCOUNT.PHONE', value: this.owner().phone },
  ]);

  protected readonly marketingBusy = signal(false);
  protected readonly isDeleting = signal(false);

  /**
   * Nothing is shown as changed beforehand; `owner` follows when the account itself does.
   * `canUndo` is false when the call comes from an undo, so taking a change back does not offer to
   * take that back again.
   */
  protected async setMarketing(enabled: boolean, canUndo = true): Promise<void> {
    // A second call while one is saving is dropped, not queued.
    if (this.marketingBusy()) return;
    this.marketingBusy.set(true);
    try {
      await this.saveConsent(enabled);
    } catch (error) {
      this.failures.explain('SETTINGS.ACCOUNT.MARKETING.FAILED', error);
      return;
    } finally {
      // Runs after a failure too, in spite of the `return` above. It also comes before the toast,
      // so that the undo does not find the flag still set and get dropped.
      this.marketingBusy.set(false);
    }
    this.saved.show(
      this.translations.text('SETTINGS.ACCOUNT.MARKETING.SAVED'),
      this.translations.text(enabled ? 'SETTINGS.ACCOUNT.MARKETING.ON' : 'SETTINGS.ACCOUNT.MARKETING.OFF'),
      canUndo ? () => void this.setMarketing(!enabled, false) : undefined,
    );
  }

  /**
   * Nothing is sent until the person has agreed. A failed request leaves the session as it was;
   * sign-out comes last, after the server has accepted.
   */
  protected async deleteAccount(): Promise<void> {
    const isSure = await this.confirm.ask({
      title: this.translations.text('SETTINGS.ACCOUNT.DELETE_ACCOUNT.MODAL_TITLE'),
      text: this.translations.text('SETTINGS.ACCOUNT.DELETE_ACCOUNT.BUSINESS_DESC', {
        business: this.storage.getRest()?.name ?? '-',
        email: this.owner().email,
      }),
      confirm: this.translations.text('SETTINGS.ACCOUNT.DELETE_ACCOUNT.CONFIRM'),
      cancel: this.translations.text('SETTINGS.ACCOUNT.DELETE_ACCOUNT.CANCEL'),
      danger: true,
    });
    if (!isSure) return;
    const member = this.auth.currentPersonnel();
    // Set after the question, so the page does not look busy while the person is still thinking.
    this.isDeleting.set(true);
    try {
      // An empty name gives way to the email; with nobody signed in as personnel the argument is
      // undefined.
      await this.account.requestAccountDeletion(member?.full_name || member?.email);
    } catch (error) {
      this.failures.explain('SETTINGS.ACCOUNT.DELETE_ACCOUNT.FAILED', error);
      return;
    } finally {
      this.isDeleting.set(false);
    }
    // The undo toast outlives the page, so without this it could still offer to change the consent
    // of an account that is being given up.
    this.saved.hide();
    this.toasts.success(this.translations.text('SETTINGS.ACCOUNT.DELETE_ACCOUNT.SUCCESS'));
    await this.auth.logout(false);
  }

  /** What a lost answer has left behind shows in the account itself. */
  private async saveConsent(enabled: boolean): Promise<void> {
    try {
      await this.account.setMarketingConsent(enabled);
    } catch (error) {
      // A real refusal is passed on at once. Without an answer the server may or may not have
      // saved, so the account is read again.
      if (!(error instanceof NoAnswer)) throw error;
      const account = await this.auth.refreshCurrentUser().catch(() => null);
      // Counts as saved only if the account could be read and says what was asked for. Otherwise
      // the first error goes on, not the one from reading.
      if (!account || ownerOf(account).marketing !== enabled) throw error;
    }
  }
}
