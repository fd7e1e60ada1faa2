import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { AccountApiService } from '../../core/session/account-api.service';

/** Where the business owner signs in. */
@Component({
  selector: 'app-login',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    <form
      class="card m-auto flex w-full max-w-md flex-col gap-4 p-6"
      (submit)="$event.preventDefault(); logUserIn()"
    >
      <h1 class="text-2xl font-bold">{{ 'AUTH.WELCOME_TITLE' | translate }}</h1>
      <div class="field">
        <label class="field-label" for="email">{{ 'AUTH.EMAIL_LABEL' | translate }}</label>
        <input
          id="email"
          class="input"
          type="email"
          autocomplete="email"
          #email
          (input)="user.email = email.value"
        />
      </div>
      <div class="field">
        <label class="field-label" for="password">{{ 'AUTH.PASSWORD_LABEL' | translate }}</label>
        <input
          id="password"
          class="input"
          type="password"
          autocomplete="current-password"
          #password
          (input)="user.password = password.value"
        />
      </div>
      <button class="btn btn-primary btn-large" [disabled]="loading()">
        {{ 'AUTH.LOGIN_BUTTON' | translate }}
      </button>
    </form>
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col overflow-auto p-4' },
})
export class LoginComponent {
  private readonly account = inject(AccountApiService);

  protected readonly user = { email: '', password: '' };
  protected readonly loading = signal(false);

  protected async logUserIn(): Promise<void> {
    this.loading.set(true);
    // The service has told the person why, or moved on to the next screen.
    await this.account.loginUser(this.user).catch(() => undefined);
    this.loading.set(false);
  }
}
