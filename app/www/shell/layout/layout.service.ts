import { Injectable, signal } from '@angular/core';

/** Says whether dialogs open as bottom sheets: in narrow windows, and always on phones. */
@Injectable({ providedIn: 'root' })
export class LayoutService {
  private readonly sheet = signal(isSheetViewport());
  readonly isSheet = this.sheet.asReadonly();

  constructor() {
    globalThis.window?.addEventListener('resize', () => this.sheet.set(isSheetViewport()));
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
