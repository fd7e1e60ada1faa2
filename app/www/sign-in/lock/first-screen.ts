import { inject } from '@angular/core';
import { TokenStorageService } from '../../core/session/token-storage.service';

/** A till that is signed in opens locked, and takes a PIN while its session is still being checked. */
export const firstScreen = (): string =>
  inject(TokenStorageService).getAccessToken() ? 'login/personel' : 'login';
