import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { TimeoutError } from 'rxjs';
import { ServerRecord, listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { DeviceRequests } from '../../core/requests/device-requests';
import { environment } from '../../core/requests/environment';
import { CallOptions, ServerCalls, silently } from '../../core/requests/server-calls';
import { IngenicoTerminal } from '../../core/settings/payment-terminals';
import { PaysList, PaysMap } from '../payment';
import { baseUrl, cleanAddress, deviceInfo, deviceUrl, hasPort, terminalKey } from './bridge-address';
import { BridgeDevice, IngenicoDeviceCheck, checkDeviceList, readBridgeDevices } from './device-check';
import { IngenicoDeviceResult, readDeviceResult } from './device-result';
import { readPaysList } from './ingenico-details';
import { IngenicoDeviceBusyError, bridgeFailure } from './ingenico-failures';
import { IngenicoOpenReceipt, isOpen, readOpenReceipt } from './open-receipt';

/** One payment as the device takes it; the server writes it. */
export interface DevicePayment extends ServerRecord {
  payment?: string;
}

/** The whole body of a device's "payment", which goes on as the server has built it. */
export interface IngenicoSaleBody extends ServerRecord {
  total: number;
  payments: readonly DevicePayment[];
}

/** What the server has recorded for a receipt. */
export interface IngenicoReceiptSale {
  desk_id: string;
  desk_name: string;
  /** That desk is paid already. */
  closed: boolean;
  pays: PaysList;
  order_no: string;
  selected_unique_ids: readonly string[] | null;
  invoice: ServerRecord | null;
}

interface Endpoint {
  /** How long the caller waits. */
  waitMs: number;
  body?: object;
  isText?: boolean;
}

interface Running {
  endpoint: string;
  startedAt: number;
}

/** A guest looks for the card, another one pays in coins. */
const PAYMENT_WAIT_MS = 16 * 60_000;
/** A request outlives the caller's patience: until it ends the device may still be at work on it. */
const LONGER_MS = 60_000;
const GLANCE_MS = 5_000;
/** The shell gives up by itself, and has to say so. */
const SHELL_LONGER_MS = 5_000;
const SERVER_WAIT_MS = 20_000;

/**
 * Speaks with Ingenico devices through the bridge program on the cashier's computer, and with the server about their
 * sales. A device request fails with an `IngenicoDeviceBusyError` when nothing was sent; after any other failure the
 * device may have done what it was asked for.
 */
@Injectable({ providedIn: 'root' })
export class IngenicoService {
  private readonly devicesNearby = inject(DeviceRequests);
  private readonly calls = inject(ServerCalls);

  /** By terminal: one request at a time, but for those that ask no device. */
  private readonly inflight = new Map<string, Running>();
  private readonly glances = new Map<string, Promise<unknown>>();

  // The bridge and its devices

  async ping(terminal: IngenicoTerminal, waitMs = 15_000): Promise<string> {
    return textOf(await this.ask(terminal, 'ping', { waitMs, isText: true }));
  }

  /** Null from a bridge that knows one device only. */
  async devices(address: string, waitMs = 15_000): Promise<readonly BridgeDevice[] | null> {
    return readBridgeDevices(await this.ask({ name: '', ip: address }, 'devices', { waitMs }));
  }

  /** The tax rates of the device, as it says them. */
  taxes(terminal: IngenicoTerminal): Promise<unknown> {
    return this.deviceRequest(terminal, 'taxes', { waitMs: 30_000 });
  }

  async openReceipt(terminal: IngenicoTerminal, waitMs = 15_000): Promise<IngenicoOpenReceipt> {
    return readOpenReceipt(await this.deviceRequest(terminal, 'has_handle', { waitMs }));
  }

  /**
   * The same for nobody in particular; null where the device does not say. Whoever is at work there goes first, and whoever
   * comes later waits for the answer instead of being sent away.
   */
  async glance(terminal: IngenicoTerminal): Promise<IngenicoOpenReceipt | null> {
    const key = terminalKey(terminal);
    if (this.inflight.has(key) || this.glances.has(key)) return null;
    const glance = this.ask(terminal, 'has_handle', { waitMs: GLANCE_MS })
      .then(readOpenReceipt)
      .catch(() => null)
      .finally(() => this.glances.delete(key));
    this.glances.set(key, glance);
    return glance;
  }

  async payment(terminal: IngenicoTerminal, body: IngenicoSaleBody): Promise<IngenicoDeviceResult> {
    return readDeviceResult(await this.deviceRequest(terminal, 'payment', { waitMs: PAYMENT_WAIT_MS, body }));
  }

  /** Goes on with the open receipt. Without payments the device finishes one that is paid, and prints it. */
  async paymentResume(
    terminal: IngenicoTerminal,
    payments: readonly DevicePayment[],
  ): Promise<IngenicoDeviceResult> {
    const wanted = { waitMs: PAYMENT_WAIT_MS, body: { payments } };
    return readDeviceResult(await this.deviceRequest(terminal, 'payment_resume', wanted));
  }

  /** A lost answer is no failure when the device has no receipt any more. */
  async voidAll(terminal: IngenicoTerminal): Promise<IngenicoDeviceResult> {
    try {
      return readDeviceResult(await this.deviceRequest(terminal, 'void_all', { waitMs: 60_000 }));
    } catch (error) {
      if (error instanceof IngenicoDeviceBusyError) throw error;
      const left = await this.openReceipt(terminal).catch(() => null);
      if (!left || isOpen(left)) throw error;
      return readDeviceResult({ status: true });
    }
  }

  /** What this till is waiting for at the terminal. */
  deviceBusy(terminal: IngenicoTerminal): { endpoint: string; sinceMs: number } | null {
    const running = this.inflight.get(terminalKey(terminal));
    return running ? { endpoint: running.endpoint, sinceMs: Date.now() - running.startedAt } : null;
  }

  /** Whether the terminal's device is at its bridge; another one would print somebody else's receipt. */
  async verifyDevice(terminal: IngenicoTerminal): Promise<IngenicoDeviceCheck> {
    if (!terminal.device?.trim()) return { ok: true };
    try {
      return checkDeviceList(terminal, await this.devices(terminal.ip, 5_000));
    } catch {
      return { ok: false, reason: 'unreachable', detail: '' };
    }
  }

  /** Finds the port of a bridge whose address was typed without one. Null when nobody answers there. */
  async resolveBridgeAddress(address: string): Promise<string | null> {
    const host = cleanAddress(address);
    if (!host || hasPort(host)) return host || null;
    const places = [8080, 8081].map((port) => `${host}:${port}`);
    const isThere = (ip: string) =>
      this.ping({ name: '', ip }, 4_000).then(
        (answer) => answer === 'pong',
        () => false,
      );
    const found = await Promise.all(places.map(isThere));
    return places.find((_, i) => found[i]) ?? null;
  }

  // The server's part

  /** Has the server write the sale as the device wants it. */
  buildSale(body: {
    desk_id: string;
    pays: PaysMap | PaysList;
    pay_amount: number;
    selected_unique_ids: readonly string[] | null;
    order_no: string;
    device: IngenicoTerminal;
    invoice: object | null;
  }): Promise<IngenicoSaleBody> {
    return this.tell('build_sale', body, (data) => {
      const sale = recordOf(data);
      const total = numberOf(sale?.['total']);
      const payments = sale?.['payments'];
      if (total === null || !Array.isArray(payments)) throw new Error('The server has built no sale');
      return { ...sale, total, payments };
    });
  }

  /** The same for payments that go on with an open receipt: one for each line. */
  paymentLines(pays: PaysList, ticket: 'sale' | 'food'): Promise<readonly DevicePayment[]> {
    return this.tell('payment_lines', { pays, ticket }, (data) => {
      const payments = listOf(data);
      if (payments.length !== pays.length) throw new Error('The server has left out payments');
      return payments as DevicePayment[];
    });
  }

  /** Whose receipt it is; null when the server knows no sale for it. */
  findReceiptSale(
    terminal: IngenicoTerminal,
    { ZNo: zno, FNo: fno, TotalReceiptAmount: amount }: IngenicoOpenReceipt,
  ): Promise<IngenicoReceiptSale | null> {
    const body = { zno, fno, amount, device: deviceInfo(terminal) };
    return this.tell('find_receipt_sale', body, readReceiptSale, silently);
  }

  /** The order number of the sale to which a receipt belongs; '' when the server does not say. */
  async ownerOf(terminal: IngenicoTerminal, receipt: IngenicoOpenReceipt): Promise<string> {
    const sale = await this.findReceiptSale(terminal, receipt).catch(() => null);
    return sale?.order_no ?? '';
  }

  /** Records what the device has taken, and closes the desk or the paid part of it. */
  confirm(body: ServerRecord & { desk_id: string; pays: PaysMap }): Promise<unknown> {
    return this.tell('confirm', body, (data) => data, silently);
  }

  /** For whoever has to find out later where money has gone. Nobody waits for it. */
  logDeviceResult(terminal: IngenicoTerminal, entry: ServerRecord): void {
    const body = { ...entry, device: deviceInfo(terminal) };
    void this.tell('log', body, () => undefined, silently).catch(() => undefined);
  }

  /** Nobody waits for what is asked in the background too. */
  private async tell<T>(
    path: string,
    body: object,
    read: (data: unknown) => T,
    options: CallOptions = { ownToast: true },
  ): Promise<T> {
    const url = `${environment.ingenico_url}/${path}`;
    return this.calls.post(url, { ...body, rest_id: this.calls.restId() }, read, {
      waitMs: SERVER_WAIT_MS,
      ...options,
    });
  }

  // The way to the bridge

  /** Takes the terminal until the request has ended, however long the caller waits for it. */
  private async deviceRequest(
    terminal: IngenicoTerminal,
    endpoint: string,
    request: Endpoint,
  ): Promise<unknown> {
    const key = terminalKey(terminal);
    await this.glances.get(key);
    const running = this.deviceBusy(terminal);
    if (running) {
      console.warn('[Ingenico] cihaz meşgul, istek GÖNDERİLMEDİ', endpoint, running);
      throw new IngenicoDeviceBusyError(running.endpoint, running.sinceMs);
    }
    this.inflight.set(key, { endpoint, startedAt: Date.now() });
    const { waitMs } = request;
    const answer = this.ask(terminal, endpoint, { ...request, waitMs: waitMs + LONGER_MS }).finally(() =>
      this.inflight.delete(key),
    );
    return within(waitMs, answer, () =>
      console.warn(
        '[Ingenico] ekran beklemeyi bıraktı; istek cihazda sürüyor, cihaz bitene kadar yeni istek gönderilmez',
        endpoint,
        waitMs,
      ),
    );
  }

  /** Support reads these lines when somebody asks what a device was told. */
  private async ask(terminal: IngenicoTerminal, endpoint: string, request: Endpoint): Promise<unknown> {
    const { waitMs, body, isText } = request;
    const url = endpoint === 'devices' ? `${baseUrl(terminal.ip)}/devices` : deviceUrl(terminal, endpoint);
    const start = Date.now();
    console.info('[Ingenico] cihaz →', endpoint, url, `timeout=${waitMs}ms`);
    try {
      const text = body && JSON.stringify(body);
      const answer = window.desktopApi?.ingenico
        ? await askThroughShell(url, { waitMs, body: text, isText })
        : await this.devicesNearby.send(url, { waitMs, body: text, isText });
      console.info('[Ingenico] cihaz ←', endpoint, Date.now() - start, summaryOf(answer));
      return answer;
    } catch (error) {
      const { status, body: said } = bridgeFailure(error);
      const reason = recordOf(said)?.['proxy_error'] ?? (error as Error).message;
      console.warn(
        '[Ingenico] cihaz ✗',
        endpoint,
        Date.now() - start,
        `status=${status || '-'}`,
        (error as Error).name,
        reason,
      );
      throw error;
    }
  }
}

/** The desktop shell reaches what a browser may not. It answers every request, and fails none. */
async function askThroughShell(
  url: string,
  { waitMs, body, isText }: { waitMs: number; body?: string; isText?: boolean },
): Promise<unknown> {
  const method = body === undefined ? 'GET' : 'POST';
  const request = window.desktopApi!.ingenico.request({ url, method, body, timeoutMs: waitMs });
  const answer = await within(waitMs + SHELL_LONGER_MS, request);
  const text = answer.body ?? '';
  if (answer.status >= 200 && answer.status < 300) return isText ? text : text ? JSON.parse(text) : null;
  throw new HttpErrorResponse({
    url,
    status: answer.status || 0,
    error: parsed(text) || answer.error || null,
  });
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text; // An error page, or nothing at all.
  }
}

