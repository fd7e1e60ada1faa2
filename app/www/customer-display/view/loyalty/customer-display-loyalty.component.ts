/*
 * Collects a phone number on a keypad, or shows a result, and answers each question at most once
 * with a number or a skip. Keys change the digits, restart the idle countdown and now and then
 * report activity; submit and skip both finish through the same method, which closes the prompt
 * for further input. What the guest has done hangs on the kind and id of the prompt, so a repeated
 * prompt refreshes the texts without touching it.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  untracked,
} from '@angular/core';
import { CustomerDisplayStyle } from '../../../core/settings/customer-display-style';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import {
  CustomerDisplayLoyaltyPrompt,
  CustomerDisplayLoyaltyReply,
  LOYALTY_ACTIVITY_MS,
  LOYALTY_IDLE_MS,
} from '../../customer-display-state';
import { CornerFrameComponent } from '../pieces/corner-frame.component';
import { TickerComponent } from '../pieces/ticker.component';
import { DEFAULT_MASK, maskParts } from './phone-mask';
import { StampCardComponent, stampList } from './stamp-card.component';

/** Asks the guest for her number, or tells her what came of it. Only the till takes it away again. */
@Component({
  selector: 'app-customer-display-loyalty',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CornerFrameComponent, LineIconComponent, StampCardComponent, TickerComponent],
  templateUrl: './customer-display-loyalty.component.html',
  styleUrl: './customer-display-loyalty.component.css',
  host: {
    '[attr.data-look]': 'look()',
    '[class.is-animated]': 'animated()',
    '[class.is-result]': "loyalty().kind === 'result'",
    '[class.has-ticker]': 'ticker().length > 0',
    '[style.--idle-time]': "idleMs() + 'ms'",
  },
})
export class CustomerDisplayLoyaltyComponent {
  readonly loyalty = input.required<CustomerDisplayLoyaltyPrompt>();
  readonly look = input<CustomerDisplayStyle>('luks');
  readonly logoUrl = input('');
  readonly animated = input(true);
  readonly reply = output<CustomerDisplayLoyaltyReply>();

  /**
   * The till sends its prompt again with every change of the order; only another question or its answer starts anew. A copy
   * must not take away the digits that the guest has typed.
   */
  private readonly shown = computed(() => `${this.loyalty().kind} ${this.loyalty().id}`);
  /**
   * The source is a plain string, so a new prompt object with equal kind and id does not reset
   * this signal or the ones below.
   */
  protected readonly digits = linkedSignal({ source: this.shown, computation: () => '' });
  /**
   * True from the reply until another prompt arrives; meanwhile keys, submit and skip do nothing.
   */
  protected readonly sent = linkedSignal({ source: this.shown, computation: () => false });
  protected readonly lastKey = linkedSignal({ source: this.shown, computation: () => '' });
  /** Each press starts the countdown anew. */
  protected readonly touchKey = linkedSignal({ source: this.shown, computation: () => 0 });

  protected readonly keys = ['1', '2', '3', '4', '5', '6', '7', '8', '9', 'clear', '0', 'del'] as const;
  /**
   * An empty mask counts as missing and gives way to the default with its ten digits.
   */
  protected readonly parts = computed(() => maskParts(this.loyalty().mask || DEFAULT_MASK));
  /**
   * Gaps are not places: '000 00' becomes 0, 1, 2, null, 3, 4 and so has five.
   */
  private readonly slots = computed(() => this.parts().filter((part) => part !== null).length);
  protected readonly isComplete = computed(() => this.digits().length === this.slots());
  protected readonly ready = computed(() => this.isComplete() && !this.sent());
  /**
   * The countdown and the style variable on the host share this value, so they last equally long.
   * A missing or zero time takes the default.
   */
  protected readonly idleMs = computed(() => this.loyalty().idleMs || LOYALTY_IDLE_MS);
  protected readonly hasStamps = computed(() => stampList(this.loyalty().stamps).length > 0);
  /**
   * Empty unless the look is 'canli' and the prompt brings lines. The lines are repeated once, so
   * A, B becomes A, B, A, B.
   */
  protected readonly ticker = computed(() => {
    const lines = (this.look() === 'canli' && this.loyalty().ticker) || [];
    return [...lines, ...lines];
  });

  private idleTimer: ReturnType<typeof setTimeout> | undefined;
  private lastActivity = 0;

  constructor() {
    effect(() => {
      // Read for its dependency alone. The rest is untracked, otherwise each repeated prompt would
      // restart the countdown although nobody touched the glass.
      this.shown();
      untracked(() => {
        // Lets the first key of a new prompt be reported without waiting out the interval of the
        // previous one.
        this.lastActivity = 0;
        if (this.loyalty().kind === 'input') this.waitForKey();
        else clearTimeout(this.idleTimer);
      });
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(this.idleTimer));
  }

  protected press(key: (typeof this.keys)[number]): void {
    if (this.sent()) return;
    if (key === 'del') this.digits.update((digits) => digits.slice(0, -1));
    else if (key === 'clear') this.digits.set('');
    else if (!this.isComplete()) this.digits.update((digits) => digits + key);
    // A digit beyond a full number is dropped, but it still counts as a touch and keeps the
    // question open.
    this.lastKey.set(key);
    this.touched();
  }

  protected submit(): void {
    if (!this.ready()) return;
    // The number goes out as bare digits, without the gaps of the mask: '53241' for '000 00'.
    this.end({ id: this.loyalty().id, action: 'submit', phone: this.digits() });
  }

  protected skip(): void {
    // The button and the countdown may both end up here; whichever comes after a reply is ignored.
    if (!this.sent()) this.end({ id: this.loyalty().id, action: 'skip' });
  }

  protected digitAt(slot: number): string {
    return this.digits()[slot] ?? '';
  }

  private touched(): void {
    this.touchKey.update((count) => count + 1);
    // Comes before the early return below, so that keys which are not reported prolong the
    // countdown too.
    this.waitForKey();
    const now = Date.now();
    // The absolute difference keeps reports coming when the clock is set back; a plain one would
    // stay negative until the old time was reached again.
    if (Math.abs(now - this.lastActivity) < LOYALTY_ACTIVITY_MS) return;
    this.lastActivity = now;
    this.reply.emit({ id: this.loyalty().id, action: 'activity' });
  }

  private waitForKey(): void {
    clearTimeout(this.idleTimer);
    // The delay is fixed when the timer starts, so a changed time under the same question applies
    // from the next key.
    this.idleTimer = setTimeout(() => this.skip(), this.idleMs());
  }

  private end(reply: CustomerDisplayLoyaltyReply): void {
    // Set before the reply is emitted, because listeners run at once and must find the prompt
    // already closed.
    this.sent.set(true);
    clearTimeout(this.idleTimer);
    this.reply.emit(reply);
  }
}
