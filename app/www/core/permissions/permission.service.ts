import { Injectable, Signal, computed, inject } from '@angular/core';
import { ServerRecord, recordOf } from '../records/server-record';
import { AuthService } from '../session/auth.service';
import type { AnyPermission, Permission } from './permissions';

/** One of these opens the first page of the settings, where the day is ended and the cash handed over too. */
export const SETTINGS_HUB_RIGHTS: readonly Permission[] = ['ayarlara_gir', 'gunsonu_al', 'kasa_aktarma'];

/** One of these opens the reports, where each has tabs of its own. */
export const REPORTS_RIGHTS: readonly Permission[] = ['rapor_kapanan_adisyonlar', 'gelirler', 'giderler'];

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

const YES: readonly unknown[] = [true, 1, '1'];
const NO: readonly unknown[] = [false, 0, '0'];

/** What the member's own field says; where it says neither yes nor no, the `permissions` map of older records. */
export function holdsPermission(member: ServerRecord, key: AnyPermission): boolean {
  const isAnswered = YES.includes(member[key]) || NO.includes(member[key]);
  return holdsItself(isAnswered ? member : recordOf(member['permissions']), key);
}

/** What the member's own field says, and nothing else. */
export const holdsItself = (member: ServerRecord | null, key: AnyPermission): boolean =>
  YES.includes(member?.[key]);
