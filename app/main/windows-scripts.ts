import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** The arguments that run a script file in Windows PowerShell, unseen and without the user's profile. */
export function scriptArguments(file: string, values: Record<string, string>): string[] {
  return [
    ...['-NoLogo', '-NoProfile', '-NonInteractive', '-WindowStyle', 'Hidden'],
    ...['-ExecutionPolicy', 'Bypass', '-File', file],
    ...Object.entries(values).flatMap(([name, value]) => [`-${name}`, value]),
  ];
}

export const powerShell = join(
  process.env['SystemRoot'] ?? 'C:\\Windows',
  'System32',
  'WindowsPowerShell',
  'v1.0',
  'powershell.exe',
);

/**
 * Lays a script of the shell into a folder and answers its path there: PowerShell cannot read the application's
 * archive. A newer version of the shell replaces the copy of an older one.
 */
export function layScript(name: string, folder: string): string {
  const script = readFileSync(new URL(`scripts/${name}.ps1`, import.meta.url), 'utf8');
  const copy = join(folder, `${name}.ps1`);
  if (readIfThere(copy) !== script) writeFileSync(copy, script);
  return copy;
}

function readIfThere(file: string): string | null {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return null;
  }
}
