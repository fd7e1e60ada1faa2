import { Injectable } from '@angular/core';
import { Personnel, Rest, SessionUser } from './session-records';

/** The only reader and writer of the session kept on this device. */
@Injectable({ providedIn: 'root' })
export class TokenStorageService {
  getAccessToken(): string | null {
    return localStorage.getItem('access_token');
  }

  getRefreshToken(): string | null {
    return localStorage.getItem('refresh_token');
  }

  getUser(): SessionUser | null {
    return JSON.parse(localStorage.getItem('user') ?? 'null');
  }

  getRest(): Rest | null {
    return JSON.parse(localStorage.getItem('rest') ?? 'null');
  }

  getPersonnel(): Personnel | null {
    return JSON.parse(localStorage.getItem('personnel') ?? 'null');
  }

  getLanguage(): string | null {
    return localStorage.getItem('app_lang');
  }

  setRest(rest: Rest | null): void {
    if (rest) localStorage.setItem('rest', JSON.stringify(rest));
  }

  setLanguage(code: string): void {
    localStorage.setItem('app_lang', code);
  }

  getMenuVersion(): string {
    return (localStorage.getItem('menu_version') ?? '').trim();
  }

  setMenuVersion(version: string): void {
    if (version.trim()) localStorage.setItem('menu_version', version.trim());
  }
}
