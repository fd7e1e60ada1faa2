import type { SystemPrinter } from '../../page-bridge/desktop-api.ts';
import type { Computer } from '../computer.ts';

/** The printers installed on this computer; `find` asks the web engine, which knows all but the default one. */
export async function listInstalledPrinters(
  find: () => Promise<{ name: string; displayName: string }[]>,
  computer: Computer,
): Promise<{ printers: SystemPrinter[] }> {
  try {
    const [printers, standard] = await Promise.all([find(), defaultPrinter(computer)]);
    return {
      printers: printers.map(({ name, displayName }) => ({
        name,
        displayName: displayName || name,
        isDefault: name === standard,
      })),
    };
  } catch (error) {
    console.error('Yazıcı listesi alınamadı:', error);
    return { printers: [] };
  }
}

async function defaultPrinter(computer: Computer): Promise<string | null> {
  const timeoutMs = 5000;
  try {
    if (computer.platform === 'win32') {
      const key = 'HKCU\\Software\\Microsoft\\Windows NT\\CurrentVersion\\Windows';
      const output = await computer.run('reg.exe', ['query', key, '/v', 'Device'], { timeoutMs });
      return /REG_SZ\s+(.+?),/.exec(output)?.[1] ?? null;
    }
    return /: (.+)/.exec(await computer.run('lpstat', ['-d'], { timeoutMs }))?.[1].trim() ?? null;
  } catch {
    // A computer without a default printer: none is marked.
    return null;
  }
}
