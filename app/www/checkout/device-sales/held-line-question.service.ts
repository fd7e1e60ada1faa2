import { Injectable, inject } from '@angular/core';
import { silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { HeldLinesComponent } from '../../sending/held-lines.component';
import { KitchenTickets } from '../../sending/kitchen-tickets.service';
import { Dialogs } from '../../shell/window/dialogs.service';
import { TableService } from '../../tables/desks/table.service';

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
  /** Desks about which nobody wanted to say anything. */
  private readonly rested = new Set<string>();

  /** One question at a time. `isPaying` names the tables whose payment may still come. */
  async ask(isPaying: (deskId: string) => boolean): Promise<void> {
    if (this.isAsking || !this.storage.getPersonnel()) return;
    const isLeft = (id: string) => this.tables.getSelectedTable()?._id !== id && !isPaying(id);
    const [deskId, count = 0] =
      [...this.tickets.heldLines()].find(([id]) => isLeft(id) && !this.rested.has(id)) ?? [];
    const desk = deskId && (await this.tables.getTable(deskId, silently).catch(() => null));
    if (!desk || !isLeft(desk._id) || this.isAsking) return;
    this.isAsking = true;
    const shallStart = await this.dialogs.open(HeldLinesComponent, { deskName: desk.name, count });
    this.isAsking = false;
    if (shallStart) void this.tickets.release(desk);
    else if (shallStart === false) this.tickets.dropHeld(desk._id);
    else this.rested.add(desk._id);
  }
}
