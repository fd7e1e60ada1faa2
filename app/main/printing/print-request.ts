import { cablePrefix, type DeviceAnswer, type EscPosPrintRequest } from '../../page-bridge/desktop-api.ts';
import type { Computer } from '../computer.ts';
import { PrintError } from './print-error.ts';
import { enqueuePrint } from './print-queue.ts';
import { readPrinterMap } from './printer-map.ts';
import { sendToSystemPrinter } from './system-printer.ts';
import { sendTcp, type Patience } from './tcp-printer.ts';

/** A page asks again soon after its reload, or never. */
const MOST_JOBS = 500;
const jobs = new Map<string, Promise<DeviceAnswer>>();

/** Prints what the pages have built, on the printer behind the address; what has a name comes out once. */
export function printReceipt(
  request: Partial<EscPosPrintRequest> | undefined,
  computer: Computer,
  patience?: Patience,
): Promise<DeviceAnswer> {
  const job = request?.job;
  const known = job && jobs.get(job);
  if (known) return known;
  const answer = print(request, computer, patience);
  if (!job) return answer;
  jobs.set(job, answer);
  void answer.then(({ ok }) => ok || jobs.delete(job));
  const [oldest] = jobs.keys();
  if (jobs.size > MOST_JOBS) jobs.delete(oldest);
  return answer;
}

async function print(
  request: Partial<EscPosPrintRequest> | undefined,
  computer: Computer,
  patience?: Patience,
): Promise<DeviceAnswer> {
  try {
    await send(request ?? {}, computer, patience);
    return { ok: true };
  } catch (error) {
    console.error('ESC/POS yazdırma hatası:', error);
    const { message } = error as Error;
    // Errors of the system have codes of their own, for which the pages have no words.
    const { code, values } = error instanceof PrintError ? error : new PrintError('FAILED', message);
    return { ok: false, message, code, values };
  }
}

// Nothing may wait before the job is queued: tickets leave in the order in which they were asked for.
function send(request: Partial<EscPosPrintRequest>, computer: Computer, patience?: Patience): Promise<void> {
  const askedAt = performance.now();
  const address = String(request.ip ?? '').trim();
  const port = Number(request.port ?? 9100);
  const bytes = Buffer.from(String(request.dataBase64 ?? ''), 'base64');
  if (!address) throw new Error('Yazıcı adresi boş.');
  if (bytes.length === 0) throw new Error('Yazdırılacak içerik boş.');

  const map = readPrinterMap(computer.dataFolder);
  if (Object.hasOwn(map, address) && map[address]) return sendToSystemPrinter(map[address], bytes, computer);
  if (address.startsWith(cablePrefix))
    throw new PrintError(
      'NOT_CHOSEN',
      "Bu bilgisayarda bu yazıcı için USB yazıcı seçilmemiş. Ayarlar → Yazıcılar'dan seçebilirsiniz.",
    );
  if (!Number.isInteger(port) || port < 1 || port > 65535) throw new Error('Yazıcı portu geçersiz.');
  return enqueuePrint(`tcp:${address}:${port}`, () => sendTcp(address, port, bytes, { askedAt, patience }));
}
