import { existsSync } from 'node:fs';
import { findChromium, runCommand } from './processes.ts';

/** Everything that has to hold before a change lands, the quick things side by side. */
const started = Date.now();

await Promise.all([
  step('formatting', 'prettier', ['--check', '--log-level', 'warn', '.']),
  step('lint and folder rules', 'eslint', ['.']),
  step('types of the pages', 'ngc', ['-p', 'app/www/tsconfig.json', '--noEmit']),
  step('types of the rest', 'tsc', ['-p', 'tsconfig.json']),
  step('texts', 'node', ['tools/check-texts.ts']),
]);
await step('unit tests', 'vitest', ['run'], true);
await step('production build', 'node', ['node_modules/@angular/cli/bin/ng.js', 'build']);
await ensureChromium();
await step('end-to-end tests', 'playwright', ['test', '--config', 'e2e/playwright.config.ts'], true);
console.log(`\nAll good after ${seconds(started)}.`);

async function step(name: string, command: string, args: string[], show = false): Promise<void> {
  const from = Date.now();
  const { ok, output } = await runCommand(command, args, { FORCE_COLOR: '0' });
  if (show || !ok) console.log(output.trimEnd());
  console.log(`${ok ? '✓' : '✗'} ${name} (${seconds(from)})`);
  if (!ok) process.exit(1);
}

async function ensureChromium(): Promise<void> {
  if (findChromium()) return;
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium from the system’s packages …');
    await runCommand('apt-get', ['update']);
    await runCommand('apt-get', ['install', '-y', 'chromium'], { DEBIAN_FRONTEND: 'noninteractive' });
  }
  if (findChromium()) return;
  console.log(
    '✗ The end-to-end tests need Chromium: install your system’s package "chromium", or set KAVRO_CHROMIUM.',
  );
  process.exit(1);
}

function seconds(from: number): string {
  return `${((Date.now() - from) / 1000).toFixed(0)} s`;
}
