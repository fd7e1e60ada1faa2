import { accessSync, constants, existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { runCommand } from './run-command.ts';

/** Where Chrome and Edge install themselves. */
const usualPlaces: Partial<Record<NodeJS.Platform, string[]>> = {
  linux: ['/opt/google/chrome/chrome', '/opt/microsoft/msedge/msedge'],
  darwin: ['Google Chrome', 'Microsoft Edge'].map(
    (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
  ),
  win32: ['Google\\Chrome\\Application\\chrome.exe', 'Microsoft\\Edge\\Application\\msedge.exe'].flatMap(
    (file) =>
      ['LOCALAPPDATA', 'PROGRAMFILES', 'PROGRAMFILES(X86)'].map((name) =>
        join(process.env[name] ?? '', file),
      ),
  ),
};

/** The browser of the end-to-end tests: a setting, else what this computer has. Without any, Playwright takes its own. */
export function findChromium(): string | undefined {
  return (
    process.env['KAVRO_CHROMIUM'] ||
    ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'].map(findOnPath).find(Boolean) ||
    usualPlaces[process.platform]?.find(canRun)
  );
}

/** The engine of every browser on an iPad, and a screen for it. */
export function hasWebKit(): boolean {
  return ['WebKitWebDriver', 'Xvfb'].every(findOnPath);
}

function findOnPath(name: string): string | undefined {
  const folders = (process.env['PATH'] ?? '').split(delimiter);
  return folders.map((folder) => join(folder, name)).find(canRun);
}

function canRun(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Installs a browser where there is none: the system's package where this user may, else Playwright's own. */
export async function ensureChromium(): Promise<boolean> {
  if (findChromium()) return true;
  await installPackages('chromium');
  if (findChromium()) return true;
  // Answers at once where it has been fetched before.
  const { ok, output } = await runCommand('playwright', ['install', 'chromium']);
  if (!ok)
    console.log(
      `${output.trim()}\nA browser is missing: install Chrome or Chromium, or name one in KAVRO_CHROMIUM.`,
    );
  return ok;
}

/** The system's packages, where this user may install them. */
async function installPackages(...names: string[]): Promise<void> {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return;
  console.log(`Installing ${names.join(' and ')} …`);
  await runCommand('apt-get', ['update']);
  await runCommand('apt-get', ['install', '-y', ...names], { DEBIAN_FRONTEND: 'noninteractive' });
}

if (import.meta.main) {
  if (!(await ensureChromium())) process.exitCode = 1;
  // Without it, its tests are skipped.
  if (!hasWebKit()) await installPackages('webkit2gtk-driver', 'xvfb');
}
