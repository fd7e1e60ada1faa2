/*
 * Sends a desk's discounts, meal rights and exemptions to the server and finds out whether each
 * change took effect. The public methods start their request through post or delete and hand the
 * promise to change, along with a test that recognises the change on a check. Where the request
 * fails with anything but a refusal, change reads the desk again and lets that test decide.
 * Nothing is remembered between calls.
 */
import { Injectable, inject } from '@angular/core';
import { Adisyon } from '../checks/adisyon';
import { Desk } from '../checks/desk';
import {
  DiscountIntent,
  Exemption,
  isExempt,
  isInForce,
  readDiscount,
  savedDiscount,
} from '../checks/discount';
import {
  DiscountContext,
  discountApplyPayload,
  persistedDiplomatikDiscount,
} from '../checks/discount-requests';
import { ServerRecord, listOf, recordOf } from '../core/records/server-record';
import { environment } from '../core/requests/environment';
import { NoAnswer, Refusal, ServerCalls, silently } from '../core/requests/server-calls';
import { TableService } from '../tables/desks/table.service';

export type Failure = Refusal | NoAnswer;

const exemptionUrl = environment.exemptions_url;

/** Puts discounts and exemptions on a check and takes them off. Each call gives null once the server has done it. */
@Injectable({ providedIn: 'root' })
export class DiscountApiService {
  private readonly calls = inject(ServerCalls);
  private readonly tables = inject(TableService);

  applyDiscount(desk: Desk, intent: DiscountIntent, context: DiscountContext): Promise<Failure | null> {
    const body = discountApplyPayload(desk._id, intent, context);
    return this.change(desk, this.post(environment.apply_discount_url, body), (check) => {
      const saved = savedDiscount(check);
      // What was just sent is laid over the check as read now and goes through savedDiscount too,
      // so both totals are worked out in the same way before they are compared.
      const { fixedTotal } = savedDiscount({ ...check, discount: readDiscount(body) });
      // The same amount with another new total is the discount of before.
      return isInForce(intent, saved) && saved.fixedTotal === fixedTotal;
    });
  }

  /** Sums up what people's meal rights take off; `right` is the one that is new. The check has each of them once. */
  applyMealRight(
    desk: Desk,
    intent: DiscountIntent,
    context: DiscountContext,
    right: ServerRecord,
  ): Promise<Failure | null> {
    const body = { ...discountApplyPayload(desk._id, intent, context), kampo_hak: right };
    // The sum is not compared here: the request_id of the new right, found in the check's list, is
    // the proof.
    return this.change(desk, this.post(environment.apply_discount_url, body), ({ discount }) =>
      listOf(discount?.['kampo']).some((one) => recordOf(one)?.['request_id'] === right['request_id']),
    );
  }

  clearDiscount(desk: Desk): Promise<Failure | null> {
    return this.change(desk, this.delete(environment.apply_discount_url, desk), (check) => !check.discount);
  }

  applyTevkifatDiplomatik(desk: Desk, exemption: Exemption, staff: string): Promise<Failure | null> {
    const body = { desk_id: desk._id, ...persistedDiplomatikDiscount(exemption, staff) };
    const isThere = (check: Adisyon) => check.diplomatik_discount?.type === exemption.type;
    return this.change(desk, this.post(exemptionUrl, body), isThere);
  }

  clearTevkifatDiplomatik(desk: Desk): Promise<Failure | null> {
    return this.change(desk, this.delete(exemptionUrl, desk), (check) => !isExempt(check));
  }

  /** A change that nobody has confirmed may have happened all the same. */
  private async change(
    desk: Desk,
    request: Promise<void>,
    hasHappened: (check: Adisyon) => boolean,
  ): Promise<Failure | null> {
    try {
      await request;
      return null;
    } catch (error) {
      // A refusal is a definite answer, so the desk is not read again.
      if (error instanceof Refusal) return error;
      // If this reading fails too, nothing is proved and the first error goes back to the caller.
      // If the connection broke after the server had saved, the reading shows the change and the
      // result is null.
      const now = await this.tables.getTable(desk._id, silently).catch(() => null);
      return now && hasHappened(now.adisyon) ? null : (error as NoAnswer);
    }
  }

  private post(url: string, body: object): Promise<void> {
    return this.calls.post(url, body, nothing, { ownToast: true });
  }

  private delete(url: string, desk: Desk): Promise<void> {
    const address = `${url}?desk_id=${encodeURIComponent(desk._id)}`;
    return this.calls.delete(address, {}, nothing, { ownToast: true });
  }
}

/**
 * Drops the answer's content: to change, only success or failure counts.
 */
const nothing = (): void => undefined;
