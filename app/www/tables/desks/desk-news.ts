import { Injectable, inject } from '@angular/core';
import { Desk, DeskStatus } from '../../checks/desk';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { isDemoId } from '../../core/demo/demo-mode';
import { pauseFor } from '../../core/requests/pause-for';
import { Retries } from '../../core/requests/retries';
import { silently } from '../../core/requests/server-calls';
import { thisWindow } from '../../core/session/window-life';
import { LiveDesks } from '../saloons/live-desks';
import { Rival } from './table-lock';
import { TableService } from './table.service';

/** A dead connection is found out by its silence; what was told over it meanwhile is lost. */
const SILENCE_MS = 60_000;
/** So long a till that is awake has to say that it works at a desk. */
const ANSWERS_MS = 1_000;

export type HeldDesk = Pick<Desk, '_id' | 'room_id' | 'locked_by'>;

/** The server has the status, but the other tills cannot be reached. */
export class Unheard extends Error {}

/**
 * What the tills tell each other about the status of desks. `asked` is the moment at which the server had the desk like
 * that: what was heard since then is newer.
 */
@Injectable({ providedIn: 'root' })
export class DeskNews {
  private readonly live = inject(LiveDesks);
  private readonly socket = inject(PrimarySocketService);
  private readonly tables = inject(TableService);
  private readonly retries = inject(Retries);

  /** The desks that are held no longer, and when the others were told: they may not have heard it. */
  private readonly unsure = new Map<string, number>();
  /** By desk: who waits for its holder's word. */
  private readonly questions = new Map<string, (holder: Rival) => void>();

  /** `since` says from when on this till holds the desk. Fails while the others cannot be reached: an event kept until then would arrive as old news. */
  tell(now: Desk, status: number, lockedBy: string, asked: number, since?: number): void {
    const { _id } = now;
    const known = this.live.newsOf(_id);
    // Where the server had another status meanwhile, such as that of a late hold, the others may have read it.
    const isPublic =
      known?.isPublic && now.status === status && known.status === status && known.locked_by === lockedBy;
    if (isPublic || isDemoId(_id) || (known && known.heard > asked)) return;
    if (!this.socket.connected()) {
      this.live.setStatus(_id, status, lockedBy, { written: Promise.resolve() });
      throw new Unheard('The other tills could not be told');
    }
    this.live.setStatus(_id, status, lockedBy);
    this.send(now, status, lockedBy, since);
  }

  canAsk(): boolean {
    return this.socket.connected();
  }

  /**
   * Asks the other tills who has a desk that the server calls held, as if the one who has it said so without a name: tills of
   * the version before object to that, too. Null when nobody answers.
   */
  async whoHas({ _id, room_id, locked_by }: HeldDesk, waitMs = ANSWERS_MS): Promise<Rival | null> {
    if (!this.canAsk()) return null;
    const { promise, resolve } = Promise.withResolvers<Rival>();
    this.questions.set(_id, resolve);
    const notice = { desk_id: _id, saloon_id: room_id, status: DeskStatus.held, locked_by };
    this.socket.emit('desk_status_changed', notice);
    const holder = await Promise.race([promise, pauseFor(waitMs).then(() => null)]);
    if (this.questions.get(_id) === resolve) this.questions.delete(_id);
    return holder;
  }

  /** Somebody may stand at another till with products that are not sent. Who can't be asked may be one of them. */
  async isNobodyAt(desk: HeldDesk): Promise<boolean> {
    return this.canAsk() && !(await this.whoHas(desk));
  }

  holderSaid(deskId: string, holder: Rival): void {
    this.questions.get(deskId)?.(holder);
  }

  sayWhoHas(desk: HeldDesk, since = 0, isPaying = false): void {
    if (!this.canAsk()) throw new Unheard('The other tills could not be told');
    const notice = { desk_id: desk._id, saloon_id: desk.room_id, status: DeskStatus.held };
    const own = { locked_by: desk.locked_by, till: thisWindow, since, is_paying: isPaying };
    this.socket.emit('desk_status_changed', { ...notice, ...own });
  }

  /** For a new connection. Who holds a desk tells so anew by itself. */
  tellAgain(): void {
    for (const deskId of this.unsure.keys())
      void this.retries.untilDone(async () => {
        const { now } = await this.tables.look(deskId, silently);
        const isOver = now && now.status !== DeskStatus.held;
        if (isOver && this.socket.connected()) this.send(now, now.status, now.locked_by);
      });
  }

  /** Others have changed the desk, and have told of it themselves. */
  learn({ _id, status, locked_by }: Desk, asked: number): void {
    const known = this.live.newsOf(_id);
    if (!known || known.heard <= asked) this.live.setStatus(_id, status, locked_by);
  }

  private send({ _id, room_id }: Desk, status: number, lockedBy: string, since?: number): void {
    const now = performance.now();
    for (const [deskId, at] of this.unsure) if (now - at > SILENCE_MS) this.unsure.delete(deskId);
    if (status !== DeskStatus.held) this.unsure.set(_id, now);
    const locked_by = lockedBy || null;
    const notice = { desk_id: _id, saloon_id: room_id, status, locked_by, till: thisWindow, since };
    this.socket.emit('desk_status_changed', notice);
  }
}
