import { Injectable, inject } from '@angular/core';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { environment } from '../../core/requests/environment';
import { Refusal, ServerCalls } from '../../core/requests/server-calls';
import { LiveDesks } from '../saloons/live-desks';
import { Desk, DeskStatus } from '../../checks/desk';
import { TableService } from './table.service';

/** A request may get lost while the channel stays up; after a longer drop-out the channel's return is the sign. */
const RETRY_MS = 1000;

/** A status on its way: the desk as this till knew it before, and what it becomes. */
interface Change {
  desk: Desk;
  before: Desk | null;
  status: number;
  lockedBy: string;
}

/** Changes the status of desks: on this screen at once, then on the server, then on the other tills. */
@Injectable({ providedIn: 'root' })
export class DeskStatusWrites {
  private readonly calls = inject(ServerCalls);
  private readonly live = inject(LiveDesks);
  private readonly socket = inject(PrimarySocketService);
  private readonly tables = inject(TableService);

  /** The last write of each desk that has not ended. */
  private readonly underWay = new Map<string, Promise<unknown>>();
  /** By desk: the last change that the server did not get, or null when only the other tills have not heard. */
  private readonly missed = new Map<string, Change | null>();

  /**
   * Fails when the server did not take the status; the screen keeps it all the same. The writes of one desk go out
   * one after another: a slow one must not undo what followed it.
   */
  write(desk: Desk, status: number, lockedBy = '', { ownToast = false } = {}): Promise<void> {
    const change = { desk, before: this.live.find(desk._id), status, lockedBy };
    const previous = this.underWay.get(desk._id);
    const save = () => this.save(change, ownToast);
    const written = previous ? previous.then(save) : save();
    const ended = written.catch(() => undefined);
    this.underWay.set(desk._id, ended);
    void ended.then(() => {
      if (this.underWay.get(desk._id) === ended) this.underWay.delete(desk._id);
    });
    this.live.setStatus(desk._id, status, lockedBy, ended);
    return written;
  }

  /** The server or the channel is in reach again. Others may have worked on the desks meanwhile. */
  async catchUp(): Promise<void> {
    for (const [deskId, change] of [...this.missed]) {
      const now = await this.tables.getTable(deskId, { silent: true }).catch(() => undefined);
      if (now === undefined || this.missed.get(deskId) !== change) continue;
      this.missed.delete(deskId);
      if (now && change && this.isDue(change, now))
        await this.write(change.desk, change.status, change.lockedBy).catch(() => undefined); // Until the next time.
      else if (now) this.tell(now, now.status, now.locked_by);
    }
  }

  /** Nobody has changed the desk's status since, and who took the desk still has it open. */
  private isDue({ desk, before, status }: Change, now: Desk): boolean {
    if (status === DeskStatus.held && this.tables.getSelectedTable()?._id !== desk._id) return false;
    const isSameHolder = now.status !== DeskStatus.held || now.locked_by === before?.locked_by;
    return now.status === before?.status && isSameHolder;
  }

  private async save(change: Change, ownToast: boolean): Promise<void> {
    const { status, lockedBy } = change;
    // Somebody may have renamed the desk since it was opened here.
    const desk = this.live.find(change.desk._id) ?? change.desk;
    const { _id, name, room_id, temp } = desk;
    const rest = this.calls.restId();
    const table = { _id, name, status, rest, rest_id: rest, room_id, temp, locked_by: lockedBy || null };
    const body = { rest_id: rest, saloon_id: room_id, table };
    this.missed.delete(_id);
    try {
      await this.calls.post(environment.save_table_url, body, () => undefined, { silent: true, ownToast });
    } catch (error) {
      // Who was told of the failure decides what to do.
      if (!ownToast && !(error instanceof Refusal)) {
        this.missed.set(_id, change);
        setTimeout(() => void this.catchUp(), RETRY_MS);
      }
      throw error;
    }
    this.tell(desk, status, lockedBy);
  }

  private tell({ _id, room_id }: Desk, status: number, lockedBy: string): void {
    // An event kept until the channel is up would arrive as old news.
    if (!this.socket.connected()) this.missed.set(_id, null);
    else
      this.socket.emit('desk_status_changed', {
        desk_id: _id,
        saloon_id: room_id,
        status,
        locked_by: lockedBy || null,
      });
  }
}
