import { Injectable, inject } from '@angular/core';
import { Desk, readDesk } from '../../checks/desk';
import { silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { HeldLinesComponent } from '../../sending/held-lines.component';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';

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

  /** One question at a time. `isPaying` names the tables whose payment may still come. */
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
      // A table that can't be read keeps no other kitchen waiting.
      for (const [deskId, count] of this.tickets.heldLines()) {
        const desk = isDue(deskId) && (await this.read(deskId));
        if (desk && isDue(deskId)) return await this.askAbout(desk, count);
      }
    } finally {
      this.isAsking = false;
    }
  }

  private async askAbout(desk: Desk, count: number): Promise<void> {
    const shallStart = await this.dialogs.open(HeldLinesComponent, { deskName: desk.name, count });
    if (shallStart !== null) this.tickets.decide(desk._id, shallStart);
    // The window may have gone with the screen below it, and nobody has read it.
    else this.rested.set(desk._id, performance.now() + REST_MS);
  }

  /** Null when nobody answers. A table that was made for the moment may be gone while its guests still wait for food. */
  private async read(deskId: string): Promise<Desk | null> {
    try {
      const now = await this.tables.getTable(deskId, silently);
      return now ?? readDesk({ _id: deskId, name: this.tickets.deskNameOfHeld(deskId) });
    } catch {
      return null;
    }
  }
}
