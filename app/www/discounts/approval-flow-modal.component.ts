/*
 * Leads one request through three steps: choosing a manager, waiting, result. The step is not
 * stored but derived from the result, the notice asked and the running request, so changing those
 * moves the window on. send() notes the notice before posting it; from then on either an answer
 * from the socket or the clock concludes it, which sets the result and clears the notice. An
 * answer counts only while its reference is that of the noted notice. Effects tied to the step run
 * the clock, close the window after a yes and close it when the table visit changes.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  OnInit,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { OrderToasts } from '../basket/order-toasts';
import { AppCurrencyPipe } from '../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../core/formats/app-number.pipe';
import { TranslatePipe, Translations } from '../core/languages/translations';
import { FailureToasts } from '../core/requests/failure-toasts';
import { Refusal } from '../core/requests/server-calls';
import { LineIconComponent } from '../shell/drawings/line-icon.component';
import { StateDrawingComponent } from '../shell/drawings/state-drawing.component';
import { ArrowKeysDirective } from '../shell/gestures/arrow-keys.directive';
import { BusyButtonComponent } from '../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../shell/widgets/window-header.component';
import { WindowComponent } from '../shell/window/window.component';
import { TableService } from '../tables/desks/table.service';
import { ApprovalDraft, approvalTitle } from './approval-draft';
import { ApprovalAnswer, ApprovalNotice, ApprovalNotices, lackOf } from './approval-notices';

/** How long a till waits for a manager. */
const WAIT_S = 60;
/** Long enough to read the one word. */
const APPROVED_MS = 1500;

interface Asked extends ApprovalNotice {
  /** The back office has taken it. */
  isSent: boolean;
  /**
   * In milliseconds since the epoch. The clock is reckoned from this, so late or skipped ticks do
   * not lengthen the wait.
   */
  until: number;
}

interface Result {
  is: 'approved' | 'rejected' | 'timeout';
  /** Who was asked. */
  email: string;
  /** What the manager wrote. */
  message: string;
}

/** Chooses a manager, waits for the answer, and shows it. After a no the same can be asked again. */
@Component({
  selector: 'app-approval-flow-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppNumberPipe,
    ArrowKeysDirective,
    BusyButtonComponent,
    CloseButtonComponent,
    LineIconComponent,
    StateDrawingComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './approval-flow-modal.component.html',
  styleUrl: './approval-flow-modal.component.css',
})
export class ApprovalFlowModalComponent implements OnInit {
  protected readonly notices = inject(ApprovalNotices);
  private readonly tables = inject(TableService);
  private readonly toasts = inject(OrderToasts);
  private readonly failures = inject(FailureToasts);
  private readonly translations = inject(Translations);

  readonly draft = input.required<ApprovalDraft>();
  /** Hears the yes at once. */
  readonly approved = input.required<() => void>();
  readonly closed = output<void>();

  /**
   * Read once, so the name stays the same for as long as the window lives.
   */
  private readonly tableName = this.tables.getSelectedTable()?.name;
  protected readonly deskName = computed(() => this.draft().deskName || this.tableName || '-');
  protected readonly managers = this.notices.managerEmails;
  /**
   * Starts with the manager asked last if still on the list, else with the first, or '' when there
   * is none. A tap overrides it until the list or the last email changes; after a send that email
   * is the one just chosen, so the choice holds.
   */
  protected readonly selected = linkedSignal(() => {
    const [first = ''] = this.managers();
    return this.managers().includes(this.notices.lastEmail()) ? this.notices.lastEmail() : first;
  });

  /** The notice whose answer counts. */
  protected readonly asked = signal<Asked | null>(null);
  /**
   * True from just before the post until it settles; it also keeps a second tap from sending
   * twice.
   */
  protected readonly sending = signal(false);
  protected readonly secondsLeft = signal(WAIT_S);
  protected readonly result = signal<Result | null>(null);

  /**
   * Where there is one manager only, nobody sees a choice. A card's money goes back after a single tap, though: there the
   * choice is the question whether it was meant.
   */
  private readonly isChosen = computed(
    () => this.managers().length === 1 && this.draft().type !== 'pavo_iptal',
  );
  /**
   * The result goes first, or a finished request could not be shown. With several managers the
   * choice stays until the back office has taken the notice; with one that needs no question,
   * waiting shows as soon as sending starts.
   */
  protected readonly step = computed(() => {
    if (this.result()) return 'result';
    return this.asked()?.isSent || (this.sending() && this.isChosen()) ? 'waiting' : 'manager';
  });
  protected readonly title = computed(() => approvalTitle(this.draft()));
  protected readonly shownItems = computed(() =>
    this.draft().isWholeCheck ? [] : this.draft().items.slice(0, 3),
  );
  protected readonly drawing = computed(() => {
    const result = this.result();
    return result ? drawings[result.is] : 'waiting';
  });
  protected readonly WAIT_S = WAIT_S;
  /**
   * Turkish casing makes a small i a dotted capital İ.
   */
  protected readonly initialOf = (email: string) => email.charAt(0).toLocaleUpperCase('tr');

