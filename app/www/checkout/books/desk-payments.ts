import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { isActive } from '../../checks/adisyon-item';
import { checkTotals } from '../../checks/check-totals';
import { Desk, readDesk } from '../../checks/desk';
import { getEffectiveDeskKuver } from '../../checks/kuver-detail';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { PaymentsRecord } from '../../checks/payments-record';
import { isEatenElsewhere } from '../../checks/platforms/platform-desk';
import { EventsApiService } from '../../core/events/events-api.service';
import { CheckIdentity, checkIdentity } from '../../checks/check-identity';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { ServerRecord, amountOf, isSet, recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { Retries } from '../../core/requests/retries';
import { LONG_WAIT_MS, ServerCalls, aboutMoney } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { CustomerDisplayService } from '../../customer-display/customer-display.service';
import { CashDrawerService } from '../../devices/drawer/cash-drawer.service';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { showPaymentToast } from '../../shell/toasts/payment-toast';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeskChangesService } from '../../tables/desks/desk-changes.service';
import { TableService } from '../../tables/desks/table.service';
import { CheckHistory } from './check-history';
import { BookingWitness, BookingWitnesses, eventOf, paidDesk } from './booking-witness';
import { KampoPerson } from '../campus/kampo-records';
import { KampoService } from '../campus/kampo.service';
import type { StoredPayment } from '../stored-payments/stored-payment';
import { BookedShares } from '../payment-modal/booked-shares';
import { NewSale, newStoredPayment } from '../stored-payments/new-stored-payment';
import { paymentShelf } from '../stored-payments/payment-shelf';
import { PaymentState, after } from '../stored-payments/payment-state';
import { soldLine } from '../stored-payments/sold-units';
import { GuestsMeanwhile, PaidCheck, paidCheckOf } from './guests-meanwhile';
import { Payment, PaymentPart, PaysMap, givenHere, sumOf } from '../payment';
import { PaymentMethodsService } from '../methods/payment-methods.service';
import { MoneyInDoubt } from '../sale/money-in-doubt';
import { SaleQuestions } from '../sale/sale-questions';
import { SaleGuard, SalePermit } from '../sale/sale-guard';
import { UnbookedPayments } from './unbooked-payments';
import { UnpaidNotices } from './unpaid-notices';

/** What comes with a payment beside the money, as the roads know it. */
export interface BookingExtras {
  /** The sale on a card terminal. */
  tsm?: ServerRecord | false;
  pavo_payment?: ServerRecord;
  /** Whose meal right or balance it holds, and the key under which the server books it once. */
  kampo_kisi?: KampoPerson;
  idempotency_key?: string;
}

interface Booking {
  kind: keyof typeof kinds;
  desk: Desk;
  pays: PaysMap;
  body: ServerRecord;
  witness: BookingWitness;
  /** Some lines alone, and the payments that the check had before. */
  part?: { keys: readonly string[]; before: readonly string[] };
  /** For the log. */
  data: ServerRecord;
  shares?: Payment['shares'];
  /** Who closes the table when nobody stands at the till: then people hear nothing of it, and nothing is asked. */
  by?: string;
}

/** What is on its way to the books, and what ends with it. */
interface Sent extends Pick<StoredPayment, 'shares'> {
  desk: Desk;
  witness: BookingWitness;
  /** Null when nothing was written down. */
  stored: string | null;
  /** Whose meal right or balance it holds. */
  kisi: unknown;
  /** Those that are paid alone. */
  lines?: readonly string[];
  isSilent?: boolean;
}

const kinds = {
  all: {
    url: environment.pay_desk_all_url,
    event: 'desk.pay_all',
    done: 'PAY_TOAST.RECEIVED',
    failed: 'PAY_TOAST.PAY_FAILED',
  },
  part: {
    url: environment.pay_partial_url,
    event: 'desk.pay_some',
    done: 'PAY_TOAST.ITEMS_PAID',
    failed: 'PAY_TOAST.PARTIAL_FAILED',
  },
  account: {
    url: environment.pay_cari_url,
    event: 'desk.pay_cari',
    done: 'TABLE.TABLE_SERVICE.CARI_PAYMENT_COMPLETED',
    failed: 'PAY_TOAST.CARI_FAILED',
  },
} as const;

