import { Injectable, signal } from '@angular/core';

/** How much room the window has. */
@Injectable({ providedIn: 'root' })
export class LayoutService {
  private readonly sheet = signal(isSheetViewport());
  private readonly mobile = signal(isMobileViewport());

  /** Dialogs open as bottom sheets: in narrow windows, and always on phones. */
  readonly isSheet = this.sheet.asReadonly();
  /** Products and basket do not fit side by side. */
  readonly isMobileViewport = this.mobile.asReadonly();

  constructor() {
    globalThis.window?.addEventListener('resize', () => {
      this.sheet.set(isSheetViewport());
      this.mobile.set(isMobileViewport());
    });
  }
}

export function isSheetViewport(): boolean {
  if (typeof window === 'undefined') return false;
  const shortSide = Math.min(
    window.screen?.width || window.innerWidth,
    window.screen?.height || window.innerHeight,
  );
  return window.innerWidth < 768 || shortSide < 600;
}

const isMobileViewport = (): boolean => typeof window !== 'undefined' && window.innerWidth < 1024;
