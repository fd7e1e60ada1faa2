import { Injectable, inject, signal } from '@angular/core';
import { ServerRecord, listOf, recordOf, textOf } from '../core/records/server-record';
import { whenIdle } from '../core/loading/when-idle';
import { environment } from '../core/requests/environment';
import { ServerCalls, silently } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';

/** A reason that staff choose instead of typing it. */
export interface PresetReason extends ServerRecord {
  _id: string;
  bahane: string;
}

/** Why something is deleted, given away or discounted. */
const lists = { delete: 'delete_reasons', ikram: 'ikram_bahaneler', discount: 'iskonto_bahaneler' } as const;
export type ReasonKind = keyof typeof lists;

/** The reasons that the business has written down. They are read before anybody is asked for one. */
@Injectable({ providedIn: 'root' })
export class PresetReasons {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly known = signal<Partial<Record<string, readonly PresetReason[]>>>({});

  /** Null as long as the server has not told. */
  of(kind: ReasonKind): readonly PresetReason[] | null {
    return this.known()[this.storage.getRestId() + kind] ?? null;
  }

  /** In the background, each between two taps; without an answer those known so far stay. */
  loadAll(): void {
    for (const kind of Object.keys(lists) as ReasonKind[])
      whenIdle(() => void this.load(kind).catch(() => undefined));
  }

  /** Fails when the server does not tell. */
  async load(kind: ReasonKind): Promise<void> {
    const rest_id = this.storage.getRestId();
    if (!rest_id) return;
    const url = environment[`${lists[kind]}_url`];
    const reasons = await this.calls.get(url, { rest_id }, readReasons, silently);
    this.known.update((known) => ({ ...known, [rest_id + kind]: reasons }));
  }
}

const readReasons = (data: unknown): PresetReason[] =>
  listOf(recordOf(data)?.['items']).map((value) => {
    const record = recordOf(value) ?? {};
    return { ...record, _id: textOf(record['_id']), bahane: textOf(record['bahane']) };
  });