/**
 * Books what people have in hand, what goes onto an account, and what a table's own terminal has taken. The money of this till's
 * devices is booked by `DeviceBooking`, that of guests' phones by the server, and a debt by `CustomerGelirs`. Each call ends when it is known what became of the payment, and answers whether it stands
 * in the books; the person has been told either way. Desks are handed in as they were read right before.
 */
@Injectable({ providedIn: 'root' })
export class DeskPayments {
  private readonly calls = inject(ServerCalls);
  private readonly guard = inject(SaleGuard);
  private readonly stored = paymentShelf();
  private readonly shares = inject(BookedShares);
  private readonly methods = inject(PaymentMethodsService);
  private readonly inDoubt = inject(MoneyInDoubt);
  private readonly questions = inject(SaleQuestions);
  private readonly witnesses = inject(BookingWitnesses);
  private readonly tables = inject(TableService);
  private readonly deskChanges = inject(DeskChangesService);
  private readonly tickets = inject(KitchenTickets);
  private readonly drawer = inject(CashDrawerService);
  private readonly display = inject(CustomerDisplayService);
  private readonly kampo = inject(KampoService);
  private readonly guests = inject(GuestsMeanwhile);
  private readonly history = inject(CheckHistory);
  private readonly retries = inject(Retries);
  private readonly unbooked = inject(UnbookedPayments);
  private readonly unpaid = inject(UnpaidNotices);
  private readonly events = inject(EventsApiService);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly currency = inject(CurrencyStateService);
  private readonly confirm = inject(ConfirmService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);

  /** Pays the whole check; with a customer of the house, terminals bring money for the account. */
  payDesk(
    permit: SalePermit,
    desk: Desk,
    pays: PaysMap,
    {
      accountId = '',
      by,
      shares,
      ...extras
    }: BookingExtras & Pick<Payment, 'shares'> & { accountId?: string; by?: string } = {},
  ): Promise<boolean> {
    return this.book(permit, {
      kind: 'all',
      desk,
      pays,
      body: { pays, tsm: by ? null : false, ...(accountId && { cari_user_id: accountId }), ...extras },
      witness: this.witnesses.ofWhole(paidDesk(desk), { pays, accountId, requestId: extras.idempotency_key }),
      data: { pays, discount: desk.adisyon.discount },
      shares,
      by,
    });
  }

  /** Pays some lines. `keys` name each unit by its line. */
  async payPartial(
    permit: SalePermit,
    desk: Desk,
    pays: PaysMap,
    keys: readonly string[],
    { remaining, discount }: Pick<PaymentPart, 'remaining'> & { discount: ServerRecord | null },
    extras: BookingExtras = {},
  ): Promise<boolean> {
    // What was paid before tells this payment from one that looks the same. Nobody has paid yet: a failure costs nothing.
    const before = await this.deskChanges.getDeskPayments(desk._id).catch(() => null);
    if (!before) {
      this.unpaid.sayNotBegun(desk, keys);
      return false;
    }
    return this.book(permit, {
      kind: 'part',
      desk,
      pays,
      body: {
        pays,
        selectedPartialPaymentItemKeys: keys,
        tsm: false,
        kuver_to_deduct: remaining?.kuver ?? 0,
        remaining_kuver: remaining?.kuver ?? null,
        remaining_kuver_detay: remaining?.kuver_detay ?? null,
        ...(discount && { partial_discount: discount }),
        ...extras,
      },
      witness: this.witnesses.ofPart(paidDesk(desk), idsOf(before), {
        check: desk.adisyon,
        keys,
        pays,
        staff: permit.staff,
        requestId: extras.idempotency_key,
      }),
      part: { keys, before: idsOf(before) },
      data: { pays, discount: discount?.['discount_meta'], selectedPartialPaymentItemKeys: keys },
    });
  }

