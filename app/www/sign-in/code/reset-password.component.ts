/*
 * Runs a two-step password reset: an address is checked and a code requested, then code and new
 * password go out together. Both steps send through one SingleRequest, whose outcome is either
 * data, a Refusal, or null when nothing more is to be done here. Refusals become a single error
 * value that message() turns into a text key, and each edit handler clears only the errors its
 * field can cure. The countdown blocks a resend from the code step until it reaches zero.
 */
import { ChangeDetectionStrategy, Component, ElementRef, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { Refusal } from '../../core/requests/server-calls';
import { AccountApiService } from '../../core/session/account-api.service';
import { Toasts } from '../../core/toasts/toasts';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { focusWrongField } from '../../shell/widgets/focus-wrong-field';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { SetupDrawingComponent } from '../drawings/setup-drawing.component';
import { BackButtonComponent } from '../frame/back-button.component';
import { ScreenHeadingComponent } from '../frame/screen-heading.component';
import { SignInFrameComponent } from '../frame/sign-in-frame.component';
import { CODE_LENGTH, CodeFieldComponent } from './code-field.component';
import { Countdown } from './countdown';
import { ResendLineComponent } from './resend-line.component';
import { SentToComponent } from './sent-to.component';
import { SingleRequest } from './single-request';

type ResetError = '' | 'EMAIL' | 'WRONG' | 'EXPIRED' | 'LOCKED' | 'SHORT';

const PASSWORD_LENGTH = 6;

/**
 * Server refusals that get an error of their own; submit() turns a message not listed here into
 * WRONG.
 */
const refusals: Readonly<Record<string, ResetError>> = {
  PASSWORD_TOO_SHORT: 'SHORT',
  CODE_EXPIRED: 'EXPIRED',
  CODE_LOCKED: 'LOCKED',
};

/**
 * EMAIL has no text here, so message() yields an empty string for it, just as it does without an
 * error.
 */
const messages: Readonly<Partial<Record<ResetError, string>>> = {
  WRONG: 'ONBOARDING.VERIFY.WRONG',
  EXPIRED: 'ONBOARDING.VERIFY.EXPIRED',
  LOCKED: 'ONBOARDING.VERIFY.LOCKED',
  SHORT: 'ONBOARDING.RESET.PASSWORD_SHORT',
};

/** Gives an owner who forgot the password a new one, against a code sent to the account's address. */
@Component({
  selector: 'app-reset-password',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BackButtonComponent,
    BusyButtonComponent,
    CodeFieldComponent,
    ResendLineComponent,
    ScreenHeadingComponent,
    SentToComponent,
    SetupDrawingComponent,
    SignInFrameComponent,
    TextFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './reset-password.component.html',
  styleUrl: '../frame/form.css',
  host: { class: 'contents' },
})
export class ResetPasswordComponent {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly account = inject(AccountApiService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  protected readonly step = signal<'email' | 'code'>('email');
  /**
   * Read once from the snapshot, so a later change of the query parameter does not reach the
   * field. A missing parameter gives an empty string.
   */
  protected readonly email = signal(inject(ActivatedRoute).snapshot.queryParamMap.get('email')?.trim() ?? '');
  protected readonly code = signal('');
  protected readonly password = signal('');
  protected readonly error = signal<ResetError>('');
  protected readonly message = computed(() => messages[this.error()] ?? '');
  /**
   * SingleRequest calls inject() while it is being built, so it has to be created in a field
   * initializer or the constructor, not later in a method.
   */
  protected readonly request = new SingleRequest();
  protected readonly countdown = new Countdown();

  /**
   * Asks only for some password, not for a long enough one: with three characters this is true,
   * and submit() then answers with SHORT.
   */
  protected get canSave(): boolean {
    return this.code().length === CODE_LENGTH && !!this.password();
  }

  protected editEmail(email: string): void {
    this.email.set(email);
    this.error.set('');
  }

  protected editCode(code: string): void {
    this.code.set(code);
    // SHORT is about the password, so typing in the code field leaves it standing; editPassword()
    // clears it.
    if (this.error() !== 'SHORT') this.error.set('');
  }

  protected editPassword(password: string): void {
    this.password.set(password);
    if (this.error() === 'SHORT') this.error.set('');
  }

  protected async sendCode(): Promise<void> {
    const email = this.email().trim();
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) {
      this.refuse('EMAIL');
      return;
    }
    // Taken before the request, because the step is set to 'code' further down and a first sending
    // would then look like a resend.
    const isResend = this.step() === 'code';
    if (this.request.busy() || (isResend && this.countdown.seconds() > 0)) return;
    this.error.set('');
    const outcome = await this.request.send(() => this.account.forgotPassword(email));
    // Null means that the answer got lost, which SingleRequest has already told, so the step stays
    // as it is.
    if (!outcome) return;
    const isRefused = outcome instanceof Refusal;
    if (isRefused && outcome.message === 'EMAIL_NOT_VERIFIED') {
      void this.router.navigate(['/login/verify'], { queryParams: { email } });
      return;
    }
    if (!isRefused && isResend) this.toasts.success(this.translations.text('ONBOARDING.VERIFY.CODE_SENT'));
    // The next step opens for every address, so that nobody learns here who has an account.
    this.step.set('code');
    this.countdown.start(outcome.data);
  }

  protected async submit(): Promise<void> {
    if (this.request.busy() || this.code().length < CODE_LENGTH) return;
    if (this.password().length < PASSWORD_LENGTH) {
      this.refuse('SHORT');
      return;
    }
    const outcome = await this.request.send(() =>
      this.account.resetPassword(this.email().trim(), this.code(), this.password()),
    );
    if (outcome instanceof Refusal) {
      const error = refusals[outcome.message] ?? 'WRONG';
      this.refuse(error);
      // A password that is too short says nothing against the code, so that one is kept; after the
      // other refusals a code has to be typed anew.
      if (error !== 'SHORT') this.code.set('');
    } else if (outcome) {
      // The session has started and leads on.
      this.countdown.stop();
      this.toasts.success(this.translations.text('ONBOARDING.RESET.DONE'));
    }
  }

  protected back(): void {
    if (this.step() === 'email') {
      void this.router.navigateByUrl('/login');
      return;
    }
    // Address, code and password keep their values, and the countdown is not stopped.
    this.step.set('email');
    this.error.set('');
  }

  private refuse(error: ResetError): void {
    this.error.set(error);
    focusWrongField(this.element);
  }
}
