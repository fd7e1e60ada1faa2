import { Injectable, inject } from '@angular/core';
import { Translations } from '../languages/translations';
import { Toasts } from '../toasts/toasts';
import { AuthService } from './auth.service';
import { Personnel } from './session-records';
import { pinMatches } from './stored-pins';
import { TokenStorageService } from './token-storage.service';

/** Whoever types at random asks the server no more often. */
const READ_EVERY_MS = 10_000;

/** Unlocks the till for the staff member whose PIN is typed; it needs no server. */
@Injectable({ providedIn: 'root' })
export class StaffLoginService {
  private readonly store = inject(TokenStorageService);
  private readonly auth = inject(AuthService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readAt = -READ_EVERY_MS;

  personnelWithPin(): Personnel[] {
    const staff = this.store.getRest()?.personels;
    return Array.isArray(staff) ? staff.filter((member) => !!member?.pin_digest) : [];
  }

  /** Where two members share a PIN, the first in the list has it. */
  findPersonnelByPin(pin: string): Personnel | null {
    return this.personnelWithPin().find((member) => pinMatches(member, pin)) ?? null;
  }

  /** Nobody here has the PIN: it may be somebody new, of whom no channel has told. The next try then works. */
  lookForNewStaff(): void {
    if (performance.now() - this.readAt < READ_EVERY_MS) return;
    this.readAt = performance.now();
    // Without an answer all goes on with the staff of before.
    this.auth.refreshCurrentUser().catch(() => undefined);
  }

  async personnelLogin(pin: string, { silent = false } = {}): Promise<Personnel> {
    const member = this.findPersonnelByPin(pin);
    if (!member) {
      if (!silent) this.toasts.error(this.translations.text('AUTH.INVALID_PIN'));
      throw new Error('Invalid PIN');
    }
    this.auth.unlockFor(member, pin);
    if (!silent) this.toasts.success(this.translations.text('AUTH.PERSONNEL_SUCCESS'));
    return member;
  }
}
