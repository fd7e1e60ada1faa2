import { Injectable, Signal, computed, inject } from '@angular/core';
import { AuthService } from '../session/auth.service';
import { Permission, holdsItself, holdsPermission } from './permissions';

/** What the staff member at the till may do. */
@Injectable({ providedIn: 'root' })
export class PermissionService {
  private readonly personnel = inject(AuthService).currentPersonnel;

  /** With nobody signed in, everything: the till waits at its lock screen. */
  can(key: Permission): boolean {
    const member = this.personnel();
    return !member || holdsPermission(member, key);
  }

  /** Follows whoever is at the till. */
  can$(key: Permission): Signal<boolean> {
    return computed(() => this.can(key));
  }

  /** The stricter question, for whole screens and what changes the business: with nobody signed in, nothing. */
  holds(key: Permission): boolean {
    return holdsItself(this.personnel(), key);
  }
}
