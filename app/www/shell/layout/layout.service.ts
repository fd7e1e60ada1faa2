import { Injectable, signal } from '@angular/core';

/** Where the styles begin to treat a window as wider. With larger letters in the browser's settings a rem has more pixels. */
const WIDER = '(min-width: 48rem)';
const WIDE = '(min-width: 64rem)';

/** How much room the window has. */
@Injectable({ providedIn: 'root' })
export class LayoutService {
  private readonly wider = matchMedia(WIDER);
  private readonly wide = matchMedia(WIDE);
  private readonly sheet = signal(this.isSheetViewport());
  private readonly mobile = signal(!this.wide.matches);

  /** Dialogs open as bottom sheets: in narrow windows, and always on phones. */
  readonly isSheet = this.sheet.asReadonly();
  /** Products and basket do not fit side by side. */
  readonly isMobileViewport = this.mobile.asReadonly();

  constructor() {
    const measure = () => {
      this.sheet.set(this.isSheetViewport());
      this.mobile.set(!this.wide.matches);
    };
    // The letters may grow while the window stays as it is.
    for (const query of [this.wider, this.wide]) query.addEventListener('change', measure);
    window.addEventListener('resize', measure);
  }

  private isSheetViewport(): boolean {
    const shortSide = Math.min(screen.width || innerWidth, screen.height || innerHeight);
    return !this.wider.matches || shortSide < 600;
  }
}
