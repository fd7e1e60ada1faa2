import { Injectable, inject } from '@angular/core';
import { KuverDetail } from '../../checks/kuver-detail';
import { ServerRecord, amountOf, listOf, recordOf, textOf } from '../../core/records/server-record';
import { DeviceRequests } from '../../core/requests/device-requests';
import { environment } from '../../core/requests/environment';
import { LONG_WAIT_MS, NoAnswer, ServerCalls, silently } from '../../core/requests/server-calls';
import { failureOf } from '../../core/requests/server-failures';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { GelirPay } from '../../customer-book/customer-gelir';
import { PaysList, PaysMap } from '../payment';
import { GmpAnswer, readGmpAnswer } from './gmp-answer';
import { nextSequence, transactionHandle } from './gmp-handle';

/** A terminal with a service on the shop's own network. */
export interface GmpTerminal {
  /** Its address there: the `gmp_id` of the settings. */
  gmp_ip: string;
  sicil_no: string;
}

/** The fiscal sale as the server builds it. It goes to the terminal as it is. */
export interface GmpSaleData extends ServerRecord {
  PaymentInformations?: readonly { Mediator?: number; Amount?: number }[];
  CustomerParty?: { IsEFaturaMerchant?: boolean };
}

/** What is paid, as both ways to a terminal name it. */
export interface PavoSaleBody {
  desk_id: string;
  pays: PaysMap | PaysList;
  pay_amount: number;
  /** The lines of a part payment, once for each unit; null for the whole check. */
  selected_unique_ids: readonly string[] | null;
  cari_user_id: string | null;
  invoice: object | null;
}

/** What a part payment leaves behind on the check. */
export interface PavoPartBody {
  remaining_kuver: number | null;
  remaining_kuver_detay: KuverDetail | null;
  partial_discount: ServerRecord | null;
}

export interface PavoLinkRequest extends PavoSaleBody, PavoPartBody {
  target_serial_number: string;
  kampo_kisi: ServerRecord | null;
}

/** A payment that the server has sent to a terminal. */
export interface PavoLink {
  /** Goes back as it came: it may be a number. */
  payment_id: unknown;
  payment_reference: string;
}

/** A terminal that waits for its code, by which the maker's cloud will know it. */
export interface PavoPairing {
  /** Goes back as it came: it may be a number. */
  id: unknown;
  code: string;
}

export interface PavoLinkStatus {
  /** "confirmed", "failed", or anything else while the terminal still asks for the money. */
  state: string;
  /** What was taken; empty while nothing was. */
  pays: PaysMap;
  /**
   * False when the money is booked and the desk could not be closed, or when it is there and the debt is not marked as paid;
   * null when the server does not say.
   */
  desk_closed: boolean | null;
}

/** Puts a receipt that a local terminal has printed by itself on its desk, which stays open. */
export interface GmpReceiptRequest extends GmpTerminal {
  desk_id: string;
  order_no: string;
  pays: PaysMap;
  sale_number: unknown;
  sale_uid: unknown;
  financial_documents: unknown;
}

/** Records a finished sale of a local terminal on the server, which closes the desk or the paid part of it. */
export interface GmpConfirmRequest extends GmpReceiptRequest, Partial<PavoPartBody> {
  cari_user_id: string | null;
  selected_unique_ids: readonly string[] | null;
  kampo_kisi?: ServerRecord | null;
  /** The check for which the sale was taken. The server refuses any other with 409 and `adisyon_changed`. */
  strict_adisyon?: { number: string | null; tsm_no: string | null };
}

/** What a customer pays of what was written on the account. */
export interface DebtSaleBody {
  gelir_cari_id: string;
  pays: PaysMap | PaysList;
  cari_user_id: string | null;
}

export interface DebtLinkRequest extends DebtSaleBody {
  target_serial_number: string;
  payments: readonly GelirPay[];
}

export interface GmpCariConfirmRequest {
  gelir_cari_id: string;
  payments: readonly GelirPay[];
  sicil_no: unknown;
  sale_number: unknown;
  sale_uid: unknown;
  financial_documents: unknown;
  closed_by: { name: string };
}

const MS = {
  pairingStatus: 8_000,
  link: 45_000,
  linkStatus: 8_000,
  cancelLink: 10_000,
  retryClose: 20_000,
  buildSale: 20_000,
  confirm: 20_000,
  pairing: 10_000,
  saleResult: 8_000,
  abort: 10_000,
  cancelSale: 90_000,
  markCanceled: 20_000,
  turmob: 20_000,
} as const;

/**
 * Speaks with Pavo terminals: with those on the shop's network directly, with the others through the server. Whoever
 * calls decides what a failure means: a terminal may have taken the money all the same.
 */
