import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { idsOnCheck } from '../../basket/saved-lines';
import { Adisyon } from '../../checks/adisyon';
import { countOf } from '../../checks/line-flags';
import { EventsApiService } from '../../core/events/events-api.service';
import { formatAppNumber } from '../../core/formats/app-number';
import { ServerRecord, listOf, recordOf, textOf } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { DeviceSale } from '../device-sales/device-sale';

/** Tills write an order into the log a moment after the server has it. */
const LOG_DELAY_MS = 1_500;

/** In the details of a sale: every line that the check had when the payment left. */
const KNOWN_LINES = 'known_lines';

/**
 * The server frees a table with all that stands on it by then. What was ordered while the guest paid has gone unpaid, and
 * only the log still has it.
 */
@Injectable({ providedIn: 'root' })
export class ClosedLines {
  private readonly events = inject(EventsApiService);
  private readonly toasts = inject(OrderToasts);

  /** What has to be stored with a sale for that. */
  before(check: Adisyon): ServerRecord {
    return { [KNOWN_LINES]: idsOnCheck(check) };
  }

  /** Names in a toast what nobody has paid for. */
  async nameUnpaid({ deskName, adisyon, details }: DeviceSale): Promise<void> {
    const known = new Set(listOf(details[KNOWN_LINES]).map(textOf));
    const { adisyonNumber } = this.events.resolveAdisyonNumbers({ adisyon });
    if (!known.size || !adisyonNumber) return;
    await pauseFor(LOG_DELAY_MS);
    try {
      const { items } = await this.events.fetchByAdisyon(adisyonNumber, { action: 'desk.add_item' });
      const ordered = items.flatMap(({ data }) => listOf(recordOf(data)?.['items']).map(recordOf));
      const unpaid = ordered
        .filter((line) => line !== null)
        .filter((line) => !known.has(textOf(line['unique_id'])));
      if (unpaid.length)
        this.toasts.always.warning(
          'ORDERS_V2.CREATE_PAGE_HC.CLOSED_WITH_MORE',
          { desk: deskName, items: unpaid.map(nameOf).join(', ') },
          { duration: Infinity },
        );
    } catch (error) {
      console.warn('Nobody knows what else was closed at', deskName, error);
    }
  }
}

function nameOf(line: ServerRecord): string {
  const count = countOf(line);
  return count === 1 ? textOf(line['name']) : `${formatAppNumber(count)} × ${textOf(line['name'])}`;
}
