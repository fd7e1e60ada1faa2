import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { idsOnCheck } from '../../basket/saved-lines';
import { readAdisyon } from '../../checks/adisyon';
import { AdisyonItem } from '../../checks/adisyon-item';
import { CheckIdentity, checkIdentity, sameCheck } from '../../checks/check-identity';
import {
  CheckLog,
  CheckStep,
  StepKind,
  atLatestPrice,
  isPartPayment,
  isWholePayment,
} from '../../checks/check-log';
import { checkTotals, moneyDueBack } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { NO_DISCOUNT } from '../../checks/discount';
import { countOf } from '../../checks/line-flags';
import { Duties, DutyHeir } from '../../core/duties/duties';
import { Duty, NewDuty } from '../../core/duties/duty-shelf';
import { formatAppNumber } from '../../core/formats/app-number';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord, recordOf, textOf } from '../../core/records/server-record';
import { Retries } from '../../core/requests/retries';
import { Refusal, aboutMoney } from '../../core/requests/server-calls';
import { serverNow } from '../../core/session/server-clock';
import { CheckLogs, untilLogged } from '../../sending/check-logs';
import { TableService } from '../../tables/desks/table.service';
import { sumOf } from '../payment';
import { CheckReading, checkOf, readingOf } from './check-reading';
import { CheckHistory } from './check-history';
import { ClosedCheck, ROUNDING, closedLine, sumsAtEnd } from './owed-at-end';

/** What was ordered while the last reading was on its way here, or the payment's own line on its way to the log. */
const ON_THE_WAY_MS = 5_000;
/** By then the guests have gone. */
const TOO_LATE_MS = 60 * 60_000;

/** A check whose payment stands in the books. */
export interface PaidCheck {
  deskId: string;
  deskName: string;
  check: CheckIdentity | null;
  /** Right before its payment left. Earlier versions have stored none. */
  reading?: CheckReading;
  /** What was sold, for those. */
  lines: readonly string[];
  /** What was taken; 0 for what goes onto an account, and where nothing was left to pay. */
  sum: number;
  /** What guests may pay of it by phone, all in all, before anything is paid twice. */
  mostByPhone: number;
  startedAt: number;
}

interface PaidHow {
  readonly isPart?: boolean;
  /** The device has not taken what there was to pay, and people know. */
  readonly isSumKnown?: boolean;
  /** A customer owes the check. */
  readonly isOnAccount?: boolean;
  /** What was ordered since has stayed on the table, where people ask for its money. */
  readonly isRestOpen?: boolean;
}

/** Nobody has looked yet what guests did meanwhile, and the page may end before the server answers. */
interface LookOwed extends Duty {
  readonly paid: PaidCheck;
  readonly how: PaidHow;
  /** By the server's clock, which this device's may be far away from. A look may come much later, when somebody answers. */
  readonly endedAt: number;
  readonly took: number;
}

/**
 * Guests may order and pay by phone until the server has closed their check, and waiters may be taking orders at another
 * till. What was ordered while the payment was on its way goes with the check, and nobody has paid for it; what was paid
 * then was paid twice. Somebody has to know while the guests are still there.
 */
@Injectable({ providedIn: 'root' })
export class GuestsMeanwhile implements DutyHeir {
  private readonly logs = inject(CheckLogs);
  private readonly history = inject(CheckHistory);
  private readonly tables = inject(TableService);
  private readonly retries = inject(Retries);
  private readonly toasts = inject(OrderToasts);
  private readonly currency = inject(CurrencyStateService);
  private readonly duties = inject(Duties).of('meanwhile', readOwed);

  /** To be called when the log has been told of the payment. Never fails. */
  async tellOf(
    { deskId, deskName, check, reading, lines, sum, mostByPhone, startedAt }: PaidCheck,
    how: PaidHow = {},
  ): Promise<void> {
    if (!check) return;
    const paid = { deskId, deskName, check, reading, lines, sum, mostByPhone, startedAt };
    const id = `${deskId}-${startedAt}`;
    const owed = { id, paid, how, endedAt: serverNow(), took: Date.now() - startedAt };
    this.duties.keep(owed);
    await this.lookFor(owed);
  }