@Injectable({ providedIn: 'root' })
export class PavoService {
  private readonly devices = inject(DeviceRequests);
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);

  private gmpLastSequence = 0;

  // Commands to a terminal on the shop's network

  gmpPairing(terminal: GmpTerminal): Promise<GmpAnswer> {
    return this.command(terminal, 'Pairing', {}, { waitMs: MS.pairing });
  }

  /** Takes as long as the guest needs. Ending it leaves the terminal as it is. */
  gmpSale(
    terminal: GmpTerminal,
    order_no: string,
    sale: GmpSaleData,
    options: { waitMs?: number; signal?: AbortSignal } = {},
  ): Promise<GmpAnswer> {
    return this.command(terminal, 'CompleteSale', { Sale: { OrderNo: order_no, ...sale } }, options);
  }

  /** The same for a debt. */
  gmpCurrentSale(
    terminal: GmpTerminal,
    order_no: string,
    sale: GmpSaleData,
    options: { signal?: AbortSignal } = {},
  ): Promise<GmpAnswer> {
    return this.command(terminal, 'CurrentSale', { Sale: { OrderNo: order_no, ...sale } }, options);
  }

  gmpGetSaleResult(terminal: GmpTerminal, order_no: string): Promise<GmpAnswer> {
    const waitMs = MS.saleResult;
    return this.command(terminal, 'GetSaleResult', { Sale: { OrderNo: order_no } }, { waitMs });
  }

  /** Gives the money of a finished sale back to the guest, who may have to show the card again. */
  gmpCancelSale(terminal: GmpTerminal, order_no: string): Promise<GmpAnswer> {
    const waitMs = MS.cancelSale;
    return this.command(terminal, 'CancelSale', { Sale: { OrderNo: order_no } }, { waitMs });
  }

  /** Ends whatever payment the terminal is running: the command names none. */
  gmpAbortPayment(terminal: GmpTerminal): Promise<GmpAnswer> {
    return this.command(terminal, 'AbortCurrentPayment', {}, { waitMs: MS.abort });
  }

  /** What the tax office knows about a tax number. */
  gmpGetTurmobInfo(
    terminal: GmpTerminal,
    { vkn = '', tckn = '' }: { vkn?: string; tckn?: string },
  ): Promise<GmpAnswer> {
    const TurmobInput = vkn ? { Vkn: vkn } : { Tckn: tckn };
    return this.command(terminal, 'GetTurmobInfo', { TurmobInput }, { waitMs: MS.turmob });
  }

  // Through the server

  pairingRequest(target_serial_number: string): Promise<PavoPairing> {
    const body = { target_serial_number };
    const options = { ownToast: true, waitMs: LONG_WAIT_MS };
    return this.calls.post(environment.pavo_pairing_request_url, body, readPairing, options);
  }

  /** Gives the terminal's fingerprint; '' while nobody has typed the code there. */
  checkPairing(pairing_id: unknown, target_serial_number: string): Promise<string> {
    const body = { pairing_id, target_serial_number };
    const read = (data: unknown) => textOf(recordOf(data)?.['target_fingerprint']);
    const options = { ownToast: true, waitMs: LONG_WAIT_MS };
    return this.calls.post(environment.pavo_check_pairing_url, body, read, options);
  }

  /** The serial numbers of the terminals that are paired. */
  pairingStatus(): Promise<ReadonlySet<string>> {
    const options = { ownToast: true, waitMs: MS.pairingStatus };
    return this.calls.get(environment.pavo_pairing_status_url, {}, readPaired, options);
  }

  /** Sends a payment to a terminal. An answer that names no payment counts as none. */
  paymentLinkRequest(body: PavoLinkRequest): Promise<PavoLink> {
    const options = { ownToast: true, waitMs: MS.link };
    return this.calls.post(environment.pavo_payment_link_request_url, body, readLink, options);
  }

  async cancelLinkRequest({ payment_id, payment_reference }: PavoLink): Promise<void> {
    const body = { payment_link_id: payment_id, payment_link_reference: payment_reference };
    const options = { ownToast: true, waitMs: MS.cancelLink };
    await this.calls.post(environment.pavo_cancel_link_request_url, body, nothing, options);
  }

  linkStatus(payment_link_reference: string): Promise<PavoLinkStatus> {
    const params = { payment_link_reference, rest_id: this.storage.getRestId() };
    const options = { ...silently, headers: quiet, waitMs: MS.linkStatus };
    return this.calls.get(environment.pavo_link_status_url, params, readLinkStatus, options);
  }

  /** The money of this link is booked, and the server could not close the desk: has it try again. */
  async retryLinkClose(payment_link_reference: string): Promise<void> {
    const body = { payment_link_reference, rest_id: this.storage.getRestId() };
    const options = { ...silently, waitMs: MS.retryClose };
    await this.calls.post(environment.pavo_retry_link_close_url, body, nothing, options);
  }

  /** Shows a check on a terminal, where it can be paid without this till. */
  async sendOrderToTerminal(target_serial_number: string, desk_id: string): Promise<void> {
    const body = { target_serial_number, desk_id };
    await this.calls.post(environment.pavo_send_order_url, body, nothing, silently);
  }

  gmpBuildSaleData(
    body: PavoSaleBody | (ServerRecord & { desk_id: string }),
    { silent = false } = {},
  ): Promise<GmpSaleData> {
    const named = { ...body, rest_id: this.calls.restId() };
    const options = { silent, ownToast: true, waitMs: MS.buildSale };
    return this.calls.post(environment.pavo_gmp_build_sale_data_url, named, readSaleData, options);
  }

  /** Fails with `httpStatus` 409 and `adisyon_changed` in its `data` when the check is another one by now. */
  async gmpConfirmPayment(body: GmpConfirmRequest): Promise<void> {
    const options = { ...silently, waitMs: MS.confirm };
    await this.calls.post(environment.pavo_gmp_confirm_url, body, nothing, options);
  }

  /** Fails with `httpStatus` 409 when the receipt stands there already. */
  async gmpSaveReceipt(body: GmpReceiptRequest): Promise<void> {
    await this.calls.post(environment.pavo_gmp_save_receipt_url, body, nothing, silently);
  }

  gmpBuildCurrentSaleData(body: DebtSaleBody): Promise<GmpSaleData> {
    const named = { ...body, rest_id: this.calls.restId() };
    const options = { ownToast: true, waitMs: MS.buildSale };
    return this.calls.post(environment.pavo_gmp_build_current_sale_data_url, named, readSaleData, options);
  }

  /** Records a debt that a local terminal has collected. */
  async gmpConfirmCari(body: GmpCariConfirmRequest): Promise<void> {
    const named = { ...body, rest_id: this.calls.restId() };
    const options = { ...silently, waitMs: MS.confirm };
    await this.calls.post(environment.pavo_gmp_confirm_cari_url, named, nothing, options);
  }

  /** Sends the payment of a debt to a terminal. */
  currentSaleLinkRequest(body: DebtLinkRequest): Promise<PavoLink> {
    const options = { ownToast: true, waitMs: MS.link };
    return this.calls.post(environment.pavo_current_sale_link_request_url, body, readDebtLink, options);
  }

  /** A terminal has given the money of this closed check back. */
  async markSaleCanceled(gelir_id: string): Promise<void> {
    const options = { ...silently, waitMs: MS.markCanceled };
    await this.calls.post(environment.pavo_mark_sale_canceled_url, { gelir_id }, nothing, options);
  }

  /** A terminal that cannot be reached proves nothing, whatever stands in between: all failures are `NoAnswer`. */
  private async command(
    { gmp_ip, sicil_no }: GmpTerminal,
    name: string,
    content: object,
    limits: { waitMs?: number; signal?: AbortSignal },
  ): Promise<GmpAnswer> {
    this.gmpLastSequence = nextSequence(this.gmpLastSequence);
    const TransactionHandle = transactionHandle(this.storage.getRestId(), sicil_no, this.gmpLastSequence);
    const body = JSON.stringify({ TransactionHandle, ...content });
    const url = `http://${gmp_ip.trim()}:4568/${name}`;
    try {
      const answer = readGmpAnswer(await this.devices.send(url, { body, type: 'text/plain', ...limits }));
      if (answer) return answer;
    } catch (error) {
      throw new NoAnswer(failureOf(error), error);
    }
    throw new NoAnswer({ reason: 'The answer is not one of a terminal' });
  }
}

