import { Injectable, inject } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { TokenStorageService } from '../../core/session/token-storage.service';

/** Finds out whether the account has a business by now; a manager may have linked it to one. */
@Injectable({ providedIn: 'root' })
export class BusinessCheck {
  private readonly auth = inject(AuthService);
  private readonly store = inject(TokenStorageService);

  /** Goes on to the lock screen when there is one. Throws when the server could not be asked. */
  async openExisting(): Promise<boolean> {
    const user = await this.auth.refreshCurrentUser();
    if (!this.store.hasBusiness()) return false;
    // The session has run without a business so far: menus and channels come with its start.
    this.auth.completeLogin(user);
    return true;
  }
}
