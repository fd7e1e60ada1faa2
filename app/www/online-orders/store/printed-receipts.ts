import { Injectable, inject } from '@angular/core';
import { OnlineOrder } from '../../checks/platforms/online-order';
import { pendingReceipt } from '../../checkout/pavo/auto-receipt';
import { amountOf, recordOf, textOf } from '../../core/records/server-record';
import { Retries } from '../../core/requests/retries';
import { NoAnswer, silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { CheckLogs } from '../../sending/check-logs';
import { ClosedChecks } from '../../sending/closed-checks';
import { TableService } from '../../tables/desks/table.service';

/** A fiscal receipt that a terminal has printed by itself. */
export interface PrintedReceipt {
  readonly sum: number;
  /** How people call it. */
  readonly terminal: string;
}

/** The table is known where its order is. */
export type OrderOnTable = Pick<OnlineOrder, 'notificationId' | 'platform'> &
  Partial<Pick<OnlineOrder, 'deskId'>>;

/** The fiscal receipts of platforms' orders. They stand on their tables, and have to be known when a table goes. */
@Injectable({ providedIn: 'root' })
export class PrintedReceipts {
  private readonly tables = inject(TableService);
  private readonly settings = inject(RestSettingsService);
  private readonly logs = inject(CheckLogs);
  private readonly books = inject(ClosedChecks);
  private readonly retries = inject(Retries);

  /** By order. */
  private readonly known = new Map<string, PrintedReceipt>();

  /** Null where there is none on its table, or nobody says so for a minute. */
  async find(order: OrderOnTable): Promise<PrintedReceipt | null> {
    const { notificationId: id, deskId } = order;
    if (!deskId || !this.settings.isPavoEnabled()) return null;
    const found = this.known.get(id) ?? this.unsaved(deskId) ?? (await this.onTable(id, deskId));
    if (found) this.known.set(id, found);
    return found;
  }

  /** The same once a terminal that may be printing it has ended, also where the order was paid or has changed tables. */
  async findAtEnd(order: OnlineOrder): Promise<PrintedReceipt | null> {
    const { deskId } = order;
    if (!deskId || !this.settings.isPavoEnabled()) return null;
    let found: PrintedReceipt | null = null;
    await this.retries.untilDone(async () => {
      const isPrinting = !!pendingReceipt(deskId);
      found = (await this.find(order)) ?? (await this.whereItWent(order));
      if (!found && isPrinting) throw new NoAnswer({ reason: 'The receipt may be printing' });
    });
    return found;
  }

  /** Printed for this device, while its table does not say so yet. */
  private unsaved(deskId: string): PrintedReceipt | null {
    const { payload, amount, terminal } = pendingReceipt(deskId) ?? {};
    return payload ? this.read({ sum: amount, terminal: recordOf(terminal)?.['sicil_no'] }) : null;
  }

  private async onTable(id: string, deskId: string): Promise<PrintedReceipt | null> {
    const desk = await this.retries.untilAnswered(() => this.tables.getTable(deskId, silently));
    // By now another order may stand there.
    return (textOf(desk?.notification_id) || id) === id ? this.read(desk?.fiscal_receipt) : null;
  }

  /** The log of its table tells. Fails when nobody answers. */
  private async whereItWent({ deskId, acceptedAt, createdAt }: OnlineOrder): Promise<PrintedReceipt | null> {
    const since = Date.parse(acceptedAt || createdAt);
    const log = await this.logs.logAt(deskId);
    const end = log.find(
      ({ kind, isWhole, time }) => time >= since && (kind === 'paid' || (kind === 'moved' && isWhole)),
    );
    if (!end) return null;
    const table = end.to ? await this.tables.getTable(end.to, silently) : null;
    if (table?.fiscal_receipt) return this.read(table.fiscal_receipt);
    const { checkNumber: number } = end;
    const opening = log.find(({ kind, checkNumber }) => kind === 'opened' && checkNumber === number);
    const closed = opening && (await this.books.find({ number, openedAt: opening.time }));
    return this.read(closed?.['fiscal_receipt']);
  }

  private read(value: unknown): PrintedReceipt | null {
    const receipt = recordOf(value);
    const number = textOf(receipt?.['terminal']);
    const terminal = this.settings.getPavoTerminals().find(({ sicil_no }) => textOf(sicil_no) === number);
    return receipt && { sum: amountOf(receipt['sum']), terminal: textOf(terminal?.sicil_name) || number };
  }
}