  /** The customer owes the check from now on. */
  payCari(permit: SalePermit, desk: Desk, accountId: string): Promise<boolean> {
    return this.book(permit, {
      kind: 'account',
      desk,
      pays: {},
      body: { cari_user_id: accountId },
      witness: this.witnesses.ofWhole(paidDesk(desk), { pays: {}, accountId }),
      data: { discount: desk.adisyon.discount, cari: true, cari_user_id: accountId },
    });
  }

  /**
   * A card terminal has taken the money by itself. The server books such a payment once, however often it is told: after any
   * failure it may be told again. Fails as every request does.
   */
  tellTsm(
    permit: SalePermit,
    desk: Desk,
    pays: PaysMap,
    tsm_payment_id: string,
  ): Promise<ServerRecord | null> {
    if (this.guard.phaseOf(permit.id) !== 'unknown') this.guard.enterPhase(permit, 'booking');
    // Whatever a guest is paying by phone: this money is there.
    const body = { pays, tsm: { tsm_payment_id }, confirm_online_pending: true };
    return this.send('all', desk, this.storage.getStaffName(), body);
  }

  /** This till was the first to tell of it. */
  tsmBooked(
    desk: Desk,
    pays: PaysMap,
    tsm_payment_id: string,
    { answer, startedAt }: { answer: ServerRecord | null; startedAt: number },
  ): void {
    const data = { pays, discount: desk.adisyon.discount, tsm_payment_id };
    this.conclude({ kind: 'all', desk, pays, data }, answer, this.storage.getStaffName(), {
      isAtTill: false,
      startedAt,
    });
  }

  /**
   * The money is there: the kitchen starts what it was not to cook before, and the drawer opens for whoever stands there.
   * `check` is the one that was paid, where the desk may have lost it since.
   */
  moneyTaken(
    desk: Desk,
    pays: PaysMap,
    {
      isAtTill = true,
      check = checkIdentity(desk),
    }: { isAtTill?: boolean; check?: CheckIdentity | null } = {},
  ): void {
    void this.tickets.release(desk, check);
    if (isAtTill) this.drawer.openIfCash(pays);
    if (this.tables.getSelectedTable()?._id === desk._id) this.display.notePayment(givenHere(pays));
  }

  private async book(permit: SalePermit, booking: Booking, isConfirmed = false): Promise<boolean> {
    const { desk, witness, by } = booking;
    const { failed } = kinds[booking.kind];
    const kisi = booking.body['kampo_kisi'];
    this.guard.enterPhase(permit, 'booking');
    this.kampo.underWay(kisi, true);
    const staff = by ?? permit.staff;
    const startedAt = Date.now();
    const written = by ? null : this.writeDown(booking, staff);
    const answer = this.send(booking.kind, desk, staff, {
      ...booking.body,
      ...(isConfirmed && { confirm_online_pending: true }),
    });
    const lines = booking.part?.keys;
    const sent = { desk, witness, stored: written, shares: booking.shares, kisi, lines, isSilent: !!by };
    const known = await this.untilKnown(permit, sent, answer);
    if (!known) return false;
    const { end, isLate, isBooked } = known;
    if (!isBooked && end.is === 'done')
      void answer.then((yes) => this.takenLate(permit, booking, yes, { staff, startedAt }), ignored);
    if (by && !isBooked) {
      console.warn('[Odeme]', by, desk.name, end);
      return false;
    }
    if (end.is === 'refused' && end.refusal.message === 'ONLINE_PAYMENT_PENDING' && !isConfirmed) {
      const { data } = end.refusal;
      const isSure = await this.questions.ask(permit, desk.name, () => this.confirmOnlinePending(desk, data));
      // The guest may have paid while somebody was thinking.
      return !!isSure && !!(await this.readAgain(desk)) && this.book(permit, booking, true);
    }
    if (!isBooked) {
      // Only the server knows why a customer may not owe any more.
      const isOfAccount = booking.kind === 'account' && end.is === 'refused';
      const reason = (isOfAccount && end.refusal.message) || failed;
      await this.unbooked.tell(desk, end, witness, { isLate, failed: reason, lines });
      return false;
    }
    this.conclude(booking, (end.is === 'done' && end.answer) || witness.found(), staff, {
      isAtTill: !by,
      startedAt,
      lines,
    });
    return true;
  }

