import { HttpClient, HttpContext, HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { firstValueFrom, timeout } from 'rxjs';
import { ServerRecord, recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { SKIP_ERROR_TOAST, SKIP_LOADING } from '../../core/requests/request-options';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { isKeptOnDevice, keepOnDevice, readFromDevice } from '../../core/storage/device-storage';
import { KampoOperations } from './kampo-operations';
import {
  KampoDesk,
  KampoIdentity,
  KampoResult,
  NO_ANSWER,
  readIdentity,
  readKampoResult,
} from './kampo-records';

const WAIT_MS = 20_000;
const MEAL_PAY_WAIT_MS = 45_000;
const DEVICE_KEY = 'kampo_cihaz_no';

/**
 * Speaks with the meal service of a campus. It belongs to somebody else: it gets its own key and never the session's token.
 * No call fails; whoever calls says what an answer means.
 */
@Injectable({ providedIn: 'root' })
export class KampoService {
  private readonly http = inject(HttpClient);
  private readonly storage = inject(TokenStorageService);
  private readonly operations = inject(KampoOperations);

  /** Who shows this code? */
  async identify(code: string, desk: KampoDesk): Promise<KampoResult & { identity?: KampoIdentity }> {
    const body = { yontem: 'qr', deger: code, misafir_destekli: true };
    const result = await this.ask('kampo_identify', body, desk);
    if (result.sonuc !== 'tamam') return result;
    return { ...result, identity: readIdentity(result.veri ?? {}, result.istekId) };
  }

  /** Takes a right or money. Under the same `request_id` it happens once, however often it is asked for. */
  mealPay(body: ServerRecord, desk: KampoDesk): Promise<KampoResult> {
    return this.ask('kampo_meal_pay', body, desk, MEAL_PAY_WAIT_MS);
  }

  status(request_id: string, desk: KampoDesk): Promise<KampoResult> {
    return this.ask('kampo_meal_status', { request_id }, desk);
  }

  /**
   * Nobody waits for a payment any more. When it had gone through after all the answer holds it, unless the guest has paid
   * otherwise by now (`kart_alindi`): then the service settles it.
   */
  abandon(request_id: string, sebep: string, kart_alindi: boolean, desk: KampoDesk): Promise<KampoResult> {
    return this.ask('kampo_meal_abandon', { request_id, sebep, kart_alindi }, desk);
  }

  /** Gives back what was taken; never twice. */
  iptal(request_id: string, sebep: string, desk: KampoDesk, gelir_id?: string): Promise<KampoResult> {
    return this.ask('kampo_meal_cancel', { request_id, sebep, ...(gelir_id && { gelir_id }) }, desk);
  }

  /** For whoever has to find out later where a right has gone. Nobody waits for it, and nobody misses it. */
  log(event: string, desk: KampoDesk, extra: ServerRecord = {}): void {
    const body = { olaylar: [{ ...this.commonFields(desk), olay: event, ...extra }] };
    const context = new HttpContext().set(SKIP_LOADING, true).set(SKIP_ERROR_TOAST, true);
    this.http
      .post(addressOf('kampo_log'), body, { headers: kampoHeaders(), context })
      .pipe(timeout(WAIT_MS))
      .subscribe({ error: () => undefined });
  }

  /** A payment that holds this person's right or money is on its way to the books, or did not get there. */
  underWay(kisi: unknown, isUnderWay: boolean): void {
    const request_id = textOf(recordOf(kisi)?.['request_id']);
    if (request_id) this.operations.change(request_id, { yaziliyor: isUnderWay ? Date.now() : undefined });
  }

  /** It stands in the books: the campus owes nobody anything. */
  booked(kisi: unknown): void {
    const request_id = textOf(recordOf(kisi)?.['request_id']);
    const operation = request_id ? this.operations.find(request_id) : null;
    if (!operation) return;
    this.operations.remove(request_id);
    const { desk_id: id, desk_name: name, mod } = operation;
    if (mod === 'bakiye') this.log('pos.bakiye_odendi', { id, name }, { request_id });
  }

  /** Who works here, for the service's own records. */
  staffName(): string {
    const member = this.storage.getPersonnel();
    return textOf(member?.email) || textOf(member?.['name']) || this.storage.getUserName() || 'Kampo';
  }

  private async ask(
    path: string,
    content: ServerRecord,
    desk: KampoDesk,
    waitMs = WAIT_MS,
  ): Promise<KampoResult> {
    const body = { ...this.commonFields(desk), ...content };
    const context = new HttpContext().set(SKIP_ERROR_TOAST, true);
    const options = { headers: kampoHeaders(), context, observe: 'response' } as const;
    try {
      const answer = this.http.post<unknown>(addressOf(path), body, options).pipe(timeout(waitMs));
      return read(await firstValueFrom(answer)) ?? NO_ANSWER;
    } catch (error) {
      return (error instanceof HttpErrorResponse && readFailure(error)) || NO_ANSWER;
    }
  }

  /** What comes with every request. */
  private commonFields({ id, name }: KampoDesk): ServerRecord {
    return {
      rest_id: this.storage.getRestId(),
      rest_name: textOf(this.storage.getRest()?.name),
      desk_id: id,
      desk_name: name,
      personel: this.staffName(),
      cihaz: deviceNumber(),
      client_ts: new Date().toISOString(),
    };
  }
}

export const kampoHeaders = () => ({
  'Content-Type': 'application/json',
  'X-Kampo-Key': environment.kampo_api_key,
});

/** Of a payment; 16 bytes of chance. */
export const newRequestId = (): string => `MV-${randomHex(16)}`;

const addressOf = (path: string): string => `${environment.kampo_api_base.replace(/\/+$/, '')}/${path}/`;

interface Answer {
  headers: { get(name: string): string | null };
}

function read({ body, headers }: Answer & { body: unknown }): KampoResult | null {
  const answer = recordOf(body);
  const isAnswer = answer && ('status' in answer || 'data' in answer);
  return isAnswer ? readKampoResult(answer, headers.get('X-Kampo-Istek-Id') ?? undefined) : null;
}

/** A no may come with the status of an error. From a server in trouble it counts only when it says why. */
function readFailure({ error, headers, status }: HttpErrorResponse): KampoResult | null {
  const result = read({ body: error, headers });
  const isInTrouble = status >= 500 || [408, 409, 429].includes(status);
  if (!result || !isInTrouble || result.veri?.['sonuc']) return result;
  return result.reason || result.title ? { ...result, isShaky: true } : null;
}

/** This device has one for as long as it keeps anything. */
function deviceNumber(): string {
  const known = readFromDevice(DEVICE_KEY);
  if (known && isKeptOnDevice(DEVICE_KEY)) return known;
  const fresh = `KX-${randomHex(8)}`;
  return keepOnDevice(DEVICE_KEY, fresh) ? fresh : 'KX-bilinmiyor';
}

function randomHex(bytes: number): string {
  const random = crypto.getRandomValues(new Uint8Array(bytes));
  return Array.from(random, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
