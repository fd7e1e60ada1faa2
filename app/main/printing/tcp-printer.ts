import { connect } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { PrintError } from './print-error.ts';

/** In ms. */
export interface Patience {
  /** How long a connection with a job may be silent, and how long one is looked for. */
  job: number;
  /** How long a connection may be silent after its job. */
  afterwards: number;
}

const usual: Patience = { job: 8000, afterwards: 3000 };

/**
 * Many printers serve one connection at a time, and are busy for a moment after it. They turn others away within this time,
 * also after they have let them connect: what was sent by then would be lost.
 */
const SETTLED_MS = 100;
const RETRY_MS = 100;

/** When each printer took its last job from this till. */
const lastTaken = new Map<string, number>();

/**
 * Sends the bytes to a network printer. Done when the system has taken them all; no printer says when it has printed. One that
 * is busy is asked again for a while after `askedAt`, when somebody wanted the job printed.
 */
export async function sendTcp(
  address: string,
  port: number,
  bytes: Uint8Array,
  { askedAt = performance.now(), patience = usual }: { askedAt?: number; patience?: Patience } = {},
): Promise<void> {
  const printer = `${address}:${port}`;
  const until = Math.max(askedAt, lastTaken.get(printer) ?? 0) + patience.job;
  for (;;) {
    const turnedAway = await offer(address, port, bytes, patience);
    if (!turnedAway) break;
    if (performance.now() >= until) throw turnedAway;
    await wait(RETRY_MS);
  }
  lastTaken.set(printer, performance.now());
}

/** Answers null when the bytes are taken, and with what went wrong when none has left; fails when some may have. */
function offer(
  address: string,
  port: number,
  bytes: Uint8Array,
  patience: Patience,
): Promise<PrintError | null> {
  return new Promise((resolve, reject) => {
    const socket = connect({ host: address, port });
    let hasBegun = false;
    const end = (reason: string) => {
      const message = `Yazıcıya bağlanılamadı (${address}): ${reason}`;
      const error = new PrintError('UNREACHABLE', message, { printer: address, reason });
      if (hasBegun) reject(error);
      else resolve(error);
    };
    const send = () => {
      if (!socket.writable) return;
      hasBegun = true;
      // Not the end of the connection: some printers reset it as soon as they have printed.
      socket.write(bytes, (error) => {
        if (error) return;
        socket.setTimeout(patience.afterwards);
        resolve(null);
      });
      socket.end();
    };
    socket.setTimeout(patience.job);
    socket.on('timeout', () => {
      reject(
        new PrintError(
          'SILENT',
          `Yazıcı yanıt vermedi (${address}). Yazıcının açık ve aynı ağda olduğunu kontrol edin.`,
          { printer: address },
        ),
      );
      socket.destroy();
    });
    // A busy computer hears only after its timers that the printer has hung up meanwhile.
    socket.on('connect', () => setTimeout(() => setImmediate(send), SETTLED_MS));
    socket.on('error', (error: NodeJS.ErrnoException) => end(error.code ?? error.message));
    socket.on('close', () => end('ECONNRESET'));
    // Printers send status bytes back; closing on unread ones would reset the connection, and cost the paper's end.
    socket.resume();
  });
}
