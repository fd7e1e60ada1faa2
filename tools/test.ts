import { runCommand } from './run-command.ts';

type Step = [name: string, command: string, ...args: string[]];

/**
 * Everything that has to hold before a change lands; the steps of a round run side by side. With `--quick` only the
 * first round runs.
 */
const rounds: Step[][] = [
  [
    ['formatting', 'prettier', '--check', '--log-level', 'warn', '.'],
    ['lint and folder rules', 'eslint', '.'],
    ['types of the pages', 'ngc', '-p', 'app/www/tsconfig.json', '--noEmit'],
    ['types of the rest', 'tsc', '-p', 'tsconfig.json'],
    ['texts', 'node', 'tools/check-texts.ts'],
  ],
  [
    ['browsers', 'node', 'tools/browsers.ts'],
    ['unit tests', 'vitest', 'run'],
    ['production build', 'node', 'node_modules/@angular/cli/bin/ng.js', 'build'],
  ],
  [['end-to-end tests', 'playwright', 'test', '--config', 'e2e/playwright.config.ts']],
];

const started = Date.now();
const tests = { passed: 0, failed: 0, skipped: 0 };
const isQuick = process.argv.includes('--quick');
let good = true;
for (const round of isQuick ? rounds.slice(0, 1) : rounds)
  good &&= (await Promise.all(round.map(hold))).every((ok) => ok);
if (!isQuick) console.log(`\n${tests.passed} passed, ${tests.failed} failed, ${tests.skipped} skipped`);
console.log(`${good ? 'All good' : 'Not good yet'} after ${since(started)}.`);
process.exitCode = good ? 0 : 1;

/** One line when all is well, else everything that the step has to say. */
async function hold([name, command, ...args]: Step): Promise<boolean> {
  const from = Date.now();
  const { ok, output } = await runCommand(command, args, { NO_COLOR: '1', FORCE_COLOR: undefined });
  if (!ok) console.log(`\n${output.trim()}`);
  else
    for (const [line] of output.matchAll(/^(Passed at the second try only|Skipped).*/gm)) console.log(line);
  console.log(`${ok ? '✓' : '✗'} ${name} (${since(from)})`);
  count(output);
  return ok;
}

/** Test runners sum up in one of their last lines: "3 failed | 772 passed (775)". */
function count(output: string): void {
  const summary = output.split('\n').findLast((line) => /\d+ (passed|failed)/.test(line)) ?? '';
  for (const kind of ['passed', 'failed', 'skipped'] as const)
    tests[kind] += Number(new RegExp(`(\\d+) ${kind}`).exec(summary)?.[1] ?? 0);
}

function since(moment: number): string {
  return `${((Date.now() - moment) / 1000).toFixed(0)} s`;
}
