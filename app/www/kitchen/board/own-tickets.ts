import { DestroyRef, Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { Translations } from '../../core/languages/translations';
import { recordOf, textOf } from '../../core/records/server-record';
import { sameRecord } from '../../core/records/same-record';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { SaloonWithDesks } from '../../tables/saloons/saloon';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { sharedRun } from '../../tables/saloons/shared-run';
import { PrepOrder } from '../prep/prep-order';
import { PrepOrderService } from '../prep/prep-order.service';
import { deskTickets, prepTickets } from './tickets';

/** The queue ages without an event. What could not be read is tried again as often. */
const READ_AGAIN_MS = 15_000;

/**
 * The orders of the business that is signed in here: the open checks of the chosen rooms or, with direct sale, the queue of
 * the kitchen. A screen provides it for itself, and follows them as long as it is open.
 */
@Injectable()
export class OwnTickets {
  private readonly settings = inject(RestSettingsService);
  private readonly saloons = inject(SaloonService);
  private readonly queue = inject(PrepOrderService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly isDirectSale = computed(() => this.settings.isDogrudanSatisEnabled());
  private readonly roomIds = computed(() => [...new Set(this.settings.getOrderScreenConfig().saloonIds)], {
    equal: sameRecord,
  });
  private readonly rooms = signal<ReadonlyMap<string, SaloonWithDesks | null>>(new Map());
  private readonly orders = signal<readonly PrepOrder[]>([]);

  readonly tickets = computed(() => {
    if (this.isDirectSale()) return prepTickets(this.orders());
    return deskTickets(this.roomIds().flatMap((id) => this.rooms().get(id) ?? []));
  });

  /** The rooms to be read. */
  private readonly outdated = new Set<string>();
  private timer?: ReturnType<typeof setTimeout>;
  private isOver = false;
  /** The person who opens the board hears why it is empty; later nobody stands there. */
  private isFirst = true;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.isOver = true;
      clearTimeout(this.timer);
    });
    inject(GlobalSocketHandler).joinRestaurantRoom(inject(TokenStorageService).getRest()?._id ?? '');
    const channel = inject(PrimarySocketService);
    const on = (event: string, react: (notice: unknown) => void) =>
      channel.fromEvent(event).pipe(takeUntilDestroyed()).subscribe(react);
    on('connect', () => this.refresh());
    on('order_screen_update', (notice) => this.refresh(textOf(recordOf(notice)?.['saloon_id'])));
    on('desk_update', () => this.isDirectSale() || this.refresh());
    effect(() => {
      this.isDirectSale();
      this.roomIds();
      untracked(() => this.refresh());
    });
  }

  /** One room, or all of them where it is none of them. */
  private refresh(roomId = ''): void {
    const ids = this.roomIds();
    for (const id of ids.includes(roomId) ? [roomId] : ids) this.outdated.add(id);
    void this.read();
  }

  private readonly read = sharedRun(async () => {
    if (this.isOver) return;
    clearTimeout(this.timer);
    const isDirectSale = this.isDirectSale();
    const reads = isDirectSale ? [this.readQueue()] : [...this.outdated].map((id) => this.readRoom(id));
    const failed = (await Promise.all(reads)).includes(false);
    this.isFirst = false;
    if (!this.isOver && (isDirectSale || failed))
      this.timer = setTimeout(() => void this.read(), READ_AGAIN_MS);
  });

  private async readQueue(): Promise<boolean> {
    try {
      const { orders } = await this.queue.listPrepOrders({ silent: !this.isFirst, ownToast: !this.isFirst });
      this.orders.set(orders);
      return true;
    } catch {
      return false;
    }
  }

  private async readRoom(id: string): Promise<boolean> {
    this.outdated.delete(id);
    try {
      const room = await this.saloons.peekSaloon(id, { silent: !this.isFirst, ownToast: true });
      this.rooms.update((rooms) => new Map(rooms).set(id, room));
      return true;
    } catch {
      this.outdated.add(id);
      const failure = 'SALOON.FETCH_DETAIL_FAILED';
      if (this.isFirst) this.toasts.error(this.translations.text(failure), { id: failure });
      return false;
    }
  }
}
