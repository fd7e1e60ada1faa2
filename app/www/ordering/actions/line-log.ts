import { Injectable, inject } from '@angular/core';
import { Desk } from '../../checks/desk';
import { LineRecord } from '../../checks/line-record';
import { EventsApiService } from '../../core/events/events-api.service';
import { ServerRecord, textOf } from '../../core/records/server-record';

/** Writes down who changed what was ordered: the owner reads it when money is missing. */
@Injectable({ providedIn: 'root' })
export class LineLog {
  private readonly events = inject(EventsApiService);

  /** `items` are the lines that the entry is about, or those of the check. */
  track(action: string, desk: Desk, items: readonly unknown[], data: ServerRecord): void {
    const user = this.events.resolveUserName();
    this.events.trackDesk(action, desk, { items, user, ...data }, user);
  }

  /** A line as the log knows it. */
  lineOf(line: LineRecord, { adisyon }: Desk): ServerRecord {
    const id = textOf(line['unique_id']);
    return {
      _id: line['_id'],
      name: line['name'],
      unique_id: id,
      user: this.events.resolveUserName(),
      merged: adisyon.merged,
      unique_ids: id ? [id] : [],
      _created_at: new Date().toISOString(),
    };
  }
}
