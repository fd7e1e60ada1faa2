import { Injectable, inject } from '@angular/core';
import { Desk } from '../../checks/desk';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { isDemoId } from '../../core/demo/demo-mode';
import { thisWindow } from '../../core/session/window-life';
import { LiveDesks } from '../saloons/live-desks';

/**
 * What the tills tell each other about the status of desks. `asked` is the moment at which the server had the desk like
 * that: what was heard since then is newer.
 */
@Injectable({ providedIn: 'root' })
export class DeskNews {
  private readonly live = inject(LiveDesks);
  private readonly socket = inject(PrimarySocketService);

  /** Fails while the others cannot be reached: an event kept until then would arrive as old news. */
  tell({ _id, room_id }: Desk, status: number, lockedBy: string, asked: number): void {
    const known = this.live.newsOf(_id);
    const isPublic = known?.isPublic && known.status === status && known.locked_by === lockedBy;
    if (isPublic || isDemoId(_id) || (known && known.heard > asked)) return;
    if (!this.socket.connected()) {
      this.live.setStatus(_id, status, lockedBy, Promise.resolve());
      throw new Error('The other tills could not be told');
    }
    this.live.setStatus(_id, status, lockedBy);
    const locked_by = lockedBy || null;
    const notice = { desk_id: _id, saloon_id: room_id, status, locked_by, till: thisWindow };
    this.socket.emit('desk_status_changed', notice);
  }

  /** Others have changed the desk, and have told of it themselves. */
  learn({ _id, status, locked_by }: Desk, asked: number): void {
    const known = this.live.newsOf(_id);
    if (!known || known.heard <= asked) this.live.setStatus(_id, status, locked_by);
  }
}
