import { ChangeDetectionStrategy, Component, inject, input, signal } from '@angular/core';
import { Router } from '@angular/router';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { DrawerKey } from './drawer-key';
import { PinEntry } from './pin-entry';

const FLASH_MS = 120;

/** Where staff type their PIN, on the screen or on any keyboard. */
@Component({
  selector: 'app-pin-pad',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  providers: [PinEntry, DrawerKey],
  templateUrl: './pin-pad.component.html',
  styleUrl: './pin-pad.component.css',
  host: {
    '(document:keydown)': 'handleKeyboard($event)',
    '[attr.data-status]': 'entry.status()',
  },
})
export class PinPadComponent {
  protected readonly entry = inject(PinEntry);
  private readonly drawerKey = inject(DrawerKey);
  private readonly router = inject(Router);

  readonly keyboardEnabled = input(true);
  protected readonly digits = ['1', '2', '3', '4', '5', '6', '7', '8', '9'];
  protected readonly pressedKey = signal('');

  /**
   * Digits count when the finger goes down: where two thumbs type, the browser reports no click for taps that
   * overlap.
   */
  protected press(digit: string): void {
    if (this.drawerKey.cancel()) this.type('0');
    this.type(digit);
  }

  /** Keyboards and screen readers click without a pointer. */
  protected onClick(event: MouseEvent, digit: string): void {
    if (event.detail === 0) this.press(digit);
  }

  protected pressZero(): void {
    if (!this.drawerKey.hold(() => this.flash('0'))) this.type('0');
  }

  protected releaseZero(): void {
    if (this.drawerKey.cancel()) this.type('0');
  }

  protected cancelZero(): void {
    this.drawerKey.cancel();
  }

  protected handleKeyboard(event: KeyboardEvent): void {
    if (!this.keyboardEnabled() || !this.router.url.includes('/login/personel')) return;
    if ((event.target as Element | null)?.closest?.('input, textarea, select')) return;
    if (/^\d$/.test(event.key)) this.type(event.key);
    else if (event.key === 'Backspace') {
      this.flash('backspace');
      this.entry.deleteLastCharacter();
    } else if (event.key === 'Escape') this.entry.clearPin();
    else if (event.key === 'Enter') this.entry.submit();
  }

  private type(digit: string): void {
    this.flash(digit);
    this.entry.appendToPin(digit);
  }

  private flash(key: string): void {
    this.pressedKey.set(key);
    this.entry.later(FLASH_MS, () => {
      if (this.pressedKey() === key) this.pressedKey.set('');
    });
  }
}
