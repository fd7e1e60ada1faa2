import { Injectable, signal } from '@angular/core';
import { listenToKeyboard } from './keyboard-notices';
import { revealInWindow } from './reveal-in-window';

/** A dialog keeps at least this much room above the keyboard. */
const LEAST_ROOM = 240;

/**
 * Follows the on-screen keyboard. While it is up, the root element carries the class "keyboard-open" and
 * `--app-keyboard-overlap`, the height by which the keyboard covers the page. Some devices shrink the page
 * instead; there nothing is covered.
 */
@Injectable({ providedIn: 'root' })
export class KeyboardStateService {
  private readonly up = signal(false);
  readonly open = this.up.asReadonly();

  private started = false;
  private keyboardHeight = 0;
  /** The window without a keyboard; a height of 0 is not known yet. */
  private restingHeight = 0;
  private restingWidth = 0;
  private webviewResizes = true;

  start(): void {
    if (this.started || typeof window === 'undefined') return;
    this.started = true;
    this.noteSize();
    listenToKeyboard(
      (height) => this.onShow(height),
      () => this.onHide(),
    );
    document.addEventListener('focusin', () => {
      if (this.open()) requestAnimationFrame(() => this.revealActive());
    });
    window.addEventListener('resize', () => {
      this.noteSize();
      if (this.open()) this.applyOverlap();
    });
  }

  onShow(height: number): void {
    this.keyboardHeight = height;
    this.up.set(true);
    document.documentElement.classList.add('keyboard-open');
    this.applyOverlap();
    // The page has laid itself out again by the second frame.
    requestAnimationFrame(() => requestAnimationFrame(() => this.revealActive()));
  }

  onHide(): void {
    this.keyboardHeight = 0;
    this.up.set(false);
    document.documentElement.classList.remove('keyboard-open');
    document.documentElement.style.removeProperty('--app-keyboard-overlap');
  }

  private noteSize(): void {
    const { innerWidth, innerHeight } = window;
    if (innerWidth !== this.restingWidth) {
      this.restingWidth = innerWidth;
      // After a rotation with the keyboard up, the height seen now may be a shrunk one.
      this.restingHeight = this.open() && this.webviewResizes ? 0 : innerHeight;
    } else {
      this.restingHeight = Math.max(this.restingHeight, innerHeight);
    }
  }

  private applyOverlap(): void {
    let overlap = this.webviewResizes ? 0 : this.keyboardHeight;
    if (this.restingHeight > 0) {
      const shrink = Math.max(0, this.restingHeight - window.innerHeight);
      this.webviewResizes = shrink >= this.keyboardHeight / 2;
      overlap = this.webviewResizes ? 0 : Math.round(this.keyboardHeight - shrink);
    }
    overlap = Math.min(overlap, Math.max(0, window.innerHeight - LEAST_ROOM));
    document.documentElement.style.setProperty('--app-keyboard-overlap', `${overlap}px`);
  }

  private revealActive(): void {
    if (this.open() && document.activeElement) revealInWindow(document.activeElement);
  }
}
