import { Injectable, signal } from '@angular/core';
import { Personnel, RestSettings, SessionUser } from './session-records';

/** Who is signed in, and the beginning and end of every session. */
@Injectable({ providedIn: 'root' })
export class AuthService {
  private readonly user = signal<SessionUser | null>(null);
  private readonly personnel = signal<Personnel | null>(null);
  readonly currentUser = this.user.asReadonly();
  readonly currentPersonnel = this.personnel.asReadonly();

  async refreshCurrentUser(): Promise<SessionUser> {
    throw new Error('No token');
  }

  syncRestSettingsInCurrentUser(_patch: RestSettings): void {}
}
