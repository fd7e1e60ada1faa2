/*
 * Keeps what is typed in a sign-in form and derives from it whether the form is complete and which
 * status it shows. The account given as an input sends the request and owns the lasting state, so
 * the fields here are just drafts. A sign-in hands trimmed copies of them to the account, and the
 * password is emptied when that succeeds; after a failure it stays for another try.
 */
import { ChangeDetectionStrategy, Component, computed, input, linkedSignal, signal } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { SettingsRowComponent } from '../../../shell/settings/settings-row.component';
import { BusyButtonComponent } from '../../../shell/widgets/busy-button.component';
import { TextFieldComponent } from '../../../shell/widgets/text-field.component';
import { ServiceAccount } from './service-account';

/** Signs the business in to an outside service, and says whether it is. */
@Component({
  selector: 'app-account-form',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    SettingsGroupComponent,
    SettingsRowComponent,
    TextFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './account-form.component.html',
  host: { class: 'block' },
})
export class AccountFormComponent {
  readonly account = input.required<ServiceAccount>();
  /** The place that the service knows the business by, where it asks for one. */
  readonly location = input<string>();

  /** Known once the server has answered, and then laid over nothing that was typed meanwhile. */
  protected readonly email = linkedSignal<string, string>({
    source: () => this.account().email(),
    computation: (email, before) => before?.value || email,
  });
  protected readonly password = signal('');
  protected readonly typedLocation = linkedSignal(() => this.location() ?? '');
  protected readonly isWhole = computed(() => {
    const needed = [this.email(), this.password()];
    // Undefined means that no place is asked for; an empty string still makes the field required.
    if (this.location() !== undefined) needed.push(this.typedLocation());
    return needed.every((text) => text.trim());
  });
  protected readonly status = computed(() => {
    const account = this.account();
    // This is asked first because an account can be signed in and have stored credentials at the
    // same time.
    if (account.isSignedIn()) return { text: 'CONNECTED', look: 'bg-success text-success-content' };
    return account.hasCredentials()
      ? { text: 'SAVED', look: 'bg-warning text-warning-content' }
      : { text: 'NOT_CONNECTED', look: '' };
  });

  protected async signIn(submit: Event): Promise<void> {
    submit.preventDefault();
    const credentials = {
      email: this.email().trim(),
      password: this.password().trim(),
      ...(this.location() !== undefined && { location_api: this.typedLocation().trim() }),
    };
    if (await this.account().signIn(credentials)) this.password.set('');
  }

  protected clear(): void {
    // The e-mail has to be set outright, since the linked computation would prefer what was typed.
    this.email.set(this.account().email());
    this.password.set('');
    this.account().error.set('');
  }
}
