import { spawnSync } from 'node:child_process';

const deployment = process.env['KAVRO_DEPLOYMENT'] ?? '{}';

/** The addresses and keys of a deployment, which KAVRO_DEPLOYMENT holds as JSON. */
export function readDeployment(): { apiUrl?: string; publicWebUrl?: string } {
  try {
    return JSON.parse(deployment);
  } catch (error) {
    throw new Error(`KAVRO_DEPLOYMENT is no JSON: ${(error as Error).message}`, { cause: error });
  }
}

if (import.meta.main) {
  try {
    const { apiUrl = 'http://localhost:4041' } = readDeployment();
    const build = ['node_modules/@angular/cli/bin/ng.js', 'build', '--define'];
    const { status } = spawnSync(process.execPath, [...build, `KAVRO_DEPLOYMENT=${deployment}`], {
      stdio: 'inherit',
    });
    process.exitCode = status ?? 1;
    if (status === 0) console.log(`The pages look for their server at ${apiUrl}.`);
  } catch (error) {
    console.error((error as Error).message);
    process.exitCode = 1;
  }
}
