import { DestroyRef, Injectable, computed, inject, signal } from '@angular/core';
import { recordOf } from '../records/server-record';
import { protectSecrets } from '../settings/stored-secrets';
import { DeviceRecord } from '../storage/device-record';
import { isKeptOnDevice, keepOnDevice, readFromDevice } from '../storage/device-storage';
import { Personnel, Rest, SessionUser } from './session-records';
import { protectPin, protectStaffPins } from './stored-pins';
import { SERVER_CLOCK } from './server-clock';
import { setClockBy } from './token-times';

const SESSION_KEYS = [
  'access_token',
  'refresh_token',
  SERVER_CLOCK,
  'user_id',
  'personnel',
  'pavo_last_desk',
  'pavo_payment_pending',
  'pavo_cari_user_id',
  'pavo_partial_context',
];

/**
 * The only reader and writer of the session kept on this device, which the windows of one browser share. Whoever reads
 * a record in a template, a `computed` or an effect follows it, also when another window or another till changed it.
 */
@Injectable({ providedIn: 'root' })
export class TokenStorageService {
  private readonly account = new DeviceRecord<SessionUser>('user', 'user');
  private readonly rest = new DeviceRecord<Rest>('rest', 'restaurant');
  /** In memory: each window works with the person who unlocked it, and a reload locks it. */
  private readonly personnel = signal<Readonly<Personnel> | null>(null);
  private readonly user = computed(() => {
    const [account, rest] = [this.account.value(), this.rest.value()];
    return account && rest ? { ...account, rest } : account;
  });
  private sessions = 0;

  constructor() {
    const follow = (event: StorageEvent) => {
      this.rest.follow(event);
      this.account.follow(event);
    };
    window.addEventListener('storage', follow);
    inject(DestroyRef).onDestroy(() => window.removeEventListener('storage', follow));
  }

  /** The number of this window's session; it changes with every sign-in and every end of a session. */
  get session(): number {
    return this.sessions;
  }

  /** An answer to a request of that session comes too late: storing it would bring the session back. */
  isOver(session: number): boolean {
    return session !== this.sessions || !(this.getAccessToken() || this.getRefreshToken());
  }

  /** False when a reload will ask for the owner again. */
  isKept(): boolean {
    return ['access_token', 'refresh_token', 'user', 'rest'].every(isKeptOnDevice);
  }

  /** Another window has ended the session, or has begun another one: this one works with it no longer. */
  leaveSession(): void {
    this.sessions++;
    this.clearPersonnel();
  }

  /** A completed sign-in takes the place of whatever session the device held. */
  beginSession(user: SessionUser): void {
    this.sessions++;
    this.keepTokens(user);
    this.setUser(user);
  }

  keepTokens(tokens: Pick<SessionUser, 'access_token' | 'refresh_token'>): void {
    if (tokens.access_token) this.setAccessToken(tokens.access_token);
    if (tokens.refresh_token) this.setRefreshToken(tokens.refresh_token);
  }

  getAccessToken(): string | null {
    return readFromDevice('access_token');
  }

  setAccessToken(token: string): void {
    // Other windows take the new token for a sign that the clock is set.
    setClockBy(token);
    keepOnDevice('access_token', token);
  }

  getRefreshToken(): string | null {
    return readFromDevice('refresh_token');
  }

  setRefreshToken(token: string): void {
    keepOnDevice('refresh_token', token);
  }

  /** The owner's account with its business. */
  getUser(): Readonly<SessionUser> | null {
    return this.user();
  }

  /** The owner's name; it stands in for the acting person where no staff member is at hand. */
  getUserName(): string {
    return this.getUser()?.full_name ?? 'Ana Kullanıcı';
  }

  /** An account that comes without its business keeps the stored one, unless that is another's. */
  setUser(user: SessionUser | null | undefined): void {
    if (!user) return;
    const { rest, ...account } = user;
    if (rest) this.setRest(rest);
    else if (this.getRest()?._id !== user.rest_id) this.clearRest();
    this.account.keep(account as SessionUser);
  }

  getRest(): Readonly<Rest> | null {
    return this.rest.value();
  }

  setRest(rest: Rest | null | undefined): void {
    if (rest) this.rest.keep(withoutSecrets(rest));
  }

  private clearRest(): void {
    this.rest.keep(null);
  }

  /** An account without one belongs in the setup wizard. Of one that cannot be read, only the server knows. */
  hasBusiness(): boolean {
    const user = this.getUser();
    return !!this.getRest()?._id || (user ? !!user.rest_id : !!this.getAccessToken());
  }

  /** '' without a business. */
  getRestId(): string {
    return this.getUser()?.rest_id || this.getRest()?._id || '';
  }

  /** For requests, which have to name the business. */
  requireRestId(): string {
    const id = this.getRestId();
    if (!id) throw new Error('Rest ID not found');
    return id;
  }

  /** Who unlocked this window. */
  getPersonnel(): Readonly<Personnel> | null {
    return this.personnel();
  }

  /** The same person as records name whoever did something; '' for nobody. */
  getStaffName(): string {
    return this.personnel()?.email ?? '';
  }

  setPersonnel(member: Personnel | null | undefined): void {
    this.personnel.set(member ? protectPin(member) : null);
  }

  clearPersonnel(): void {
    this.personnel.set(null);
  }

  getLanguage(): string | null {
    return readFromDevice('app_lang');
  }

  setLanguage(code: string): void {
    keepOnDevice('app_lang', code);
  }

  getMenuVersion(): string {
    return (readFromDevice('menu_version') ?? '').trim();
  }

  setMenuVersion(version: string): void {
    if (version.trim()) keepOnDevice('menu_version', version.trim());
  }

  /** Ends what belongs to the session; the language and the menu version stay for the next one. */
  clear(): void {
    this.leaveSession();
    for (const key of SESSION_KEYS) keepOnDevice(key, null);
    this.account.keep(null);
    this.rest.keep(null);
  }
}

const withoutSecrets = ({ personels, settings, ...rest }: Rest): Rest => ({
  ...rest,
  ...(settings && { settings: protectSecrets(settings) }),
  ...(personels && {
    personels: Array.isArray(personels)
      ? protectStaffPins(personels.filter((member) => recordOf(member)))
      : personels,
  }),
});
