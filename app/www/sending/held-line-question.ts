import { Injectable, inject } from '@angular/core';
import { silently } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { HeldTablesComponent, HeldTable } from './held-tables.component';
import { KitchenTickets } from './kitchen-tickets';
import { Dialogs } from '../shell/window/dialogs';
import { TableService } from '../tables/desks/table.service';

/** Whoever puts the question aside is left alone for so long. */
const REST_MS = 120_000;

/**
 * The kitchen waits for the money of a table. Where nobody paid, and whoever was there has left before the device had
 * answered, somebody has to say whether it shall start.
 */
@Injectable({ providedIn: 'root' })
export class HeldLineQuestion {
  private readonly tickets = inject(KitchenTickets);
  private readonly tables = inject(TableService);
  private readonly storage = inject(TokenStorageService);
  private readonly dialogs = inject(Dialogs);

  private isAsking = false;
  /** Until when nobody is asked again, by desk. */
  private readonly rested = new Map<string, number>();

  /** One question at a time, about all that are due. `isPaying` names the tables whose payment may still come. */
  async ask(isPaying: (deskId: string) => boolean): Promise<void> {
    if (this.isAsking) return;
    this.isAsking = true;
    // The till may be locked while a table is read.
    const isDue = (id: string) =>
      !!this.storage.getPersonnel() &&
      this.tables.getSelectedTable()?._id !== id &&
      !isPaying(id) &&
      performance.now() >= (this.rested.get(id) ?? 0);
    try {
      const due = [...this.tickets.heldLines().keys()].filter(isDue);
      const tables = await Promise.all(due.map((id) => this.read(id)));
      // A table that can't be read keeps no other kitchen waiting.
      const known = tables.filter((table) => table !== null && isDue(table.id)) as HeldTable[];
      known.sort((a, b) => a.since - b.since);
      if (known.length) await this.askAbout(known);
    } finally {
      this.isAsking = false;
    }
  }

  private async askAbout(tables: readonly HeldTable[]): Promise<void> {
    const left = new Set(tables.map(({ id }) => id));
    const decide = (id: string, shallStart: boolean) => {
      left.delete(id);
      this.tickets.decide(id, shallStart);
    };
    await this.dialogs.open(HeldTablesComponent, { tables, decide });
    // The window may have gone with the screen below it, and nobody has read it.
    for (const id of left) this.rested.set(id, performance.now() + REST_MS);
  }

  /** Null when nobody answers. A table that was made for the moment may be gone while its guests still wait for food. */
  private async read(id: string): Promise<HeldTable | null> {
    try {
      const now = await this.tables.getTable(id, silently);
      const held = this.tickets.heldAt(id);
      return held.dishes ? { id, ...held, name: now?.name ?? held.name } : null;
    } catch {
      return null;
    }
  }
}
