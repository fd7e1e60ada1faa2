/*
 * Reads the platform switches and numbers out of the stored restaurant record. Nothing is cached
 * here: every question goes to the storage again, so a changed setting counts from the next call
 * on.
 */
import { Injectable, inject } from '@angular/core';
import { OrderPlatform, PLATFORMS, PlatformInfo, isPlatformSwitchOn } from '../../checks/platforms/platforms';
import { amountOf } from '../../core/records/server-record';
import { RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';

type Name = keyof PlatformInfo['settings'];

/** What the business has decided about a platform, as it stands now. */
@Injectable({ providedIn: 'root' })
export class PlatformSwitches {
  private readonly storage = inject(TokenStorageService);

  settings(): RestSettings {
    return this.storage.getRest()?.settings ?? {};
  }

  isOn(platform: OrderPlatform, name: Name): boolean {
    return isPlatformSwitchOn(this.settings(), platform, name);
  }

  /** 0 where nobody has chosen a number. */
  number(platform: OrderPlatform, name: Name): number {
    // The same name can stand for a different settings key on each platform, so PLATFORMS
    // translates it first.
    return amountOf(this.settings()[PLATFORMS[platform].settings[name] ?? '']);
  }
}