/** For servers in between that look at the headers alone. */
const quiet = { 'X-Skip-Loading': 'true' };

const nothing = (): void => undefined;

function readPairing(data: unknown): PavoPairing {
  const id = recordOf(data)?.['Id'];
  const code = textOf(recordOf(data)?.['PairingCode']);
  if (!textOf(id) || !code) throw new Error('The answer holds no code');
  return { id, code };
}

function readPaired(data: unknown): ReadonlySet<string> {
  const paired = listOf(data)
    .map(recordOf)
    .filter((status) => status?.['isPaired'] === true);
  return new Set(paired.map((status) => textOf(status?.['sicil_no'])));
}

/** Without its reference nobody can ask about the payment: it may stand on the terminal all the same. */
function readLink(data: unknown): PavoLink {
  const link = recordOf(data);
  const payment_id = link?.['payment_id'];
  const payment_reference = textOf(link?.['payment_reference']);
  if (!textOf(payment_id) || !payment_reference) throw new Error('The answer names no payment');
  return { payment_id, payment_reference };
}

/** The server gives these no id of their own. */
function readDebtLink(data: unknown): PavoLink {
  const payment_reference = textOf(recordOf(data)?.['payment_reference']);
  if (!payment_reference) throw new Error('The answer names no payment');
  return { payment_id: recordOf(data)?.['payment_id'] ?? '', payment_reference };
}

export function readLinkStatus(data: unknown): PavoLinkStatus {
  const status = recordOf(data);
  const closed = status?.['desk_closed'] ?? status?.['cari_paid'];
  return {
    state: textOf(status?.['state']),
    pays: readPays(status?.['pays']),
    desk_closed: typeof closed === 'boolean' ? closed : null,
  };
}

/** Payments as the server names them; what is nothing falls out. */
function readPays(pays: unknown): PaysMap {
  const entries = Object.entries(recordOf(pays) ?? {}).map(([index, amount]) => [index, amountOf(amount)]);
  return Object.fromEntries(entries.filter(([, amount]) => amount));
}

function readSaleData(data: unknown): GmpSaleData {
  const sale = recordOf(data);
  if (!sale) throw new Error('The answer holds no sale');
  return sale;
}
