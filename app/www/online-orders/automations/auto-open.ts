import { Injectable, inject } from '@angular/core';
import { PlatformRestaurant } from '../../checks/platforms/online-order';
import { atLeastNow } from '../../core/session/server-clock';
import { OnlineOrdersService } from '../store/online-orders.service';
import { PlatformSwitches } from './platform-switches';

const AUTO_OPEN_WINDOW_MINUTES = 10;

/** Opens the branches that are closed on their platform when their day begins. */
@Injectable({ providedIn: 'root' })
export class AutoOpen {
  private readonly orders = inject(OnlineOrdersService);
  private readonly switches = inject(PlatformSwitches);

  /** By branch the day on which it was open. Whoever closes it after that means it. */
  private readonly openedOn = new Map<string, string>();

  async run(now = new Date(atLeastNow())): Promise<void> {
    const today = now.toDateString();
    for (const rest of this.orders.rests()) {
      const { id, isOpen } = rest;
      if (!id || this.openedOn.get(id) === today || !isOpeningTime(rest, now)) continue;
      if (!isOpen && !this.mayOpen(rest)) continue;
      // One try a day, whatever comes of it.
      this.openedOn.set(id, today);
      if (!isOpen) await this.orders.setRestStatus(rest, 'OPEN');
    }
  }

  private mayOpen({ platform }: PlatformRestaurant): boolean {
    return this.orders.isPlatformActive(platform) && this.switches.isOn(platform, 'autoOpen');
  }
}

function isOpeningTime({ workingHours }: PlatformRestaurant, now: Date): boolean {
  const [hours, minutes = 0] = (workingHours?.start ?? '').split(':').map(Number);
  const since = now.getHours() * 60 + now.getMinutes() - (hours * 60 + minutes);
  return !!workingHours?.start && since >= 0 && since < AUTO_OPEN_WINDOW_MINUTES;
}
