import type { Call, Routes } from '../calls.ts';
import { readPaper } from '../printers/paper.ts';
import { printerPlaces } from '../printers/printers.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';

export interface RecordedRequest {
  method: string;
  path: string;
  query: Fields;
  headers: Fields;
  body: unknown;
  /** None while the answer is outstanding, and for a request whose connection was cut. */
  status?: number;
  at: string;
}

export interface Fault {
  method: string;
  path: string;
  /** How many more requests it hits. */
  times: number;
  kind: 'answer' | 'delay' | 'lose-answer' | 'refuse';
  status: number;
  body: unknown;
  delayMs: number;
}

export interface PrintJob {
  printer: string;
  /** In base64. */
  bytes: string;
  text: string;
}

const kinds = ['answer', 'delay', 'lose-answer', 'refuse'];

/** The last requests, and the faults that wait for the next ones. */
export class Control {
  private requests: RecordedRequest[] = [];
  private faults: Fault[] = [];
  private printJobs: PrintJob[] = [];

  record(request: RecordedRequest): void {
    this.requests.push(request);
    // A server that runs for days keeps the last hours only.
    if (this.requests.length > 20_000) this.requests.splice(0, 10_000);
  }

  recorded(): readonly RecordedRequest[] {
    return this.requests;
  }

  printed(job: PrintJob): void {
    this.printJobs = [...this.printJobs.slice(-999), job];
  }

  papers(): readonly PrintJob[] {
    return this.printJobs;
  }

  forgetRequests(): void {
    this.requests = [];
  }

  add(fault: Fault): void {
    this.faults.push(fault);
  }

  /** The fault that this request meets, if any. */
  takeFault(method: string, path: string): Fault | undefined {
    const fault = this.faults.find((one) => one.method === method && one.path === path);
    if (fault && --fault.times <= 0) this.faults.splice(this.faults.indexOf(fault), 1);
    return fault;
  }

  reset(): void {
    this.requests = [];
    this.faults = [];
    this.printJobs = [];
  }
}

/** For tests, and for whoever wants to see what happens when things break. */
export const controlRoutes: Routes<Call> = {
  'POST /__local/reset': ({ server, body }) => {
    server.reset(body['size'] === 'large' ? 'large' : 'demo');
    return {};
  },

  'GET /__local/requests': ({ server }) => server.control.recorded(),

  'DELETE /__local/requests': ({ server }) => {
    server.control.forgetRequests();
    return {};
  },

  'POST /__local/faults': ({ server, body }) => {
    const {
      method = 'GET',
      path,
      times = 1,
      kind = 'answer',
      status = 500,
      body: answer = {},
      delayMs = 0,
    } = body;
    if (!path || !kinds.includes(String(kind)))
      throw new Refusal('A fault needs a path and a kind.', null, 400);
    server.control.add({ method, path, times, kind, status, body: answer, delayMs } as Fault);
    return {};
  },

  /** The codes that a real server would send by e-mail. */
  'GET /__local/codes': ({ server }) => server.state.codes.list(),

  'POST /__local/emit': ({ server, body }) => {
    const { event, payload, room } = body;
    // What a guest asks for stays until somebody deals with it.
    if (event === 'qr_request')
      for (const business of server.state.businesses)
        if (!room || business.rest._id === room) business.guestRequests.push(payload as Fields);
    server.channel.emit(String(event), payload, room as string | undefined);
    return {};
  },

  /** A browser reaches no printer: while developing, its pages print here. */
  'POST /__local/print': ({ server, body }) => {
    const printer = printerPlaces.find((place) => place.address === body['ip']);
    if (!printer) return { ok: false, message: `${body['ip']} adresindeki yazıcıya ulaşılamadı.` };
    const bytes = Buffer.from(String(body['dataBase64']), 'base64');
    server.paperOut(printer.name, readPaper(bytes), bytes);
    return { ok: true };
  },

  'GET /__local/print-jobs': ({ server }) => server.control.papers(),

  'POST /__local/channel': ({ server, body }) => {
    server.channel.setUp(body['up'] !== false);
    return {};
  },

  'POST /__local/tokens': ({ server, body }) => {
    if (typeof body['accessSeconds'] === 'number') server.tokens.accessSeconds = body['accessSeconds'];
    if (body['expireNow']) server.tokens.expireAll();
    return {};
  },
};
