/*
 * Lets a count be typed on a keypad and reports it once it is confirmed. The typed text is the
 * state that is edited; the number, the price shown and the OK button are derived from it. Text
 * and the untouched flag both start from the count input and are set anew when that changes. Each
 * key goes through pressKey, and both the OK button and the keypad's enter go through submit.
 */
import { ChangeDetectionStrategy, Component, computed, input, linkedSignal, output } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import {
  KeypadKey,
  editKeypadText,
  formatKeypadAmount,
  parseKeypadAmount,
} from '../../shell/keypad/keypad-text';
import { NumKeypadComponent } from '../../shell/keypad/num-keypad.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/**
 * The largest count that can be typed; it is allowed itself.
 */
const MOST = 9999;

/** Types how many of a line are ordered; half portions too. */
@Component({
  selector: 'app-quantity-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    CloseButtonComponent,
    NumKeypadComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    <app-window width="24rem" [label]="'BASKET.EDIT_QUANTITY' | translate" (closed)="closed.emit()">
      <app-window-header [title]="productName()" [centered]="false" [divider]="false">
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <div class="flex flex-col gap-4 px-4 pb-4">
        <div class="rounded-box bg-base-200 flex items-baseline justify-between gap-4 px-4 py-3">
          <span class="text-muted">{{ 'BASKET.QUANTITY' | translate }}</span>
          <output class="figures text-4xl font-bold" [class.selected]="isUntouched()">{{
            text() || 0
          }}</output>
        </div>
        @if (unitPrice() > 0) {
          <p class="flex flex-wrap justify-between gap-x-4 px-4">
            <span class="figures text-muted">{{ unitPrice() | appCurrency }} × {{ text() || 0 }}</span>
            <span class="figures font-semibold">{{ unitPrice() * value() | appCurrency }}</span>
          </p>
        }
        <app-num-keypad [typed]="[text, isUntouched]" (key)="pressKey($event)" (entered)="submit()" />
        <div class="grid grid-cols-2 gap-2">
          <button type="button" class="btn btn-large" (click)="closed.emit()">
            {{ 'COMMON.CANCEL' | translate }}
          </button>
          <button
            type="button"
            class="btn btn-primary btn-large"
            [disabled]="!canSubmit()"
            (click)="submit()"
          >
            {{ 'COMMON.OK' | translate }}
          </button>
        </div>
      </div>
    </app-window>
  `,
  styles: `
    /* The first key takes its place. */
    .selected {
      margin-inline: -0.25rem;
      padding-inline: 0.25rem;
      border-radius: 0.25rem;
      background: color-mix(in oklab, var(--color-primary) 25%, transparent);
    }
  `,
})
export class QuantityModalComponent {
  readonly productName = input.required<string>();
  readonly unitPrice = input.required<number>();
  readonly count = input.required<number>();
  readonly confirmed = output<number>();
  readonly closed = output<void>();

  protected readonly text = linkedSignal(() => formatKeypadAmount(this.count()));
  /**
   * True until the first key, which replaces the old count instead of adding to it.
   */
  protected readonly isUntouched = linkedSignal({ source: this.count, computation: () => true });
  /**
   * Text that does not parse counts as 0, which also keeps OK disabled.
   */
  protected readonly value = computed(() => parseKeypadAmount(this.text()) ?? 0);
  /**
   * An unchanged count cannot be confirmed; such a window is closed by cancelling.
   */
  protected readonly canSubmit = computed(() => this.value() > 0 && this.value() !== this.count());

  protected pressKey(key: KeypadKey): void {
    // With a count of 2, pressing 5 starts from empty text and gives 5, not 25. The flag may be
    // cleared only after this line, or the first key would edit the old count.
    const text = editKeypadText(this.isUntouched() ? '' : this.text(), key, 1);
    this.isUntouched.set(false);
    // A key that goes past the limit is dropped and the text stays: 9999 and another 9 would be
    // 99999, so 9999 remains. Text that does not parse passes as 0, so the field can be emptied.
    if ((parseKeypadAmount(text) ?? 0) <= MOST) this.text.set(text);
  }

  protected submit(): void {
    // The keypad's enter calls this without regard to the disabled OK button, so the check is
    // repeated here.
    if (!this.canSubmit()) return;
    // The count goes out before the closing, so a parent that removes the window on closed has
    // already received it.
    this.confirmed.emit(this.value());
    this.closed.emit();
  }
}
