import type { Computer } from '../computer.ts';
import { powerShell } from '../windows-scripts.ts';

const timeoutMs = 15_000;

/** The serial ports of a Windows computer, such as "COM3", lowest first; none on other systems. */
export async function listComPorts(computer: Computer): Promise<{ ports: string[] }> {
  if (computer.platform !== 'win32') return { ports: [] };
  const sources = await Promise.all([
    computer
      .run('reg.exe', ['query', 'HKLM\\HARDWARE\\DEVICEMAP\\SERIALCOMM'], { timeoutMs })
      .catch(warn('SERIALCOMM okunamadı:')),
    // Finds the ports whose drivers don't register themselves there.
    computer
      .run(powerShell, ['-NoLogo', '-NoProfile', '-NonInteractive', '-Command', deviceNames], { timeoutMs })
      .catch(warn('Aygıt Yöneticisi COM listesi alınamadı:')),
  ]);
  return { ports: comPortsIn(sources.join('\n')) };
}

const deviceNames = `Get-CimInstance Win32_PnPEntity | Where-Object Name -match '\\(COM\\d+\\)' | ForEach-Object Name`;

/** A letter may follow the number: some drivers report damaged names such as "COM3c". */
function comPortsIn(text: string): string[] {
  const numbers = [...text.matchAll(/\bcom(\d{1,3})(?!\d)/gi)].map((match) => Number(match[1]));
  return [...new Set(numbers)].sort((a, b) => a - b).map((number) => `COM${number}`);
}

const warn = (text: string) => (error: unknown) => {
  console.warn(text, error);
  return '';
};
