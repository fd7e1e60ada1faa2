import { Injectable, inject } from '@angular/core';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { pendingReceipt } from '../../checkout/pavo/auto-receipt';
import { amountOf, recordOf, textOf } from '../../core/records/server-record';
import { Retries } from '../../core/requests/retries';
import { NoAnswer, silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { TableService } from '../../tables/desks/table.service';

/** A fiscal receipt that a terminal has printed by itself. */
export interface PrintedReceipt {
  readonly sum: number;
  /** How people call it. */
  readonly terminal: string;
}

/** The fiscal receipts of platforms' orders. They stand on their tables, and have to be known when a table goes. */
@Injectable({ providedIn: 'root' })
export class PrintedReceipts {
  private readonly tables = inject(TableService);
  private readonly settings = inject(RestSettingsService);
  private readonly retries = inject(Retries);

  private readonly known = new Map<string, PrintedReceipt>();

  /** Null where there is none, or nobody says so for a minute. */
  async find(deskId = ''): Promise<PrintedReceipt | null> {
    if (!deskId || !this.settings.isPavoEnabled()) return null;
    const found = this.known.get(deskId) ?? this.unsaved(deskId) ?? (await this.onTable(deskId));
    if (found) this.known.set(deskId, found);
    return found;
  }

  /** The same once a terminal that may be printing it has ended. */
  async findAtEnd({ deskId }: OnlineOrder): Promise<PrintedReceipt | null> {
    let found: PrintedReceipt | null = null;
    await this.retries.untilDone(async () => {
      const isPrinting = !!pendingReceipt(deskId);
      found = await this.find(deskId);
      if (!found && isPrinting) throw new NoAnswer({ reason: 'The receipt may be printing' });
    });
    return found;
  }

  /** Printed for this device, while its table does not say so yet. */
  private unsaved(deskId: string): PrintedReceipt | null {
    const { payload, amount, terminal } = pendingReceipt(deskId) ?? {};
    return payload ? this.read({ sum: amount, terminal: recordOf(terminal)?.['sicil_no'] }) : null;
  }

  private async onTable(deskId: string): Promise<PrintedReceipt | null> {
    const desk = await this.retries.untilAnswered(() => this.tables.getTable(deskId, silently));
    return this.read(desk?.fiscal_receipt);
  }

  private read(value: unknown): PrintedReceipt | null {
    const receipt = recordOf(value);
    const number = textOf(receipt?.['terminal']);
    const terminal = this.settings.getPavoTerminals().find(({ sicil_no }) => textOf(sicil_no) === number);
    return receipt && { sum: amountOf(receipt['sum']), terminal: textOf(terminal?.sicil_name) || number };
  }
}
