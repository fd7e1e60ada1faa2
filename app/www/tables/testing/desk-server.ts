import { HttpBackend, HttpErrorResponse, HttpEvent, HttpRequest, HttpResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Observable } from 'rxjs';
import { vi } from 'vitest';
import { Desk, DeskStatus, readDesk } from '../../checks/desk';
import { ServerRecord, listOf, recordOf } from '../../core/records/server-record';
import { DeskActionsService } from '../desks/desk-actions.service';
import { LiveDesks } from '../saloons/live-desks';
import { tablesBed } from './tables-bed';

/** `lost`: done, but nobody hears of it. `late`: done long after the till has given it up. `down`: never arrives. */
type Fault = 'lost' | 'late' | 'down' | 'refused' | 'broken' | { slowMs: number };

const LATE_MS = 15_000;

/**
 * A till with Ayşe at it, and a server with one table of which both know. The test's own clock runs: `wait` lets seconds
 * pass. `asked` lists what the server was asked to change, in the order in which it happened.
 */
export class DeskServer extends HttpBackend {
  readonly record: Record<string, unknown>;
  readonly asked: string[] = [];
  isDown = false;
  /** It starts anew, and refuses whatever is asked: by itself without a word, or its proxy does. */
  isStarting: 'server' | 'proxy' | '' = '';
  readonly till;
  private readonly faults: [path: string, fault: Fault][] = [];

  constructor(fields: object = {}) {
    super();
    this.record = {
      _id: 'd',
      name: 'Masa 4',
      room_id: 'a',
      status: DeskStatus.free,
      locked_by: null,
      ...fields,
    };
    vi.useFakeTimers();
    this.till = tablesBed({ provide: HttpBackend, useValue: this });
    const live = TestBed.inject(LiveDesks);
    live.show([this.desk()], live.ask());
  }

  desk(): Desk {
    return readDesk(structuredClone(this.record)) as Desk;
  }

  /** The next requests to these addresses go wrong, one after another. */
  spoil(...faults: [path: string, fault: Fault][]): void {
    this.faults.push(...faults);
  }

  async wait(seconds = 1): Promise<void> {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(1);
  }

  /** The person at the till taps the table, which opens. */
  async open(): Promise<void> {
    void TestBed.inject(DeskActionsService).open(this.shown());
    await this.wait();
    this.asked.length = this.till.told.length = 0;
  }

  /** The table as the till shows it. */
  shown(): Desk {
    return TestBed.inject(LiveDesks).find('d') as Desk;
  }

  handle(request: HttpRequest<unknown>): Observable<HttpEvent<unknown>> {
    const place = this.faults.findIndex(([path]) => request.url.endsWith(path));
    const fault = place < 0 ? undefined : this.faults.splice(place, 1)[0][1];
    return new Observable((caller) => {
      const answer = (status: number, body: unknown) => {
        if (status === 200) caller.next(new HttpResponse({ status, body }));
        else caller.error(new HttpErrorResponse({ status, error: body }));
        caller.complete();
      };
      if (this.isStarting === 'proxy') return void setTimeout(() => answer(404, '404 page not found'), 20);
      if (this.isStarting) return void setTimeout(() => answer(200, { status: false }), 20);
      if (this.isDown || fault === 'down') return void setTimeout(() => answer(0, null), 20);
      const ms = fault === 'late' ? LATE_MS : typeof fault === 'object' ? fault.slowMs : 20;
      // It goes on also when the caller has hung up.
      setTimeout(() => {
        if (fault === 'broken') return answer(500, { status: false, message: 'busy' });
        const body = fault === 'refused' ? { status: false } : this.answerTo(request);
        if (fault === 'lost') answer(0, null);
        else answer(200, body);
      }, ms);
    });
  }

  private answerTo({ url, body }: HttpRequest<unknown>): object {
    const { record } = this;
    const data = recordOf(body);
    const check = recordOf(record['adisyon']);
    const hasLines = listOf(check?.['items']).length > 0;
    const path = url.split('/').slice(-2).join('/');
    if (path === 'saloon/get')
      return { status: true, data: { _id: 'a', desks: record['isGone'] ? [] : [record] } };
    if (path === 'saloon/get_saloons') return { status: true, data: [{ _id: 'a', name: 'a' }] };
    if (record['isGone']) return { status: false, message: 'desk not found' };
    if (path === 'table/save') this.save(recordOf(data?.['table']) as ServerRecord, hasLines);
    else if (path !== 'table/get') {
      this.asked.push(path);
      if (hasLines) return { status: false, message: 'it has an open check' };
      if (path === 'table/remove') record['isGone'] = true;
      else Object.assign(record, { status: DeskStatus.free, locked_by: null, adisyon: null });
    }
    return { status: true, data: structuredClone(record) };
  }

  private save({ name, status, locked_by }: ServerRecord, hasLines: boolean): void {
    this.asked.push(locked_by ? `${status} ${locked_by}` : `${status}`);
    Object.assign(this.record, { name, status, locked_by });
    if (status === DeskStatus.free && !hasLines) this.record['adisyon'] = null;
  }
}
