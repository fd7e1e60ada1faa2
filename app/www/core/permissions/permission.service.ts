import { Injectable, Signal, computed, inject } from '@angular/core';
import { AuthService } from '../session/auth.service';
import { Personnel } from '../session/session-records';

/** What the staff member at the till may do; with nobody signed in, everything. */
@Injectable({ providedIn: 'root' })
export class PermissionService {
  private readonly personnel = inject(AuthService).currentPersonnel;

  can(key: string): boolean {
    return holdsPermission(this.personnel(), key);
  }

  /** Follows whoever is at the till. */
  can$(key: string): Signal<boolean> {
    return computed(() => this.can(key));
  }
}

/** The member's own field wins over the `permissions` map; only booleans count. */
export function holdsPermission(member: Personnel | null, key: string): boolean {
  if (!member) return true;
  const flag = [member[key], member.permissions?.[key]].find((value) => typeof value === 'boolean');
  return flag ?? false;
}
