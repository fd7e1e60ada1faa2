/*
 * Takes an address from the query and checks the code typed for it, sending as soon as the last
 * character is in. State carries the result of the latest check and goes back to empty on the next
 * edit or a successful resend. Checking and resending share one SingleRequest, so neither can
 * start while the other is under way.
 */
import { ChangeDetectionStrategy, Component, ElementRef, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { recordOf } from '../../core/records/server-record';
import { Refusal } from '../../core/requests/server-calls';
import { AccountApiService } from '../../core/session/account-api.service';
import { Toasts } from '../../core/toasts/toasts';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { focusWrongField } from '../../shell/widgets/focus-wrong-field';
import { SetupDrawingComponent } from '../drawings/setup-drawing.component';
import { BackButtonComponent } from '../frame/back-button.component';
import { ScreenHeadingComponent } from '../frame/screen-heading.component';
import { SignInFrameComponent } from '../frame/sign-in-frame.component';
import { CODE_LENGTH, CodeFieldComponent } from './code-field.component';
import { Countdown } from './countdown';
import { ResendLineComponent } from './resend-line.component';
import { SentToComponent } from './sent-to.component';
import { SingleRequest } from './single-request';

type State = '' | 'wrong' | 'expired' | 'locked' | 'ok';

/**
 * A refusal found neither here nor in the ALREADY_VERIFIED branch of submit() counts as 'wrong'.
 */
const refusals: Readonly<Record<string, State>> = { CODE_EXPIRED: 'expired', CODE_LOCKED: 'locked' };

/** Takes the code that proves a new owner's e-mail address. */
@Component({
  selector: 'app-verify-email',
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
    TranslatePipe,
  ],
  templateUrl: './verify-email.component.html',
  styleUrl: '../frame/form.css',
  host: { class: 'contents' },
})
export class VerifyEmailComponent {
  private readonly account = inject(AccountApiService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly email = inject(ActivatedRoute).snapshot.queryParamMap.get('email')?.trim() ?? '';
  protected readonly code = signal('');
  protected readonly state = signal<State>('');
  /** How many tries are left, once the owner should know. */
  protected readonly fewAttempts = signal<{ count: number } | null>(null);
  protected readonly request = new SingleRequest();
  protected readonly countdown = new Countdown();

  constructor() {
    // The wait for a resend begins with the screen itself, before any request from here. Without
    // an address there is nothing to check a code against, so the screen leaves for the login.
    if (this.email) this.countdown.start();
    else void this.router.navigateByUrl('/login');
  }

  protected get isComplete(): boolean {
    return this.code().length === CODE_LENGTH;
  }

  protected onCode(code: string): void {
    this.code.set(code);
    this.state.set('');
    // No button is needed for a full code. While a request is running, submit() returns without
    // sending.
    if (this.isComplete) void this.submit();
  }

  protected async submit(): Promise<void> {
    // Both onCode() and a direct call can lead here, so the conditions are checked again; after
    // 'ok' the same code is not sent twice.
    if (!this.isComplete || this.request.busy() || this.state() === 'ok') return;
    const outcome = await this.request.send(() => this.account.verifyEmail(this.email, this.code()));
    // After a lost answer the code stays in place and can be sent again.
    if (!outcome) return;
    if (!(outcome instanceof Refusal)) {
      // The session has started and leads on.
      this.state.set('ok');
      this.countdown.stop();
    } else if (outcome.message === 'ALREADY_VERIFIED') {
      this.toasts.info(this.translations.text('ONBOARDING.VERIFY.ALREADY_VERIFIED'));
      void this.router.navigateByUrl('/login');
    } else {
      const left = recordOf(outcome.data)?.['attempts_left'];
      this.state.set(refusals[outcome.message] ?? 'wrong');
      // Three tries left give null, two give { count: 2 }. The object keeps a count of 0 apart
      // from "nothing to say", which a bare number would blur in a truthiness check. A missing or
      // non-numeric value also gives null.
      this.fewAttempts.set(typeof left === 'number' && left <= 2 ? { count: left } : null);
      this.code.set('');
      focusWrongField(this.element);
    }
  }

  protected async resend(): Promise<void> {
    if (this.countdown.seconds() > 0 || this.request.busy()) return;
    const outcome = await this.request.send(() => this.account.resendVerificationCode(this.email));
    if (!outcome) return;
    // Comes before the check for a refusal on purpose of order: a refused resend restarts the wait
    // too, with the data it carried, but leaves the state and the typed code alone.
    this.countdown.start(outcome.data);
    if (outcome instanceof Refusal) return;
    this.state.set('');
    this.code.set('');
    this.toasts.success(this.translations.text('ONBOARDING.VERIFY.CODE_SENT'));
  }

  protected changeEmail(): void {
    void this.router.navigate(['/login'], { queryParams: { register: 1 } });
  }
}