  /** The server takes the money though the check had ended otherwise, as far as anybody could see. */
  private async takenLate(
    permit: SalePermit,
    booking: Booking,
    answer: ServerRecord | null,
    { staff, startedAt }: { staff: string; startedAt: number },
  ): Promise<void> {
    const { desk, by, shares, part } = booking;
    const check = checkIdentity(desk);
    const isOfCheck = async () => !!check && this.history.hasIncome(check, gelirIdOf(answer));
    let isOwn: boolean | undefined;
    // Until the books answer, nobody can say whose check it has paid.
    await this.retries.untilDone(async () => (isOwn = await isOfCheck()));
    if (!isOwn) return isOwn === false ? this.sayForOthers(booking) : undefined;
    this.unbooked.takeBack(desk);
    this.shares.end(shares);
    this.kampo.booked(booking.body['kampo_kisi']);
    this.conclude(booking, answer, staff, { isAtTill: !by, startedAt, lines: part?.keys });
    permit.late.resolve();
  }

  /** It has paid whatever stood at the table when it came. */
  private sayForOthers({ desk, pays }: Booking): void {
    // Who pays on account gives nothing now.
    const amount = sumOf(pays) || leftOn(desk);
    const words = { desk: desk.name, amount: this.currency.format(amount) };
    this.toasts.always.warning('PAY_TOAST.ARRIVED_FOR_OTHERS', words, { duration: Infinity });
  }

  /** Before it leaves: a page that ends takes its messages along, and whoever takes the money again takes it twice. */
  private writeDown({ kind, desk, pays, body, part, shares }: Booking, staff: string): string {
    const accountId = textOf(body['cari_user_id']);
    const payment = { from: 'quick', pays, sum: sumOf(pays), shares, part: null, accountId } as const;
    const sale: NewSale = {
      ...newStoredPayment(desk, payment, { kind: 'hand', terminal: {}, staff }),
      state: SENT,
      sentAt: Date.now(),
      items: desk.adisyon.items.filter(isActive).map(soldLine),
      details: { kind, request_id: body['idempotency_key'], room_id: desk.room_id },
      ...(!!body['kampo_kisi'] && { kampo_kisi: body['kampo_kisi'] as KampoPerson }),
      ...(part && { partial: true, lines: part.keys, paidBefore: part.before }),
    };
    this.stored.keep(sale);
    return sale.id;
  }

  /**
   * The window that has sent it is gone. It is never sent again: only the books tell what became of it, and people what they
   * have to do. Answers whether they show it.
   */
  async findOut(permit: SalePermit, sale: StoredPayment): Promise<boolean> {
    const { id, originalPays: pays, kampo_kisi: kisi, staff = '', createdAt: startedAt } = sale;
    const desk = deskOf(sale);
    const witness = this.witnessOf(sale);
    const lines = sale.partial ? sale.lines : [];
    const sent = { desk, witness, stored: id, shares: sale.shares, kisi, lines };
    const known = await this.untilKnown(permit, sent, null);
    if (!known) return false;
    const { end, isLate, isBooked } = known;
    const kind = sale.details['kind'] as Booking['kind'];
    if (!isBooked) {
      await this.unbooked.tell(desk, end, witness, { isLate, failed: kinds[kind].failed, lines });
      return false;
    }
    const about = {
      isAtTill: false,
      startedAt,
      lines,
      paid: { ...sale, sum: sumOf(pays), mostByPhone: sale.mostByPhone ?? Infinity, startedAt },
    };
    this.conclude({ kind, desk, pays, data: { pays } }, witness.found(), staff, about);
    return true;
  }

