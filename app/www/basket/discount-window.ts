import { Injectable, signal } from '@angular/core';

/** Whose discount somebody is changing here: what others say of it would lie over the window. */
@Injectable({ providedIn: 'root' })
export class DiscountWindow {
  private readonly state = signal({ deskId: '', isOpen: false });

  /** Another object each time that the window opens or closes. */
  readonly latest = this.state.asReadonly();

  async during<T>(deskId: string, task: () => Promise<T>): Promise<T> {
    this.state.set({ deskId, isOpen: true });
    try {
      return await task();
    } finally {
      this.state.set({ deskId, isOpen: false });
    }
  }
}
