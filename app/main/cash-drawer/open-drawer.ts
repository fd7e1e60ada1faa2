/*
 * Checks a page's request, then has PowerShell run the drawer script with port and method as
 * arguments. Failures come back as an answer with a message instead of a rejected promise.
 */
import type { DeviceAnswer } from '../../page-bridge/desktop-api.ts';
import { firstLine, type Computer } from '../computer.ts';
import { enqueuePrint } from '../printing/print-queue.ts';
import { layScript, powerShell, scriptArguments } from '../windows-scripts.ts';

/** Opens the cash drawer behind a serial port. */
export async function openDrawer(
  request: { port?: unknown; method?: unknown } | undefined,
  computer: Computer,
): Promise<DeviceAnswer> {
  if (computer.platform !== 'win32')
    return refuse('Çekmece girişi yalnız Windows POS bilgisayarlarda desteklenir.');
  const port = String(request?.port ?? '')
    .trim()
    .toUpperCase();
  const method = String(request?.method || 'bytes');
  // Runs after trimming and capitals: "com3" passes, while COM1000 has a digit too many.
  if (!/^COM\d{1,3}$/.test(port)) return refuse('Çekmece portu geçersiz.');
  if (!['bytes', 'dtr', 'rts'].includes(method)) return refuse('Çekmece açma yöntemi geçersiz.');

  try {
    const script = layScript('kavro-cashdrawer-v1', computer.dataFolder);
    const values = scriptArguments(script, { Port: port, Method: method });
    // One queue per port: two kicks of COM3 follow each other, while COM4 need not wait for them.
    await enqueuePrint(`serial:${port}`, () => computer.run(powerShell, values, { timeoutMs: 15_000 }));
    return { ok: true };
  } catch (error) {
    console.error('Çekmece açılamadı:', error);
    // The page gets one line to show; the whole error stays in the console.
    return refuse(firstLine(error));
  }
}

const refuse = (message: string): DeviceAnswer => ({ ok: false, message });
