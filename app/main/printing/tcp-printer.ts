import { connect } from 'node:net';
import { PrintError } from './print-error.ts';

/** How long a connection may be silent, in ms: while it has a job, and after the job. */
const patience = { job: 8000, afterwards: 3000 };

/** Sends the bytes to a network printer. Done when the system has taken them all; no printer says when it has printed. */
export function sendTcp(address: string, port: number, bytes: Uint8Array, limits = patience): Promise<void> {
  return new Promise((resolve, reject) => {
    const socket = connect({ host: address, port });
    socket.setTimeout(limits.job);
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
    socket.on('error', (error: NodeJS.ErrnoException) => {
      const reason = error.code ?? error.message;
      const message = `Yazıcıya bağlanılamadı (${address}): ${reason}`;
      reject(new PrintError('UNREACHABLE', message, { printer: address, reason }));
    });
    // Printers send status bytes back; closing on unread ones would reset the connection, and cost the paper's end.
    socket.resume();
    socket.on('finish', () => {
      socket.setTimeout(limits.afterwards);
      resolve();
    });
    socket.end(bytes);
  });
}
