import { Injectable } from '@angular/core';

/** How much the screens of this device move. */
@Injectable({ providedIn: 'root' })
export class MotionPreferenceService {
  refresh(): void {}
}
