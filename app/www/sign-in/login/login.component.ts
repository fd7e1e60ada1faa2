/*
 * Holds one form for signing in and for registering, with a mode that decides which fields are
 * required and which request is sent. Edits go into a single signal and clear the error of the
 * field they touch. Submitting validates first, then calls the account service. A sign-in keeps
 * the form busy through the navigation under way, while a registration leads to the verification
 * screen with the email in the address.
 */
import { ChangeDetectionStrategy, Component, ElementRef, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { TranslatePipe } from '../../core/languages/translations';
import { deployment } from '../../core/requests/environment';
import { AccountApiService } from '../../core/session/account-api.service';
import { AuthDrawingComponent } from '../../shell/drawings/auth-drawing.component';
import { CountryRecord } from '../../shell/phone-input/country.service';
import { PhoneInputComponent } from '../../shell/phone-input/phone-input.component';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { focusWrongField } from '../../shell/widgets/focus-wrong-field';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { ScreenHeadingComponent } from '../frame/screen-heading.component';
import { SignInFrameComponent } from '../frame/sign-in-frame.component';
import { FieldErrors, OwnerForm, missingFields } from './missing-fields';

/** The business's notice on what it does with personal data. */

/** Where an owner signs in or opens an account; both ways share one form. */
@Component({
  selector: 'app-login',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    PhoneInputComponent,
    AuthDrawingComponent,
    BusyButtonComponent,
    ScreenHeadingComponent,
    SignInFrameComponent,
    TextFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './login.component.html',
  styleUrls: ['../frame/form.css', './login.component.css'],
  host: { class: 'contents' },
})
export class LoginComponent {
  private readonly account = inject(AccountApiService);
  private readonly router = inject(Router);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly kvkkUrl = deployment.privacyNoticeUrl;
  /**
   * Read once from the snapshot: any non-empty `register` parameter opens the registration, and
   * later changes of the address don't switch the mode.
   */
  protected readonly loginMode = signal(!inject(ActivatedRoute).snapshot.queryParamMap.get('register'));
  protected readonly user = signal<OwnerForm>({});
  protected readonly kvkkAccepted = signal(false);
  protected readonly marketingConsent = signal(false);
  protected readonly errors = signal<FieldErrors>({});
  private readonly asking = signal(false);
  /**
   * Set after a successful sign-in and not taken back. It keeps the form busy only together with a
   * running navigation, so the form can be used again if that one ends here.
   */
  private readonly isSignedIn = signal(false);
  /** Also while the next screen is fetched, which takes its time on a slow line. */
  protected readonly loading = computed(
    () => this.asking() || (this.isSignedIn() && !!this.router.currentNavigation()),
  );

  protected changeLoginMode(loginMode: boolean): void {
    // What was typed stays for the other mode. The errors go, since they may belong to fields that
    // the other mode doesn't require.
    this.loginMode.set(loginMode);
    this.errors.set({});
  }

  protected edit(change: OwnerForm): void {
    this.user.update((user) => ({ ...user, ...change }));
    // Only the fields in this change lose their error; the others keep theirs until the next
    // submit.
    for (const field of Object.keys(change)) this.clearError(field as keyof OwnerForm);
  }

  /** The field writes numbers as their country does; the account has the digits alone. */
  protected updatePhoneNumber(phone: string): void {
    // '(555) 010-20' becomes '55501020'. Letters alone leave an empty text, which counts as a
    // missing phone when registering.
    this.edit({ phone: phone.replace(/\D/g, '') });
  }

  protected setPhoneDetails(country: CountryRecord): void {
    // Doesn't go through edit, as no error is ever kept for the country.
    this.user.update((user) => ({ ...user, phone_details: country }));
  }

  protected toggleKvkk(accepted: boolean): void {
    this.kvkkAccepted.set(accepted);
    this.clearError('kvkk');
  }

  protected async onSubmit(event: Event): Promise<void> {
    event.preventDefault();
    // A second submit during a request stops here, before validation could change the errors or
    // move the focus.
    if (this.loading() || !this.validate()) return;
    this.asking.set(true);
    // The service has told the person what went wrong; the form stays as it is.
    await (this.loginMode() ? this.logUserIn() : this.registerUser()).catch(() => undefined);
    // Reached after a failure too, because the catch turns the rejection into a plain result.
    // Without it the form would stay busy.
    this.asking.set(false);
  }

  protected forgotPassword(): void {
    // An email that is empty or only spaces is left out of the address altogether.
    const email = this.user().email?.trim();
    void this.router.navigate(['/login/reset'], { queryParams: email ? { email } : {} });
  }

  private validate(): boolean {
    // Without the second argument only the email and the password are required; with it, the
    // names, the phone and the accepted notice are too.
    const errors = missingFields(
      this.user(),
      this.loginMode() ? undefined : { kvkkAccepted: this.kvkkAccepted() },
    );
    this.errors.set(errors);
    if (!Object.keys(errors).length) return true;
    focusWrongField(this.element);
    return false;
  }

  private async logUserIn(): Promise<void> {
    const { email = '', password = '' } = this.user();
    await this.account.loginUser({ email, password });
    // Skipped when the login rejects, so a failed attempt leaves nothing but the errors and the
    // fields.
    this.isSignedIn.set(true);
  }

  private async registerUser(): Promise<void> {
    await this.account.registerUser({
      ...this.user(),
      kvkk_accepted: this.kvkkAccepted(),
      marketing_consent: this.marketingConsent(),
    });
    // Read before the form is emptied, as the next screen needs it. Everything else, the password
    // included, is dropped once the account exists.
    const email = this.user().email?.trim();
    this.user.set({ email });
    // Awaited, so the form stays busy until the navigation has ended.
    await this.router.navigate(['/login/verify'], { queryParams: { email } });
  }

  private clearError(field: keyof FieldErrors): void {
    // The key stays with the value undefined. That does no harm, as validation replaces the whole
    // object and counts only its own keys.
    if (this.errors()[field]) this.errors.update((errors) => ({ ...errors, [field]: undefined }));
  }
}
