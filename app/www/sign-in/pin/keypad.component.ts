import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { typedDigit } from '../../shell/keypad/typed-digit';
import { takeBackScans } from '../../shell/window/scanned-codes';

const FLASH_MS = 120;
const HOLD_MS = 1000;

/**
 * The number keys of a PIN, on the screen and on any keyboard. A key counts when the finger goes down: where two
 * thumbs type, the browser reports no click for taps that overlap. The host sizes it through `--key` and `--gap`.
 */
@Component({
  selector: 'app-keypad',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent],
  templateUrl: './keypad.component.html',
  styleUrl: './keypad.component.css',
  host: {
    'data-takes-pin': '',
    '(document:keydown)': 'onKeydown($event)',
    '(mousedown)': '$event.preventDefault()',
    // A finger that rests on a key opens no menu.
    '(contextmenu)': '$event.preventDefault()',
  },
})
export class KeypadComponent {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly clearText = input.required<string>();
  readonly deleteText = input.required<string>();
  /** Asked when the 0 on the screen goes down; where holding it does something, it types when it is let go. */
  readonly canHoldZero = input<() => boolean>(() => false);

  readonly digit = output<string>();
  readonly deleted = output<void>();
  readonly cleared = output<void>();
  readonly zeroHeld = output<void>();
  /** Enter and Escape of a keyboard. */
  readonly entered = output<void>();
  readonly escaped = output<void>();

  protected readonly digits = ['1', '2', '3', '4', '5', '6', '7', '8', '9'];
  protected readonly pressedKey = signal('');
  private flashTimer?: ReturnType<typeof setTimeout>;
  private holdTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    const endTakingBack = takeBackScans(() => () => this.cleared.emit());
    inject(DestroyRef).onDestroy(() => {
      endTakingBack();
      clearTimeout(this.flashTimer);
      clearTimeout(this.holdTimer);
    });
  }

  protected press(key: string): void {
    // A 0 that is still held was typed before this key.
    this.releaseZero();
    this.flash(key);
    if (key === 'backspace') this.deleted.emit();
    else if (key === 'clear') this.cleared.emit();
    else this.digit.emit(key);
  }

  protected pressZero(): void {
    if (!this.canHoldZero()()) {
      this.press('0');
      return;
    }
    this.cancelZero();
    this.holdTimer = setTimeout(() => {
      this.holdTimer = undefined;
      this.flash('0');
      this.zeroHeld.emit();
    }, HOLD_MS);
  }

  protected releaseZero(): void {
    if (this.cancelZero()) this.press('0');
  }

  /** Ends a hold; true when there was one. */
  protected cancelZero(): boolean {
    const wasHeld = this.holdTimer !== undefined;
    clearTimeout(this.holdTimer);
    this.holdTimer = undefined;
    return wasHeld;
  }

  /** Keyboards and screen readers click without a pointer. */
  protected onClick(event: MouseEvent, key: string): void {
    if (event.detail === 0) this.press(key);
  }

  protected onKeydown(event: KeyboardEvent): void {
    const target = event.target as HTMLElement;
    // Under an open window the screen is inert.
    if (target.closest('input, textarea, select') || this.element.closest('[inert]')) return;
    const digit = typedDigit(event);
    if (event.repeat && (digit || event.key === 'Enter')) {
      // A key that stays down counts once, also where it clicks a button; only deleting goes on.
      event.preventDefault();
    } else if (digit || event.key === 'Backspace') {
      // Enter then ends the PIN, whichever button was tapped before.
      target.blur();
      this.press(digit ?? 'backspace');
    } else if (event.key === 'Escape') this.escaped.emit();
    else if (event.key === 'Enter' && !target.closest('button, a')) this.entered.emit();
  }

  private flash(key: string): void {
    clearTimeout(this.flashTimer);
    this.pressedKey.set(key);
    this.flashTimer = setTimeout(() => this.pressedKey.set(''), FLASH_MS);
  }
}