  inherited(ids: readonly string[]): void {
    for (const id of ids) {
      const owed = this.duties.find(id);
      if (owed && serverNow() - owed.endedAt < TOO_LATE_MS) void this.lookFor(owed);
      else this.duties.end(id);
    }
  }

  private async lookFor(owed: NewDuty<LookOwed>): Promise<void> {
    await this.lookAt(owed);
    // Whoever signs in again goes on with what the end of a session has cut off.
    if (this.duties.find(owed.id)) this.duties.end(owed.id);
  }

  private async lookAt({ paid, how, endedAt, took }: NewDuty<LookOwed>): Promise<void> {
    const { isPart = false, isSumKnown = false, isOnAccount = false, isRestOpen = false } = how;
    const check = paid.check!;
    const isOwn = isPart ? isPartPayment : isWholePayment;
    const said = new Map<string, string>();
    // For this nobody has to look anywhere.
    if (!isPart) this.tell(paid, { MONEY_DUE_BACK: dueBackAfter(paid) }, said);
    const look = async (isLast: boolean) => {
      const log = await this.logs.logOf(check);
      // The payment's own line came when it had ended, if it has come at all.
      const end = log.find(isOwn);
      const left = (end?.time ?? endedAt) - took - ON_THE_WAY_MS;
      const late = log.filter(({ time }) => time > left);
      const twice = Math.max(0, Math.min(paidByPhone(late), paidByPhone(log) - paid.mostByPhone));
      const found = { check, log, late, twice, isSumKnown, isOnAccount, isRestOpen, isLast };
      if (isPart) this.tell(paid, { PAID_MEANWHILE: twice && { amount: twice } }, said);
      else if (end || isLast) this.tell(paid, await this.wordsFor(paid, found), said);
      return !!end;
    };
    const isKnown = await this.untilAnswered(() => look(false));
    // It leaves the table open, with all that was ordered since.
    if (isKnown && isPart) return;
    // A waiter who was ordering at another till writes it down once the server has answered there.
    await untilLogged();
    await this.untilAnswered(() => look(true));
  }

  /** A lost answer must not keep it from whoever could still speak with the guests. */
  private async untilAnswered(look: () => Promise<boolean>): Promise<boolean> {
    let answer = false;
    await this.retries.untilDone(async () => {
      answer = await look().catch((error: unknown) => {
        if (error instanceof Refusal) return true;
        throw error;
      });
    });
    return answer;
  }

  /** People give and take money at these words: the books say what the check has come to. */
  private async wordsFor(
    paid: PaidCheck,
    { check, log, late, twice: paidMeanwhile, isSumKnown, isOnAccount, isRestOpen, isLast }: Found,
  ): Promise<Words> {
    // An account owes what is left of the check by then, late orders included.
    const lateOrders = isOnAccount ? [] : orderedLate(paid, late, log);
    const twice = isOnAccount ? 0 : paidMeanwhile;
    const ordered = isRestOpen ? [] : await this.goneWithCheck(paid, lateOrders);
    const hasSums = !!paid.sum || !!paid.reading?.check.online_pays?.length;
    const changes = isSumKnown || !hasSums ? [] : late.filter(changesSum);
    // What stays open has its share of the sums, and people have read what this payment lacked.
    if (changes.length && (isRestOpen || (await this.isOpen(paid)))) changes.length = 0;
    const closed = ordered.length || changes.length ? await this.history.closed(check) : null;
    const dueBefore = dueBackAfter(paid);
    const byOthers = closed ? paidByOthers(paid, closed, log, late) : 0;
    const orderedFor = Math.max(0, costOf(ordered, closed, paid.reading) - byOthers);
    const sums =
      changes.length && closed
        ? sumsOf(paid, closed, { changes, ordered, byPhone: paidByPhone(log), isOnAccount })
        : null;
    const due = !sums && dueBefore ? dueBefore.amount : 0;
    // What guests had paid too much before pays for late orders, too.
    const cost = Math.max(0, orderedFor - due);
    // Whoever orders by phone may have paid there, too.
    const isPaid = Math.min(Math.max(0, costOf(lateOrders, closed, paid.reading) - due), twice);
    const tooMuch = typeof sums === 'object' && sums ? roundMoney(sums.taken - sums.owed) : 0;
    // Nor do they get back what the check costs more by now.
    const toReturn = twice - isPaid + Math.min(0, tooMuch);
    return {
      PAID_MEANWHILE: toReturn > ROUNDING && { amount: toReturn },
      ORDERED_MEANWHILE: cost - isPaid > ROUNDING && { items: namesOf(ordered), amount: cost - isPaid },
      PAID_TOO_MUCH: tooMuch > ROUNDING && { ...(sums as object), amount: tooMuch },
      MONEY_DUE_BACK: due - orderedFor > ROUNDING &&
        dueBefore && { ...dueBefore, owed: dueBefore.owed + orderedFor, amount: due - orderedFor },
      CHANGED_MEANWHILE: isLast && sums === 'uncertain' && {},
    };
  }

