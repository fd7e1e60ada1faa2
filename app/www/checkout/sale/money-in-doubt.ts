import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { Fate, followWrite } from '../../core/requests/follow-write';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { PosPaying } from './pos-paying';
import { SaleGuard, SalePermit } from './sale-guard';

interface Sent<T> {
  desk: Pick<Desk, '_id' | 'name'>;
  /** Null for what an earlier page has sent: that is in doubt from the start. */
  write: Promise<T> | null;
  look: () => Promise<boolean>;
  /** Nobody stands at the till, and people hear nothing of it. */
  isSilent?: boolean;
  /** Takes back what was said of an earlier try: beside a payment in doubt, it reads as if this one were not recorded. */
  takeBack?: () => void;
}

/** Waits for money of which nobody knows yet whether it was booked, and tells people for as long as that lasts. */
@Injectable({ providedIn: 'root' })
export class MoneyInDoubt {
  private readonly guard = inject(SaleGuard);
  private readonly posPaying = inject(PosPaying);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(OrderToasts);

  /** Ends when it is known what became of the payment; "dropped" leaves that to the next session. */
  async follow<T>(
    permit: SalePermit,
    { desk, write, look, isSilent, takeBack }: Sent<T>,
  ): Promise<{ end: Fate<T>; isLate: boolean }> {
    const here = this.inThisSession(look);
    const { fate, firstWord } = followWrite(write, here.look, { signal: here.signal });
    const isLate = !write || !(await firstWord);
    if (isLate) {
      this.guard.enterPhase(permit, 'unknown');
      if (isSilent) void this.posPaying.during(desk._id, () => fate);
      else {
        takeBack?.();
        this.say(desk);
      }
    }
    const end = await fate;
    this.end(desk);
    return { end, isLate };
  }

  /** Also for whoever wants to pay meanwhile. It stays no longer than what `SaleGuard` has running for the desk or debt. */
  say(desk: Pick<Desk, '_id' | 'name'>): void {
    const options = { id: toastOf(desk), duration: Infinity };
    const isMoving = this.guard.phaseOf(desk._id) === 'moving';
    const text = isMoving ? 'ORDERS_V2.ALERTS.MOVE_IN_DOUBT' : 'PAY_TOAST.IN_DOUBT';
    this.toasts.always.info(text, { desk: desk.name }, options);
    void this.guard.untilFree(desk._id).then(() => this.end(desk));
  }

  /** It is known what became of the payment. */
  end(desk: Pick<Desk, '_id'>): void {
    this.toasts.dismiss(toastOf(desk));
  }

  /** The next session may be another business's, which knows no such desk. */
  private inThisSession(look: () => Promise<boolean>) {
    const { session } = this.storage;
    const end = new AbortController();
    const lookHere = async () => {
      if (session === this.storage.session) return look();
      end.abort();
      throw new Error('The session of this payment is over');
    };
    return { look: lookHere, signal: end.signal };
  }
}

const toastOf = ({ _id }: Pick<Desk, '_id'>): string => `payment-${_id}`;
