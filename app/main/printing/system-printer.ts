/*
 * Sends raw bytes to an installed printer through the operating system. On Windows they go into a
 * temporary file whose path is handed to a PowerShell script; elsewhere they are piped into lp.
 * Both ways run inside enqueuePrint, share one time limit and turn a failed run into a PrintError
 * marked NOT_SENT.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { firstLine, ProgramFailed, type Computer } from '../computer.ts';
import { layScript, powerShell, scriptArguments } from '../windows-scripts.ts';
import { PrintError } from './print-error.ts';
import { enqueuePrint } from './print-queue.ts';

const timeoutMs = 30_000;

/** Hands the bytes to a printer that is installed on this computer, as they are. */
export function sendToSystemPrinter(printer: string, bytes: Uint8Array, computer: Computer): Promise<void> {
  // On Windows the first job builds the print library, and two builds must never run at once.
  return computer.platform === 'win32'
    ? enqueuePrint('system', () => runWindowsRawPrint(printer, bytes, computer))
    : enqueuePrint(`system:${printer}`, () => runCupsRawPrint(printer, bytes, computer));
}

async function runWindowsRawPrint(printer: string, bytes: Uint8Array, computer: Computer): Promise<void> {
  // Lies in the data folder and not in the temporary one, so that later jobs find it again.
  const library = join(computer.dataFolder, 'kavro-rawprint-v1.dll');
  const data = join(tmpdir(), `kavro-fis-${process.pid}-${Date.now()}.bin`);
  try {
    const script = layScript('kavro-rawprint-v1', computer.dataFolder);
    writeFileSync(data, bytes);
    const values = { Printer: printer, Data: data, Library: library };
    await computer.run(powerShell, scriptArguments(script, values), { timeoutMs });
  } catch (error) {
    throw notSent(printer, firstLine(error));
  } finally {
    removeIfPossible(data);
  }
}

async function runCupsRawPrint(printer: string, bytes: Uint8Array, computer: Computer): Promise<void> {
  const lp = computer.platform === 'darwin' ? '/usr/bin/lp' : 'lp';
  try {
    // The raw option makes CUPS pass the job on unfiltered, so printer commands in the bytes
    // survive.
    await computer.run(lp, ['-d', printer, '-o', 'raw'], { timeoutMs, input: bytes });
  } catch (error) {
    throw notSent(printer, error instanceof ProgramFailed ? error.reason : String(error));
  }
}

function notSent(printer: string, reason: string): PrintError {
  return new PrintError(
    'NOT_SENT',
    `USB yazıcıya gönderilemedi (${printer}). Yazıcının bu bilgisayarda kurulu, açık ve kablosunun takılı ` +
      `olduğunu kontrol edin. [${reason}]`,
    { printer, reason },
  );
}

/**
 * Must not throw: in the finally block a new error would replace the PrintError, or fail a job
 * that was sent. The file may be missing, as when layScript threw before it was written.
 */
function removeIfPossible(file: string): void {
  try {
    rmSync(file);
  } catch {
    // The system clears its temporary folder itself.
  }
}
