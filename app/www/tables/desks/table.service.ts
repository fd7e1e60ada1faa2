import { Injectable, WritableSignal, computed, inject, linkedSignal, signal } from '@angular/core';
import { Adisyon, patchAdisyon } from '../../checks/adisyon';
import { Desk, readDesk, withOrder } from '../../checks/desk';
import { sameRecord } from '../../core/records/same-record';
import { Changes, recordsOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { CallOptions, NoAnswer, ServerCalls, aboutMoney } from '../../core/requests/server-calls';
import { orNone } from '../../core/requests/server-failures';
import { LiveDesk, LiveDesks } from '../saloons/live-desks';
import { readSaloonWithDesks } from '../saloons/saloon';
import { knownOrder, withKnownOrder } from './known-order';
import { PLATFORM_DESKS } from './platform-desks';

/** The desk that is open on this till. */
@Injectable({ providedIn: 'root' })
export class TableService {
  private readonly calls = inject(ServerCalls);
  private readonly live = inject(LiveDesks);
  private readonly platforms = inject(PLATFORM_DESKS);

  private readonly open = signal<LiveDesk | null>(null);
  private readonly visits = signal(0);
  /** Counts what is being opened and left, so that a slow answer opens nothing that somebody has turned away from. */
  private turns = 0;

  /**
   * Changes with every opening and leaving, also when the same desk opens for the next guests, and never when it is
   * only read again. What belongs to one visit is declared with `ofVisit`.
   */
  readonly visit = this.visits.asReadonly();

  /** The guests who were counted here; the server learns of them with the first order. */
  private readonly guests = linkedSignal<number, Partial<Adisyon>>({
    source: this.visits,
    computation: () => ({}),
  });

  private readonly order = computed(
    () => {
      const desk = this.open()?.now();
      return desk ? knownOrder(desk, this.platforms) : null;
    },
    { equal: sameRecord },
  );

  readonly selectedTable = computed(() => {
    const now = this.open()?.now();
    if (!now) return null;
    const desk = withOrder(now, this.order());
    return desk.adisyon.kuver ? desk : { ...desk, adisyon: { ...desk.adisyon, ...this.guests() } };
  });

  /** When the question left whose answer the lines of the open desk are. */
  readonly linesAsked = computed(() => this.open()?.linesAsked() ?? 0);

  /** The guests were counted here, and the server does not know of them. */
  readonly hasNewGuests = computed(() => !this.open()?.now().adisyon.kuver && !!this.guests().kuver);

  getSelectedTable(): Desk | null {
    return this.selectedTable();
  }

  /** Null when the server has no such desk. Whoever shows the desk follows the answer. */
  async getTable(deskId: string, options: CallOptions = {}): Promise<Desk | null> {
    if (!deskId) throw new Error('Desk id not found');
    const { now, asked } = await this.look(deskId, options);
    const desk = now && this.live.merge(now, asked);
    return desk && withKnownOrder(desk, this.platforms);
  }

  /**
   * The server's own record, whatever this till has heard or done since, and the moment when the question left. It
   * changes nothing on the screen.
   */
  async look(deskId: string, options: CallOptions): Promise<{ now: Desk | null; asked: number }> {
    const asked = this.live.ask();
    const params = { desk_id: deskId };
    const reading = this.calls.get(environment.get_desk_url, params, (data) => readDesk(data), options);
    try {
      return { now: await orNone(reading), asked };
    } catch (error) {
      const isGone = options.needsWords && error instanceof NoAnswer && error.wasRefused;
      if (isGone && (await this.isInNoRoom(deskId))) return { now: null, asked };
      throw error;
    }
  }

  /** Where money or somebody's place hangs on it, a refusal without words is no witness: the rooms are, all of them. */
  private async isInNoRoom(deskId: string): Promise<boolean> {
    return (await this.everyDesk()).every(({ _id }) => _id !== deskId);
  }

  /** Of all rooms, as the server has them now; some rooms bring only the totals of their checks. Fails when one can't be read. */
  async everyDesk(): Promise<readonly Desk[]> {
    const read = (data: unknown) => recordsOf(data).map(({ _id }) => textOf(_id));
    const rooms = await this.calls.get(
      environment.get_saloons_url,
      { rest_id: this.calls.restId() },
      read,
      aboutMoney,
    );
    const all = await Promise.all(
      rooms.map((saloon_id) =>
        this.calls.get(environment.get_saloon_url, { saloon_id }, readSaloonWithDesks, aboutMoney),
      ),
    );
    return all.flatMap((room) => {
      if (!room) throw new NoAnswer({ reason: 'A room could not be read' });
      return room.desks;
    });
  }

  /** Reads a desk and opens it on this till, unless something else was opened or left meanwhile. */
  async setSelectedTable(deskId: string, options?: { ownToast: boolean }): Promise<Desk | null> {
    const turn = ++this.turns;
    const asked = this.live.ask();
    const desk = await this.getTable(deskId, options);
    if (desk && turn === this.turns) this.enter(this.live.follow(desk, asked));
    return desk;
  }

  /** Reads the open desk anew. */
  async refreshSelectedTable(options?: { silent?: boolean; ownToast?: boolean }): Promise<Desk | null> {
    const desk = this.open();
    return desk && this.getTable(desk._id, options);
  }

  /** Changes the check of the open desk on this till only. */
  patchSelectedTableAdisyon(patch: Changes<Adisyon>): void {
    const desk = this.selectedTable();
    if (!desk) return;
    const adisyon = patchAdisyon(desk.adisyon, patch);
    this.guests.set({ kuver: adisyon.kuver, kuver_detay: adisyon.kuver_detay });
    this.live.patch(desk._id, { adisyon });
  }

  clearSelectedTable(): void {
    this.turns++;
    if (this.open()) this.enter(null);
    this.live.unfollow();
  }

  private enter(desk: LiveDesk | null): void {
    this.open.set(desk);
    this.visits.update((visit) => visit + 1);
  }
}

/** State that belongs to one visit of a desk and begins anew with the next. To be called where services are injected. */
export function ofVisit<T>(initial: T): WritableSignal<T> {
  return linkedSignal({ source: inject(TableService).visit, computation: () => initial });
}
