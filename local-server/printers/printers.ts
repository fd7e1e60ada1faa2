import { createServer, type Server, type Socket } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';
import { readPaper } from './paper.ts';

export type PrinterState = 'ready' | 'slow' | 'out of paper' | 'gone' | 'one connection';

/** How a printer with one connection treats people. */
export interface Manners {
  /** What others meet while it is busy. */
  busy: 'refuses' | 'resets' | 'hangs up';
  /** How a connection ends whose job is printed. */
  afterwards: 'hangs up' | 'resets' | 'waits for the till';
}

/** For how long such a printer is busy after a connection. */
const BUSY_MS = 300;
/** How long it takes to notice that somebody else has connected. */
const NOTICE_MS = 30;

export const printerPlaces = [
  { name: 'Mutfak', address: '127.0.0.31' },
  { name: 'Bar', address: '127.0.0.32' },
  { name: 'Adisyon', address: '127.0.0.33' },
];

/** Starts the three printers of the demo business. `onPaper` gets every printout, in the order of its printer. */
export async function startPrinters(options: {
  /** 9100, as on real printers; 0 gives each a free port. */
  port?: number;
  onPaper(printer: string, paper: string, bytes: Uint8Array): void;
}): Promise<{ printers: StandInPrinter[]; close(): Promise<void> }> {
  const printers = printerPlaces.map(
    ({ name, address }) =>
      new StandInPrinter(name, address, (paper, bytes) => options.onPaper(name, paper, bytes)),
  );
  const troubles = await Promise.all(printers.map((printer) => printer.start(options.port ?? 9100)));
  // macOS has only 127.0.0.1 until the others are added.
  const silent = troubles.flatMap((trouble) => trouble ?? []);
  if (silent.length)
    console.warn(`Printers that stay silent here, while all else works: ${silent.join(', ')}`);
  return {
    printers,
    close: async () => void (await Promise.all(printers.map((printer) => printer.become('gone')))),
  };
}

/**
 * A network printer that can be slow, out of paper or gone. Like a real one, it takes one job after another; in the state
 * 'one connection' it listens to nobody else meanwhile, and for a moment longer.
 */
export class StandInPrinter {
  readonly name: string;
  readonly address: string;
  port = 0;
  private readonly onPaper: (paper: string, bytes: Uint8Array) => void;
  private readonly connections = new Set<Socket>();
  private server?: Server;
  private state: PrinterState = 'ready';
  private manners: Manners = { busy: 'refuses', afterwards: 'hangs up' };
  private isBusy = false;
  private lastJob = Promise.resolve();
  private paperIsBack = () => {};
  private hasPaper = Promise.resolve();

  constructor(name: string, address: string, onPaper: (paper: string, bytes: Uint8Array) => void) {
    this.name = name;
    this.address = address;
    this.onPaper = onPaper;
  }

  /** Answers why it can't be reached, if it can't. */
  start(port: number): Promise<string | null> {
    const server = createServer({ pauseOnConnect: true }, (socket) => {
      if (this.state !== 'one connection') this.connect(socket);
      else if (this.isBusy) turnAway(socket, this.manners.busy);
      else void this.serveAlone(socket);
    });
    return new Promise((resolve) => {
      server.once('error', (error: NodeJS.ErrnoException) =>
        resolve(`${this.name} (${this.address}:${port}, ${error.code ?? error.message})`),
      );
      server.listen(port, this.address, () => {
        this.server = server;
        this.port = (server.address() as { port: number }).port;
        resolve(null);
      });
    });
  }

  async become(state: PrinterState, manners: Partial<Manners> = {}): Promise<void> {
    const was = this.state;
    this.state = state;
    this.manners = { ...this.manners, ...manners };
    if (state === 'out of paper' && was !== state)
      this.hasPaper = new Promise((resolve) => (this.paperIsBack = resolve));
    else this.paperIsBack();

    if (state === 'gone') {
      for (const socket of this.connections) socket.destroy();
      await this.stopListening();
    } else if (!this.server && was === 'gone') await this.start(this.port);
  }

  private stopListening(): Promise<void> {
    const server = this.server;
    this.server = undefined;
    return new Promise((resolve) => (server ? server.close(() => resolve()) : resolve()));
  }

  private remember(socket: Socket): void {
    this.connections.add(socket);
    socket.on('close', () => this.connections.delete(socket));
  }

  private async serveAlone(socket: Socket): Promise<void> {
    this.remember(socket);
    this.isBusy = true;
    if (this.manners.busy === 'refuses') void this.stopListening();
    socket.allowHalfOpen = true;
    const chunks: Buffer[] = [];
    socket.on('data', (chunk) => chunks.push(chunk));
    socket.on('error', () => {});
    const isOver = new Promise((resolve) => socket.on('close', resolve));
    socket.on('end', () => {
      const bytes = Buffer.concat(chunks);
      if (bytes.length > 0) this.onPaper(readPaper(bytes), bytes);
      if (this.manners.afterwards === 'hangs up') socket.end();
      if (this.manners.afterwards === 'resets') socket.resetAndDestroy();
    });
    socket.resume();
    // Only who talks learns that nobody listens any more.
    const talk = setInterval(() => socket.write('status'), 200);
    await isOver;
    clearInterval(talk);
    await wait(BUSY_MS);
    this.isBusy = false;
    if (!this.server && this.state !== 'gone') await this.start(this.port);
  }

  private connect(socket: Socket): void {
    this.remember(socket);
    this.lastJob = this.lastJob
      .then(() => this.print(socket))
      .catch((error) => console.warn(`The printer "${this.name}" lost a job: ${error.message}`));
    // Told above, when the job's turn comes.
    socket.on('error', () => {});
  }

  private async print(socket: Socket): Promise<void> {
    await this.hasPaper;
    if (this.state === 'slow') await wait(1500);
    const bytes = await buffer(socket);
    if (bytes.length > 0) this.onPaper(readPaper(bytes), bytes);
  }
}

function turnAway(socket: Socket, how: Manners['busy']): void {
  socket.on('error', () => {});
  setTimeout(() => (how === 'hangs up' ? socket.destroy() : socket.resetAndDestroy()), NOTICE_MS);
}
