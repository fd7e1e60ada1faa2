import { inject } from '@angular/core';
import { Duties } from '../../core/duties/duties';
import { DutyShelf } from '../../core/duties/duty-shelf';
import { ServerRecord, listOf, recordOf, textOf } from '../../core/records/server-record';
import type { StoredPayment } from './stored-payment';

/** The payments that this window looks after. */
export const paymentShelf = (): DutyShelf<StoredPayment> =>
  inject(Duties).of('payment', readPayment, { mayUseReserve: true });

/** Without its device nobody can ask about a sale. */
function readPayment(stored: ServerRecord): StoredPayment | null {
  const isWhole = textOf(stored['id']) && recordOf(stored['terminal']) && recordOf(stored['state']);
  return isWhole ? ({ ...stored, lines: listOf(stored['lines']) } as unknown as StoredPayment) : null;
}