  /** Ends what waits for the payment, once it is known what became of it. Null leaves all of that to the next session. */
  private async untilKnown(
    permit: SalePermit,
    { desk, witness, stored, shares, kisi, lines, isSilent }: Sent,
    write: Promise<ServerRecord | null> | null,
  ) {
    const { look } = witness;
    const takeBack = () => this.unpaid.paid({ deskId: desk._id, check: checkIdentity(desk) }, lines);
    const { end, isLate } = await this.inDoubt.follow(permit, { desk, write, look, isSilent, takeBack });
    if (end.is === 'dropped') return null;
    const isBooked = after(SENT, eventOf(end, witness), BY_HAND) === 'booked';
    // As long as the payment is stored, nobody is asked about the money that guests have given for it.
    if (isBooked) this.shares.end(shares);
    if (stored) this.stored.end(stored);
    if (isBooked) this.kampo.booked(kisi);
    else this.kampo.underWay(kisi, false);
    return { end, isLate, isBooked };
  }

  private witnessOf(sale: StoredPayment): BookingWitness {
    const { originalPays: pays, cariUserId, lines: keys, items = [], paidBefore, staff = '' } = sale;
    const requestId = textOf(sale.details['request_id']) || undefined;
    if (!paidBefore) return this.witnesses.ofWhole(sale, { pays, accountId: cariUserId ?? '', requestId });
    return this.witnesses.ofPart(sale, paidBefore, { check: { items }, keys, pays, staff, requestId });
  }

  /**
   * For whoever has asked a person something since: nobody pays a sum that is no longer owed. Gives the desk as it is now,
   * or null when the person has been told why no money may be taken.
   */
  async readAgain(
    desk: Desk,
    owedOn: (now: Desk) => number | null = leftOn,
    sum = owedOn(desk),
    lines?: readonly string[],
  ): Promise<Desk | null> {
    const now = await this.tables.getTable(desk._id, aboutMoney).catch(() => null);
    const owed = now && owedOn(now);
    if (owed !== null && sum !== null && Math.abs(owed - sum) < 0.005) return now;
    if (!now) this.unpaid.sayNotBegun(desk, lines);
    else if (!now.adisyon.items.some(isActive))
      this.toasts.always.warning('PAY_TOAST.CLOSED_MEANWHILE', { desk: now.name });
    else this.toasts.always.warning('PAY_TOAST.SUM_CHANGED', { amount: this.currency.format(leftOn(now)) });
    return null;
  }

  private send(
    kind: keyof typeof kinds,
    desk: Desk,
    staff: string,
    content: ServerRecord,
  ): Promise<ServerRecord | null> {
    const areCounted = this.settings.shouldAskKuver() || isEatenElsewhere(desk);
    const body = {
      desk_id: desk._id,
      rest_id: this.calls.restId(),
      kuver: getEffectiveDeskKuver(desk.adisyon, areCounted),
      personnel: { name: staff },
      ...content,
    };
    const options = { ownToast: true, silent: true, waitMs: LONG_WAIT_MS };
    return this.calls.post(kinds[kind].url, body, recordOf, options);
  }

