import { Injectable, computed, signal } from '@angular/core';
import { CancelReason, OnlineOrder, PlatformRestaurant } from '../../checks/platforms/online-order';
import { OrderPlatform } from '../../checks/platforms/platforms';

/** How a step of an order ended; `message` says why not. */
export interface OnlineActionResult {
  readonly ok: boolean;
  readonly message: string;
}

export interface PlatformHealth {
  readonly platform: OrderPlatform;
  readonly ok: boolean;
  readonly message: string;
}

/** The orders of all delivery platforms, and what can be done with them. */
@Injectable({ providedIn: 'root' })
export class OnlineOrdersService {
  private readonly all = signal<readonly OnlineOrder[]>([]);
  private readonly branches = signal<readonly PlatformRestaurant[]>([]);
  private readonly healths = signal<readonly PlatformHealth[]>([]);

  readonly orders = this.all.asReadonly();
  readonly rests = this.branches.asReadonly();
  readonly syncing = signal(false).asReadonly();
  readonly degradedPlatforms = computed(() => this.healths().filter(({ ok }) => !ok));

  /** An order while one of its steps is on its way to the platform. */
  isPending(_notificationId: string): boolean {
    return false;
  }

  isPlatformActive(_platform: OrderPlatform): boolean {
    return false;
  }

  canPrepare(_platform: OrderPlatform): boolean {
    return false;
  }

  cancelReasons(_platform: OrderPlatform): readonly CancelReason[] {
    return [];
  }

  /** Reads all branches again, soon. */
  refresh(): void {
    // Comes with the adapters.
  }

  /** Reads all branches now, and answers when that has ended. */
  async refreshNow(): Promise<void> {
    // Comes with the adapters.
  }

  accept(_order: OnlineOrder): Promise<OnlineActionResult> {
    return this.notYet();
  }

  prepare(_order: OnlineOrder): Promise<OnlineActionResult> {
    return this.notYet();
  }

  dispatch(_order: OnlineOrder): Promise<OnlineActionResult> {
    return this.notYet();
  }

  complete(_order: OnlineOrder): Promise<OnlineActionResult> {
    return this.notYet();
  }

  reject(_order: OnlineOrder, _reason: CancelReason): Promise<OnlineActionResult> {
    return this.notYet();
  }

  /** The desk that the server opens for the order, or has opened before; null when that failed. */
  openDesk(_order: OnlineOrder): Promise<string | null> {
    return Promise.resolve(null);
  }

  setRestStatus(
    _rest: PlatformRestaurant,
    _state: string,
    _closingMinutes?: number,
  ): Promise<OnlineActionResult> {
    return this.notYet();
  }

  private notYet(): Promise<OnlineActionResult> {
    return Promise.resolve({ ok: false, message: '' });
  }
}
