import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { CheckIdentity, checkIdentity, sameCheck } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { newId } from '../../core/records/new-id';
import { Retries } from '../../core/requests/retries';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { ToastOptions } from '../../core/toasts/toasts';
import { paidDesk } from './booking-witness';
import { CheckHistory } from './check-history';
import { CheckWhereabouts } from './check-whereabouts';
import { sumOfCounts } from './owed-at-end';

const FIRST_PAUSE_MS = 10_000;
/** The books may be long, and some checks never get there. */
const LONGEST_PAUSE_MS = 3_600_000;

/**
 * Messages that hold until a check is paid, such as that its money was not recorded and can be taken again. Each belongs to its
 * check, wherever the guests sit by now, and goes by itself once that is paid, here or at another till. Where the table had no
 * check yet, it goes with the next payment there.
 */
@Injectable({ providedIn: 'root' })
export class UnpaidNotices {
  private readonly whereabouts = inject(CheckWhereabouts);
  private readonly history = inject(CheckHistory);
  private readonly retries = inject(Retries);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);

  private readonly told = new Map<string, Notice>();

  /**
   * `show` shows the message with these options, and once more when the guests have changed tables. `lines` are those that were
   * to be paid alone: other guests' portions leave the message. It takes the place of an earlier one about the same.
   */
  say(desk: Desk, show: Notice['show'], lines: readonly string[] = []): void {
    this.paid({ deskId: desk._id, check: checkIdentity(desk) }, lines);
    this.tell({ desk, show, lines });
  }

  /**
   * A payment could not begin, and whoever has the money in hand may think that it is in the books. What people were told of
   * an earlier payment stays.
   */
  sayNotBegun(desk: Desk, lines: readonly string[] = [], text = 'PAY_TOAST.UNREACHED'): void {
    const about = { deskId: desk._id, check: checkIdentity(desk) };
    if (hasNoCheck(desk)) this.paymentBegins(desk);
    else this.takeBack(about, lines, ({ hasNotBegun }) => !!hasNotBegun);
    const words = { desk: desk.name.trim() };
    const show = (options: ToastOptions) => this.toasts.always.warning(text, words, options);
    this.tell({ desk, show, lines, hasNotBegun: true });
  }

  /** The server has written the money down, and yet something on the check is left to pay. */
  sayNotClosed(desk: Desk): void {
    const name = desk.name.trim();
    const key = name ? 'DESK_PAID_NOT_CLOSED_NAMED' : 'DESK_PAID_NOT_CLOSED';
    const text = `NOTIFICATIONS.GLOBAL_SOCKET.${key}`;
    this.say(desk, (options) => this.toasts.always.warning(text, { name }, options));
  }

  /** All of a check was paid, or these lines alone, or perhaps: then people read of that. */
  paid(about: Paid, lines: readonly string[] = []): void {
    this.takeBack(about, lines, () => true);
  }

  /** From now on its own messages tell what becomes of the money. */
  paymentBegins({ _id }: Desk): void {
    for (const [id, { desk }] of this.told) if (desk._id === _id && hasNoCheck(desk)) this.end(id);
  }

  private tell(about: Omit<Notice, 'restId'>): void {
    const notice = { ...about, restId: this.storage.getRestId() };
    const id = `unpaid-${newId()}`;
    this.told.set(id, notice);
    this.show(id, notice);
    void this.follow(id, notice);
  }

  private takeBack(
    { deskId, check }: Paid,
    lines: readonly string[],
    isMeant: (notice: Notice) => boolean,
  ): void {
    for (const [id, notice] of this.told) {
      if (!isMeant(notice)) continue;
      const of = checkIdentity(notice.desk);
      if (of && check ? !sameCheck(of, check) : notice.desk._id !== deskId) continue;
      const isForAll = !lines.length;
      if (!isForAll && !notice.lines.length) continue;
      notice.lines = without(notice.lines, lines);
      if (isForAll || !notice.lines.length) this.end(id);
    }
  }

  private end(id: string): void {
    this.told.delete(id);
    this.toasts.dismiss(id);
  }

  private show(id: string, { show }: Notice, now?: Desk): void {
    const description = now && this.translations.text('PAY_TOAST.GUESTS_NOW_AT', { desk: now.name.trim() });
    // Whoever puts it aside knows.
    show({ id, duration: Infinity, description, onDismiss: () => this.told.delete(id) });
  }

  /** Whoever does not find the check any more has no proof that it is paid. */
  private async follow(id: string, notice: Notice): Promise<void> {
    const { desk: first, restId } = notice;
    const isTold = () => this.told.has(id);
    // It is shown again when its business is back on this page.
    const isWanted = () => isTold() && this.storage.getRestId() === restId;
    let pause = FIRST_PAUSE_MS;
    while (isTold()) {
      const { desk } = notice;
      const check = checkIdentity(desk);
      // Without a number nobody finds it again.
      if (!check) return;
      if (!isWanted()) {
        await this.retries.pause(FIRST_PAUSE_MS);
        continue;
      }
      await this.whereabouts.untilChanged(desk, isWanted);
      const now = await this.whereabouts.find({ ...paidDesk(desk), check }, isWanted);
      if (!now || !isWanted()) continue;
      if (now.is !== 'closed') {
        notice.desk = now.desk;
        pause = FIRST_PAUSE_MS;
        if (now.desk._id !== desk._id)
          this.show(id, notice, now.desk._id === first._id ? undefined : now.desk);
      } else if (now.by || (await this.isInBooks(desk, check, isWanted))) {
        if (isTold()) this.end(id);
      } else {
        await this.retries.pause(pause);
        pause = Math.min(2 * pause, LONGEST_PAUSE_MS);
      }
    }
  }

  /** As long as a check is open the books have only the portions that were paid of it. */
  private async isInBooks(desk: Desk, check: CheckIdentity, isWanted: () => boolean): Promise<boolean> {
    let isClosed = false;
    const look = async () => {
      const closed = await this.history.closed(check);
      const ordered = desk.adisyon.items.filter(
        ({ canceled, deleted, cizgi }) => !canceled && !deleted && !cizgi,
      );
      isClosed = !!closed && sumOfCounts(closed.lines) > sumOfCounts(ordered) - 0.001;
    };
    await this.retries.untilDone(look, isWanted);
    return isClosed;
  }
}

interface Paid {
  deskId: string;
  check: CheckIdentity | null;
}

interface Notice {
  /** Where its guests were seen last, with the check with which they pay. */
  desk: Desk;
  restId: string;
  show: (options: ToastOptions) => void;
  /** Those that are still to be paid, once for each unit; none where it is about the whole check. */
  lines: readonly string[];
  /** It is about a payment that was never sent. */
  hasNotBegun?: boolean;
}

const hasNoCheck = (desk: Desk): boolean => !checkIdentity(desk) && !desk.adisyon.items.length;

/** Each of `taken` takes one away. */
function without(lines: readonly string[], taken: readonly string[]): string[] {
  const left = [...lines];
  for (const line of taken) if (left.includes(line)) left.splice(left.indexOf(line), 1);
  return left;
}
