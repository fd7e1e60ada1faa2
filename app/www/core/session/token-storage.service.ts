import { Injectable } from '@angular/core';
import { keepOnDevice, readFromDevice } from '../storage/device-storage';
import { Personnel, Rest, SessionUser } from './session-records';
import { protectPin, protectStaffPins } from './stored-pins';

const SESSION_KEYS = [
  'access_token',
  'refresh_token',
  'user_id',
  'personnel',
  'user',
  'rest',
  'pavo_last_desk',
  'pavo_payment_pending',
  'pavo_cari_user_id',
  'pavo_partial_context',
];

/**
 * The only reader and writer of the session kept on this device. The windows of one browser share it, so every
 * read goes to the storage. Records come back frozen: whoever changes one stores a changed copy.
 */
@Injectable({ providedIn: 'root' })
export class TokenStorageService {
  private readonly parsed = new Map<string, { text: string; record: unknown }>();
  private sessions = 0;

  /** The number of this window's session; it changes with every sign-in and every end of a session. */
  get session(): number {
    return this.sessions;
  }

  /** An answer to a request of that session comes too late: storing it would bring the session back. */
  isOver(session: number): boolean {
    return session !== this.sessions || !(this.getAccessToken() || this.getRefreshToken());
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
    keepOnDevice('access_token', token);
  }

  getRefreshToken(): string | null {
    return readFromDevice('refresh_token');
  }

  setRefreshToken(token: string): void {
    keepOnDevice('refresh_token', token);
  }

  getUser(): Readonly<SessionUser> | null {
    return this.record('user', 'user');
  }

  /** The owner's name; it stands in for the acting person where no staff member is at hand. */
  getUserName(): string {
    return this.getUser()?.full_name ?? 'Ana Kullanıcı';
  }

  setUser(user: SessionUser | null | undefined): void {
    if (user)
      keepOnDevice('user', JSON.stringify(user.rest ? { ...user, rest: withoutPins(user.rest) } : user));
  }

  getRest(): Readonly<Rest> | null {
    return this.record('rest', 'restaurant');
  }

  setRest(rest: Rest | null | undefined): void {
    if (rest) keepOnDevice('rest', JSON.stringify(withoutPins(rest)));
  }

  clearRest(): void {
    keepOnDevice('rest', null);
  }

  /** An account without one belongs in the setup wizard. */
  hasBusiness(): boolean {
    return !!this.getUser()?.rest_id || !!this.getRest()?._id;
  }

  /** '' without a business. */
  getRestId(): string {
    const user = this.getUser();
    return user?.rest_id || user?.rest?._id || this.getRest()?._id || '';
  }

  /** For requests, which have to name the business. */
  requireRestId(): string {
    const id = this.getRestId();
    if (!id) throw new Error('Rest ID not found');
    return id;
  }

  getPersonnel(): Readonly<Personnel> | null {
    return this.record('personnel', 'personnel');
  }

  setPersonnel(member: Personnel | null | undefined): void {
    if (member) keepOnDevice('personnel', JSON.stringify(protectPin(member)));
    else this.clearPersonnel();
  }

  clearPersonnel(): void {
    keepOnDevice('personnel', null);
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
    this.sessions++;
    for (const key of SESSION_KEYS) keepOnDevice(key, null);
  }

  /** Screens ask for settings many times per tap, so a record is parsed once for each text that was stored. */
  private record<T extends object>(key: string, name: string): T | null {
    const text = readFromDevice(key);
    if (!text) return null;
    const known = this.parsed.get(key);
    if (known?.text === text) return known.record as T | null;
    const record = parse(text, name);
    this.parsed.set(key, { text, record });
    return record as T | null;
  }
}

function parse(text: string, name: string): object | null {
  try {
    const record: unknown = JSON.parse(text, (_, value) => Object.freeze(value));
    return record && typeof record === 'object' && !Array.isArray(record) ? record : null;
  } catch (error) {
    console.warn(`Failed to parse ${name} data:`, error);
    return null;
  }
}

const withoutPins = (rest: Rest): Rest =>
  Array.isArray(rest.personels) ? { ...rest, personels: protectStaffPins(rest.personels) } : rest;