async function within<T>(waitMs: number, answer: Promise<T>, givenUp = () => {}): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      givenUp();
      reject(new TimeoutError());
    }, waitMs);
  });
  // Whoever has given up hears nothing of a late failure.
  answer.catch(() => undefined);
  return Promise.race([answer, late]).finally(() => clearTimeout(timer));
}

function readReceiptSale(data: unknown): IngenicoReceiptSale | null {
  const sale = recordOf(data);
  if (!sale) return null;
  const lines = listOf(sale['selected_unique_ids']).map(textOf);
  return {
    desk_id: textOf(sale['desk_id']),
    desk_name: textOf(sale['desk_name']),
    closed: sale['closed'] === true,
    pays: readPaysList(sale['pays']),
    order_no: textOf(sale['order_no']),
    selected_unique_ids: lines.length ? lines : null,
    invoice: recordOf(sale['invoice']),
  };
}

function summaryOf(answer: unknown): unknown {
  const said = recordOf(answer);
  if (!said) return textOf(answer).slice(0, 60);
  const { status, errcode, cancelled, FNo, ZNo } = said;
  return {
    ...{ status, errcode, cancelled, FNo, ZNo },
    err_desc: textOf(said['err_desc']).slice(0, 120),
    total: said['TotalReceiptAmount'],
    paid: said['TotalReceiptPayment'],
  };
}
