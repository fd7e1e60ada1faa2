import type { Call, Routes } from '../calls.ts';
import { codesIn } from '../demo/dishes.ts';
import { drinks } from '../demo/menu/drinks.ts';
import { sellPastMonth } from '../demo/past-month.ts';
import { readPaper } from '../printers/paper.ts';
import { printerPlaces } from '../printers/printers.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { guestPhones } from './guest-phones.ts';
import { hungryCity } from './platform-orders.ts';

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

export interface PrintJob {
  printer: string;
  /** In base64. */
  bytes: string;
  text: string;
}

/** What came in and what was printed. */
export class Control {
  private requests: RecordedRequest[] = [];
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

  reset(): void {
    this.requests = [];
    this.printJobs = [];
  }
}

/** For tests, and for whoever wants to see what happens when things break. */
export const controlRoutes: Routes<Call> = {
  ...guestPhones,
  ...hungryCity,

  'POST /__local/reset': ({ server, body }) => {
    server.reset(body['size'] === 'large' ? 'large' : 'demo');
    return {};
  },

  /** What was sold from the first of this month until now: as many checks as `count` says. */
  'POST /__local/past-month': ({ server, body }) => {
    for (const business of server.state.businesses) sellPastMonth(business, Number(body['count']) || 500);
    return {};
  },

  'GET /__local/requests': ({ server }) => server.control.recorded(),

  'DELETE /__local/requests': ({ server }) => {
    server.control.forgetRequests();
    return {};
  },

  'POST /__local/faults': ({ server, body }) => {
    if (!server.faults.add(body)) throw new Refusal('A fault needs a path and a kind.', null, 400);
    return {};
  },

  /** Ends them, and lets go what they held back. */
  'DELETE /__local/faults': ({ server }) => {
    server.faults.end();
    return {};
  },

  /** All tables with their checks, whoever has them open. */
  'GET /__local/desks': ({ server: { state } }) =>
    state.businesses.flatMap(({ saloons }) => saloons.flatMap(({ desks }) => desks)),

  /** What guests were charged, and what was booked for it, oldest first: each has to be there once. */
  'GET /__local/ledger': ({ server: { state } }) => ({
    charges: state.charges,
    bookings: state.businesses.flatMap((business) => business.receipts),
    /** Each booking names its own. */
    days: state.businesses.flatMap((business) => business.days),
    expenses: state.businesses.flatMap((business) => business.expenses),
    fiscalReceipts: state.fiscalReceipts,
  }),

  /** The codes that a real server would send by e-mail. */
  'GET /__local/codes': ({ server }) => server.state.codes.list(),

  /** The next order's gifts are not saved (`reason` "PRIZE_SKIPPED"), or it is refused ("PRIZE_NOT_AVAILABLE"). */
  'POST /__local/prizes': ({ server, body }) => {
    server.state.prizeTrouble = body['reason'] as typeof server.state.prizeTrouble;
    return {};
  },

  'POST /__local/delete-approvals': ({ server, body }) => {
    server.state.deleteApprovals.channels = (body['channels'] ?? []) as string[];
    return {};
  },

  /** How managers answer from now on; more than a minute late is too late for a till. */
  'POST /__local/manager': ({ server: { state }, body }) =>
    (state.manager = { answer: 'yes', delayMs: 0, message: '', ...body }),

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
    const job = String(body['job'] ?? '');
    if (server.state.printed.has(job)) return { ok: true };
    if (job) server.state.printed.add(job);
    const bytes = Buffer.from(String(body['dataBase64']), 'base64');
    server.paperOut(printer.name, readPaper(bytes), bytes);
    return { ok: true };
  },

  'POST /__local/settings': ({ server, body }) => server.changeSettings(() => body),

  /** Of the demo's goods. */
  'GET /__local/barcodes': () => codesIn(drinks),

  'GET /__local/devices': ({ server: { devices } }) => devices.all.map((device) => devices.stateOf(device)),

  /** Switches a device on or off for the business (`on`), says what guests do at it (`guest`), or breaks it (`trouble`). */
  'POST /__local/devices/:device': ({ server, path, body }) => server.devices.change(path['device'], body),

  /** What only this device does by itself. */
  'POST /__local/devices/:device/act': ({ server, path, body }) =>
    server.devices.find(path['device']).act?.(body) ?? {},

  'GET /__local/print-jobs': ({ server }) => server.control.papers(),

  'POST /__local/channel': ({ server, body }) => {
    server.setChannelsUp(body['up'] !== false);
    return {};
  },

  'POST /__local/tokens': ({ server, body }) => {
    if (typeof body['accessSeconds'] === 'number') server.tokens.accessSeconds = body['accessSeconds'];
    if (typeof body['reuseMs'] === 'number') server.tokens.reuseMs = body['reuseMs'];
    if (body['expireNow']) server.tokens.expireAll();
    return {};
  },
};
