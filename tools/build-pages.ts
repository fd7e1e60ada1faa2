import { spawnSync } from 'node:child_process';

/** Builds the pages for a deployment: KAVRO_DEPLOYMENT holds its addresses and keys as JSON. */
const deployment = process.env['KAVRO_DEPLOYMENT'] ?? '{}';
const build = ['node_modules/@angular/cli/bin/ng.js', 'build', '--define', `KAVRO_DEPLOYMENT=${deployment}`];

try {
  const { apiUrl = 'http://localhost:4041' } = JSON.parse(deployment) as { apiUrl?: string };
  process.exitCode = spawnSync(process.execPath, build, { stdio: 'inherit' }).status ?? 1;
  if (process.exitCode === 0) console.log(`The pages look for their server at ${apiUrl}.`);
} catch (error) {
  console.error(`KAVRO_DEPLOYMENT is no JSON: ${(error as Error).message}`);
  process.exitCode = 1;
}