  private async isOpen({ deskId, check }: PaidCheck): Promise<boolean> {
    return sameCheck(check, checkIdentity(await this.tables.getTable(deskId, aboutMoney)));
  }

  /** Lines that stand on the table still are the next ones to be paid. */
  private async goneWithCheck({ deskId }: PaidCheck, ordered: AdisyonItem[]): Promise<AdisyonItem[]> {
    const now = ordered.length ? await this.tables.getTable(deskId, aboutMoney) : null;
    return ordered.filter(isMissingIn(now ? idsOnCheck(now.adisyon) : []));
  }

  /** What the second look finds takes the place of what was said before: nobody shall settle both sums. */
  private tell({ deskId, deskName, startedAt }: PaidCheck, words: Words, said: Map<string, string>): void {
    for (const [key, about] of Object.entries(words)) {
      const text = about ? JSON.stringify(about) : '';
      if (text === (said.get(key) ?? '')) continue;
      said.set(key, text);
      const id = `${key}-${deskId}-${startedAt}`;
      if (!about) {
        this.toasts.dismiss(id);
        continue;
      }
      const params = Object.entries(about).map(([name, value]) => [
        name,
        typeof value === 'number' ? this.currency.format(roundMoney(value)) : value,
      ]);
      const options = { id, duration: Infinity };
      this.toasts.always.warning(
        `PAY_TOAST.${key}`,
        { desk: deskName, ...Object.fromEntries(params) },
        options,
      );
    }
  }
}

type Message =
  'MONEY_DUE_BACK' | 'PAID_MEANWHILE' | 'ORDERED_MEANWHILE' | 'PAID_TOO_MUCH' | 'CHANGED_MEANWHILE';

/** What each message names; nothing for one that has no reason. */
type Words = Partial<Record<Message, Record<string, string | number> | false | 0 | null>>;

/** What the log says of a check by now. */
interface Found extends Required<Omit<PaidHow, 'isPart'>> {
  check: CheckIdentity;
  log: CheckLog;
  /** What has happened since the last reading, and shortly before. */
  late: CheckLog;
  /** What guests have paid by phone beside the payment. */
  twice: number;
  isLast: boolean;
}

/** As it is right before its payment leaves. */
export const paidCheckOf = (desk: Desk, sum: number, startedAt: number): PaidCheck => ({
  deskId: desk._id,
  deskName: desk.name,
  check: checkIdentity(desk),
  reading: readingOf(desk.adisyon),
  lines: [],
  sum,
  mostByPhone: paidOnlineOf(desk),
  startedAt,
});

/** What guests had paid by phone beyond what the check cost when its payment left. */
const dueBackAfter = ({ reading }: PaidCheck) => (reading ? moneyDueBack(checkOf(reading)) : null);

export const paidOnlineOf = ({ adisyon }: Desk): number =>
  adisyon.online_pays.reduce((sum, { amount }) => sum + amount, 0);

/** "2× Pide, 1× Çay" */
export const namesOf = (lines: readonly ServerRecord[]): string =>
  lines.map((line) => `${formatAppNumber(countOf(line))}× ${textOf(line['name'])}`).join(', ');