  /** Nothing here makes a payment undone. */
  private conclude(
    { kind, desk, pays, data, by }: Pick<Booking, 'kind' | 'desk' | 'pays' | 'data' | 'by'>,
    answer: ServerRecord | null,
    staff: string,
    {
      isAtTill,
      startedAt,
      paid = paidCheckOf(desk, sumOf(pays), startedAt),
      lines,
    }: { isAtTill: boolean; startedAt: number; paid?: PaidCheck; lines?: readonly string[] },
  ): void {
    this.unpaid.paid(paid, lines);
    this.moneyTaken(desk, pays, { isAtTill, check: paid.check });
    if (kind === 'account') this.toasts.always.success(kinds.account.done);
    else if (!by) this.showPaidToast(kinds[kind].done, pays, desk);
    this.sayQapera(recordOf(answer?.['qapera_sale']));
    this.events.track(kinds[kind].event, {
      deskId: desk._id,
      ...this.events.resolveAdisyonNumbers(desk),
      user: staff,
      data: {
        ...data,
        desk_id: desk._id,
        desk_name: desk.name,
        desk,
        gelir_id: gelirIdOf(answer),
        cari: answer?.['cari'] ?? data['cari'],
      },
    });
    if (kind !== 'part') void this.guests.tellOf(paid, { isOnAccount: kind === 'account' });
  }

  showPaidToast(title: string, pays: PaysMap, desk: Desk): void {
    const entries = Object.entries(pays).filter(([, amount]) => amount > 0);
    const sum = entries.reduce((total, [, amount]) => total + amount, 0);
    const methods = entries
      .map(([index]) => PAYMENT_METHODS[Number(index)])
      .filter(Boolean)
      .map((method) => this.methods.getDisplayLabel(method));
    showPaymentToast(
      {
        kind: 'paid',
        state: 'done',
        title: this.translations.text(title),
        amount: sum > 0 ? this.currency.format(sum) : undefined,
        detail: [methods.join(' + '), desk.name].filter(Boolean).join(' · ') || undefined,
      },
      { duration: PAID_TOAST_MS },
    );
  }

  /** A guest is paying by phone: two payments for one meal would have to be given back. */
  confirmOnlinePending(desk: Desk, data: unknown): Promise<boolean> {
    const pending = recordOf(data);
    const text = (key: string, params = {}) =>
      this.translations.text(`ORDERS_V2.ONLINE_PENDING_CONFIRM.${key}`, params);
    return this.confirm.ask({
      title: text('MESSAGE', {
        desk: desk.name,
        amount: this.currency.format(amountOf(pending?.['amount'])),
        min: Math.max(1, Math.ceil(amountOf(pending?.['seconds_left']) / 60)),
      }),
      confirm: text('PROCEED'),
      cancel: text('WAIT'),
    });
  }

  private sayQapera(sale: ServerRecord | null): void {
    if (!isSet(sale?.['attempted'])) return;
    const isSynced = isSet(sale?.['synced']);
    const otherwise = isSynced ? 'TABLE.TABLE_SERVICE.QAPERA_SENT' : 'TABLE.TABLE_SERVICE.QAPERA_SEND_FAILED';
    this.toasts.always[isSynced ? 'success' : 'warning'](textOf(sale?.['message']) || otherwise);
  }
}

const leftOn = ({ adisyon }: Desk): number => checkTotals(adisyon).remainingTotal;

/** Its table as it was when the payment left: other guests may sit there by now. */
const deskOf = ({ deskId, deskName, details, adisyon, items }: StoredPayment): Desk =>
  readDesk({
    _id: deskId,
    name: deskName,
    room_id: details['room_id'],
    adisyon: { ...adisyon, items },
  })!;

/** Whoever has the money in hand begins here: no device has to be asked for it. */
const SENT: PaymentState = { money: 'sent', check: 'open' };
const BY_HAND = { isByHand: true };

/** What the server refuses by then has done no harm. */
const ignored = (): void => undefined;

const PAID_TOAST_MS = 3_500;

const idsOf = ({ payments }: PaymentsRecord): string[] => payments.map(({ id }) => id);

/** Under which name the income stands in the books. */
function gelirIdOf(answer: ServerRecord | null): string {
  const gelir = recordOf(answer?.['gelir']);
  return (
    [answer?.['gelir_id'], gelir?.['_id'], gelir?.['id'], answer?.['_id']].map(textOf).find(Boolean) ?? ''
  );
}
