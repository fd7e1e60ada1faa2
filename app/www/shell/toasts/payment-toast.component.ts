/*
 * Draws the card from a model held in a signal, so an update redraws it in place. Once the model
 * is 'done' and has no action, a timer starts; at its end `startFinale` notes the card's height
 * and sets `finale`, which brings the check mark. Any other state, or an action, takes the finale
 * back. From the first render until the card is destroyed, changes of its height are passed on to
 * the toast stack.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  Signal,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { PaymentDrawingComponent } from './payment-drawing.component';
import type { PaymentToastModel } from './payment-toast';
import { syncToastHeight } from './toast-height';

const HOLD_MS = 1600;
const nothing: PaymentToastModel = { kind: 'paid', state: 'done', title: '' };

/** The card of a payment toast; a finished one closes in on its check mark. */
@Component({
  selector: 'app-payment-toast',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PaymentDrawingComponent],
  template: `
    @let toast = shown();
    <div
      #card
      class="toast-card"
      aria-live="polite"
      [class.finale]="finale()"
      [attr.role]="toast.state === 'failed' ? 'alert' : 'status'"
    >
      <div class="content">
        <app-payment-drawing [kind]="toast.kind" [state]="toast.state" />
        <div class="text">
          <p class="font-semibold">{{ toast.title }}</p>
          @if (toast.note) {
            <p class="toast-note line-clamp-2 italic">“{{ toast.note }}”</p>
          }
          <!-- Where room is short, the detail in the middle gives way. -->
          <p class="toast-note figures facts">
            @if (toast.amount) {
              <b>{{ toast.amount }}</b>
            }
            @if (toast.detail) {
              <span class="truncate">{{ toast.detail }}</span>
            }
            @if (countdown()) {
              <span>{{ countdown() }}</span>
            }
          </p>
        </div>
        @if (toast.action; as action) {
          <button type="button" class="toast-button" (click)="action.run()">{{ action.label }}</button>
        }
      </div>
      @if (finale()) {
        <svg class="toast-art mark" viewBox="0 0 42 42" aria-hidden="true">
          <circle class="circle" pathLength="1" cx="21" cy="21" r="17" transform="rotate(-90 21 21)" />
          <path class="tick" pathLength="1" d="m14 21.6 4.8 4.8 9.4-10.2" />
        </svg>
      }
    </div>
  `,
  styleUrl: './payment-toast.component.css',
})
export class PaymentToastComponent {
  /**
   * The input holds a signal, not the model itself: `shown` unwraps both, and so follows updates
   * without new props.
   */
  readonly model = input<Signal<PaymentToastModel>>();
  readonly toastId = input<string>();
  private readonly card = viewChild.required<ElementRef<HTMLElement>>('card');

  protected readonly shown = computed(() => this.model()?.() ?? nothing);
  protected readonly countdown = computed(() => countdownText(this.shown().seconds));
  protected readonly finale = signal(false);

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyed = inject(DestroyRef);

    effect((onCleanup) => {
      const { state, action, holdMs = HOLD_MS } = this.shown();
      if (state !== 'done' || action) return this.finale.set(false);
      // A change of the model reruns this effect and the cleanup drops the old timer, so the wait
      // begins again: with 1600 ms, a change after 1000 puts the finale at 2600.
      const start = setTimeout(() => this.startFinale(), holdMs);
      onCleanup(() => clearTimeout(start));
    });

    afterNextRender(() => {
      const toastId = this.toastId();
      if (toastId) destroyed.onDestroy(syncToastHeight(toastId, element));
    });
  }

  private startFinale(): void {
    // An update to a card that has closed in starts the timer once more; without this check the
    // height would be taken from the card in its final form.
    if (this.finale()) return;
    const card = this.card().nativeElement;
    card.style.setProperty('--full-height', `${card.offsetHeight}px`); // To shrink from.
    // Comes last, so that the height is measured on the full card and is in place when the class
    // arrives.
    this.finale.set(true);
  }
}

/** 65 seconds as "1:05"; nothing without a countdown. */
export function countdownText(seconds: number | null | undefined): string {
  // 0 still counts and gives "0:00"; a plain falsy check would hide it.
  if (seconds === undefined || seconds === null || seconds < 0) return '';
  // Expects whole seconds. Minutes don't roll over into hours: 3600 gives "60:00".
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
