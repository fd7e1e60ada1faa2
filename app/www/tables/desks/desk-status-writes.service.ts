import { Injectable, inject } from '@angular/core';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { environment } from '../../core/requests/environment';
import { LiveDesks } from '../saloons/live-desks.service';
import { REFRESH_TIMEOUT_MS, TableCalls } from '../table-calls.service';
import { Desk } from './desk';
import { TableService } from './table.service';

/** Changes the status of desks: on this screen at once, then on the server, then on the other tills. */
@Injectable({ providedIn: 'root' })
export class DeskStatusWrites {
  private readonly calls = inject(TableCalls);
  private readonly live = inject(LiveDesks);
  private readonly socket = inject(PrimarySocketService);
  private readonly tables = inject(TableService);

  /** The last write of each desk that has not ended. */
  private readonly underWay = new Map<string, Promise<unknown>>();
  /** Desks of whose change the other tills have not heard. */
  private readonly untold = new Set<string>();

  /**
   * Fails when the server did not take the status; the screen keeps it all the same. The writes of one desk go out
   * one after another: a slow one must not undo what followed it.
   */
  write(desk: Desk, status: number, lockedBy = '', { ownToast = false } = {}): Promise<void> {
    const before = this.underWay.get(desk._id);
    const save = () => this.save(desk, status, lockedBy, ownToast);
    const written = before ? before.then(save) : save();
    const ended = written.catch(() => undefined);
    this.underWay.set(desk._id, ended);
    void ended.then(() => {
      if (this.underWay.get(desk._id) === ended) this.underWay.delete(desk._id);
    });
    this.live.setStatus(desk._id, status, lockedBy, ended);
    return written.then(() => this.tell(desk, status, lockedBy));
  }

  /** The channel is up again. Others may have worked on the desks meanwhile, so what counts is the status by now. */
  async connected(): Promise<void> {
    const deskIds = [...this.untold];
    this.untold.clear();
    for (const deskId of deskIds) {
      const desk = await this.tables.getTable(deskId, { silent: true }).catch(() => null);
      if (desk) this.tell(desk, desk.status, desk.locked_by);
    }
  }

  private async save(desk: Desk, status: number, lockedBy: string, ownToast: boolean): Promise<void> {
    const { _id, name, room_id, temp } = desk;
    const rest = this.calls.restId();
    const locked_by = lockedBy || null;
    const table = { _id, name, status, rest, rest_id: rest, room_id, temp, locked_by };
    const body = { rest_id: rest, saloon_id: room_id, table };
    await this.calls.change(environment.save_table_url, body, 'Desk status update failed', {
      silent: true,
      ownToast,
      timeoutMs: REFRESH_TIMEOUT_MS,
    });
  }

  private tell({ _id, room_id }: Desk, status: number, lockedBy: string): void {
    // An event kept until the channel is up would arrive as old news.
    if (!this.socket.connected()) this.untold.add(_id);
    else
      this.socket.emit('desk_status_changed', {
        desk_id: _id,
        saloon_id: room_id,
        status,
        locked_by: lockedBy || null,
      });
  }
}
