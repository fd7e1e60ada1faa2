import { accessSync, constants, existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { runCommand } from './run-command.ts';

/** The browser of the end-to-end tests: a setting, else what stands on the PATH. */
export function findChromium(): string | undefined {
  if (process.env['KAVRO_CHROMIUM']) return process.env['KAVRO_CHROMIUM'];
  for (const folder of (process.env['PATH'] ?? '').split(delimiter))
    for (const name of ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'])
      try {
        accessSync(join(folder, name), constants.X_OK);
        return join(folder, name);
      } catch {
        // Not here: the next place is asked.
      }
  return undefined;
}

/** Installs the browser where it is missing and this user may. Answers whether there is one now. */
export async function ensureChromium(): Promise<boolean> {
  if (!findChromium() && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium from the system’s packages …');
    await runCommand('apt-get', ['update']);
    await runCommand('apt-get', ['install', '-y', 'chromium'], { DEBIAN_FRONTEND: 'noninteractive' });
  }
  if (findChromium()) return true;
  console.log('A browser is missing: install your system’s package "chromium", or set KAVRO_CHROMIUM.');
  return false;
}
