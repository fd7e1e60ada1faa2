import { createServer, type Server, type Socket } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';
import { readPaper } from './paper.ts';

export type PrinterState = 'ready' | 'slow' | 'out of paper' | 'gone';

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

/** A network printer that can be slow, out of paper or gone. Like a real one, it takes one job after another. */
class StandInPrinter {
  readonly name: string;
  readonly address: string;
  port = 0;
  private readonly onPaper: (paper: string, bytes: Uint8Array) => void;
  private readonly connections = new Set<Socket>();
  private server?: Server;
  private state: PrinterState = 'ready';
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
    const server = createServer({ pauseOnConnect: true }, (socket) => this.connect(socket));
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

  async become(state: PrinterState): Promise<void> {
    const was = this.state;
    this.state = state;
    if (state === 'out of paper' && was !== state)
      this.hasPaper = new Promise((resolve) => (this.paperIsBack = resolve));
    else this.paperIsBack();

    if (state === 'gone') {
      for (const socket of this.connections) socket.destroy();
      const server = this.server;
      this.server = undefined;
      await new Promise<void>((resolve) => (server ? server.close(() => resolve()) : resolve()));
    } else if (!this.server && was === 'gone') await this.start(this.port);
  }

  private connect(socket: Socket): void {
    this.connections.add(socket);
    socket.on('close', () => this.connections.delete(socket));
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