  constructor() {
    // The socket brings answers to other requests too; hear() picks out its own.
    this.notices.answers.pipe(takeUntilDestroyed()).subscribe((answer) => this.hear(answer));
    // Follows the step alone, so the seconds counted do not restart the timer. It is cleared on
    // leaving the step and with the window.
    effect((onCleanup) => {
      if (this.step() !== 'waiting') return;
      const timer = setInterval(() => this.count(), 1000);
      onCleanup(() => clearInterval(timer));
    });
    // Only a yes closes by itself; a no or a timeout stays, so that the same can be asked again.
    effect((onCleanup) => {
      if (this.result()?.is !== 'approved') return;
      const timer = setTimeout(() => this.closed.emit(), APPROVED_MS);
      onCleanup(() => clearTimeout(timer));
    });
    // Noted outside the effect, as the value to compare with: the first run finds them equal, and
    // a later difference closes the window.
    const visit = this.tables.visit();
    effect(() => {
      if (visit !== this.tables.visit()) this.closed.emit();
    });
    // Whoever leaves while waiting is told that the request is dropped, since nobody hears the
    // answer here any more.
    inject(DestroyRef).onDestroy(() => {
      if (this.step() !== 'waiting') return;
      const type = this.translations.text(this.title());
      this.toasts.always.warning('ORDERS_V2.ALERTS.APPROVAL_CANCELLED', { type });
    });
  }

  ngOnInit(): void {
    if (this.isChosen()) void this.send();
  }

  protected async send(): Promise<void> {
    if (this.sending()) return;
    // Each notice gets a new reference, so a late answer to an earlier one no longer matches.
    const notice = this.notices.write(this.draft(), this.deskName(), this.selected());
    const lack = lackOf(notice, this.draft());
    // Stops before anything is noted or sent, and the window stays where it was.
    if (lack) return this.toasts.always.error(lack);
    this.sending.set(true);
    // A quick manager overtakes the back office's own answer.
    this.ask(notice, false);
    try {
      // Once taken, the notice is noted again only if it still counts: an answer or a withdrawal
      // meanwhile has cleared it. The wait then starts anew, so a notice sent at 0 s and taken at
      // 4 s runs out at 64 s.
      await this.notices.send(notice);
      if (this.asked()?.ref_code === notice.ref_code) this.ask(notice, true);
    } catch (error) {
      // Without an answer the manager may have it all the same: a yes still counts.
      if (error instanceof Refusal) this.asked.set(null);
      // If the manager has answered already, a failed post no longer matters and is not told.
      if (!this.result()) this.failures.explain('ORDERS_V2.ALERTS.APPROVAL_SEND_FAILED', error);
    } finally {
      this.sending.set(false);
    }
  }

  protected sendAgain(): void {
    // Cleared first, because a result outranks the other steps.
    this.result.set(null);
    void this.send();
  }

  /** Withdraws the request, and offers to ask again. */
  protected chooseManager(selected = this.selected()): void {
    // Without a noted notice no answer matches any more; that is the whole withdrawal, and nothing
    // is sent for it.
    this.asked.set(null);
    this.result.set(null);
    this.selected.set(selected);
  }

  protected askAnother(): void {
    // With a and b on the list and a asked last, this picks b. With nobody else it finds
    // undefined, and the default keeps the present choice.
    this.chooseManager(this.managers().find((email) => email !== this.notices.lastEmail()));
  }

  private ask(notice: ApprovalNotice, isSent: boolean): void {
    this.asked.set({ ...notice, isSent, until: Date.now() + WAIT_S * 1000 });
    this.secondsLeft.set(WAIT_S);
  }

  private hear({ refCode, isYes, message }: ApprovalAnswer): void {
    const asked = this.asked();
    // With nothing asked the left side is undefined, which no answer's reference equals. An answer
    // after the deadline is dropped even if the clock has not ticked yet.
    if (refCode !== asked?.ref_code || Date.now() > asked.until) return;
    this.conclude(isYes ? 'approved' : 'rejected', message);
    // The input holds a function: the first call reads it, the second runs it.
    if (isYes) this.approved()();
  }

  private count(): void {
    const asked = this.asked();
    // Until the back office has taken the notice, the display stays at its full 60.
    if (!asked?.isSent) return;
    // Rounded up, so 59,200 ms show as 60 and 200 ms as 1; 0 appears only when time is up.
    const left = Math.ceil((asked.until - Date.now()) / 1000);
    this.secondsLeft.set(Math.max(0, left));
    if (left <= 0) this.conclude('timeout');
  }

  private conclude(is: Result['is'], message = ''): void {
    // The email has to be taken before the next line clears the notice.
    this.result.set({ is, message, email: this.asked()?.email ?? '' });
    this.asked.set(null);
  }
}

const drawings = { approved: 'done', rejected: 'failed', timeout: 'timeout' } as const;
