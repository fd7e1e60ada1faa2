import { spawn } from 'node:child_process';
import { tmpdir } from 'node:os';
import { layScript, powerShell, scriptArguments } from '../windows-scripts.ts';
import { installingText } from './updates.ts';

/**
 * Windows only: a small window outside the application, so that the screen is not empty while the installer runs.
 * Answers how to close it early.
 */
export function showInstallWaitWindow(executable: string, start = spawn): () => void {
  try {
    const values = { Executable: executable, Text: `${installingText}. Lütfen bekleyin.` };
    const script = scriptArguments(layScript('kavro-update-wait', tmpdir()), values);
    const window = start(powerShell, script, { detached: true, stdio: 'ignore', windowsHide: true });
    window.on('error', notOpened);
    window.unref();
    return () => void window.kill();
  } catch (error) {
    notOpened(error);
    return () => {};
  }
}

const notOpened = (error: unknown) => console.error('Kurulum bekleme penceresi açılamadı:', error);
