import { Injectable, inject } from '@angular/core';
import { Translations } from '../languages/translations';
import { Toasts } from '../toasts/toasts';
import { AuthService } from './auth.service';
import { Personnel } from './session-records';
import { pinMatches } from './stored-pins';
import { TokenStorageService } from './token-storage.service';

/** Unlocks the till for the staff member whose PIN is typed; it needs no server. */
@Injectable({ providedIn: 'root' })
export class StaffLoginService {
  private readonly store = inject(TokenStorageService);
  private readonly auth = inject(AuthService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  personnelWithPin(): Personnel[] {
    const staff = this.store.getRest()?.personels;
    return Array.isArray(staff) ? staff.filter((member) => !!member?.pin_digest) : [];
  }

  /** Where two members share a PIN, the first in the list has it. */
  findPersonnelByPin(pin: string): Personnel | null {
    return this.personnelWithPin().find((member) => pinMatches(member, pin)) ?? null;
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