/** What was ordered too late for this payment, and is nothing that others have paid alone or taken off. */
const orderedLate = ({ reading, lines }: PaidCheck, late: CheckLog, log: CheckLog): AdisyonItem[] =>
  late
    .filter(({ kind }) => kind === 'ordered')
    .flatMap((step) => step.lines)
    .map((line) => atLatestPrice(line, log))
    .filter(({ price }) => price > 0)
    .filter(isMissingIn([...(reading?.lineIds ?? lines), ...goneFrom(log)]));

const isMissingIn =
  (known: readonly string[]) =>
  ({ unique_id }: AdisyonItem): boolean =>
    !known.includes(unique_id);

/** What the books show beside this payment, those before it and those whose lines the log names: it was for late orders. */
function paidByOthers(
  { reading, sum }: PaidCheck,
  closed: ClosedCheck,
  log: CheckLog,
  late: CheckLog,
): number {
  const before = reading ? checkTotals(checkOf(reading)).paidTotal : 0;
  const parts = late.filter(isPartPayment).reduce((total, { pays }) => total + sumOf(pays), 0);
  return Math.max(0, closed.taken - sum - before - parts - paidByPhone(log));
}

function sumsOf(
  { reading, sum }: PaidCheck,
  closed: ClosedCheck,
  {
    changes,
    ordered,
    byPhone,
    isOnAccount,
  }: { changes: CheckLog; ordered: AdisyonItem[]; byPhone: number; isOnAccount: boolean },
): ReturnType<typeof sumsAtEnd> {
  const parts = changes.filter(isPartPayment);
  // The books don't tell what went onto an account from what others have paid.
  if (!reading || (isOnAccount && parts.length)) return 'uncertain';
  const paidAlone = parts.flatMap(({ lineIds }) => lineIds);
  // Whoever has ordered something since and paid for it alone owes nothing, and gets nothing back.
  const late = paidAlone.filter((key) => !reading.lineIds.includes(key)).length;
  const hasOtherLines = changes.some(isAny('removed', 'moved', 'priced'));
  if (late && (hasOtherLines || late < paidAlone.length)) return 'uncertain';
  return sumsAtEnd(checkOf(reading), { sum, byPhone }, closed, {
    hasOtherLines,
    hasParts: parts.length > 0 && !late,
    ordered: ordered.map(closedLine),
  });
}

/** An amount off belongs to what was there when it was given: what comes later costs its full price. */
function costOf(
  lines: readonly AdisyonItem[],
  closed: ClosedCheck | null,
  reading: CheckReading | undefined,
): number {
  const discount = closed ? closed.discount : reading?.check.discount;
  const exemption = closed ? closed.exemption : (reading?.check.diplomatik_discount?.type ?? null);
  const value = discount?.type === 'percent' ? discount.amount : 0;
  return checkTotals(readAdisyon(null), { lines, discount: { ...NO_DISCOUNT, value }, exemption }).netTotal;
}

const changesSum = (step: CheckStep): boolean =>
  !step.isByPhone && (isPartPayment(step) || isAny('removed', 'moved', 'priced', 'discounted')(step));

const isAny =
  (...kinds: StepKind[]) =>
  ({ kind }: CheckStep): boolean =>
    kinds.includes(kind);

/** The lines that somebody has taken off the check, or to another table, or that were paid by themselves. */
const goneFrom = (log: CheckLog): string[] =>
  log.filter(isAny('removed', 'moved', 'paid')).flatMap(({ lineIds }) => lineIds);

/** What guests have paid from their phones. */
const paidByPhone = (log: CheckLog): number =>
  log.filter(({ isByPhone }) => isByPhone).reduce((sum, { pays }) => sum + sumOf(pays), 0);

function readOwed(stored: ServerRecord): LookOwed | null {
  const paid = recordOf(stored['paid']);
  if (!paid?.['check']) return null;
  // JSON knows no infinite sum.
  return {
    ...stored,
    paid: { ...paid, mostByPhone: paid['mostByPhone'] ?? Infinity },
  } as unknown as LookOwed;
}
