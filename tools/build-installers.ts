import { spawnSync } from 'node:child_process';
import { buildDesktop, secureUpdateHost } from './build-desktop.ts';
import { readDeployment } from './deployment.ts';

/**
 * What the builder has to know about signing. On Windows, installed applications take only updates that a publisher named
 * here has signed; a renewed certificate may bring a new name, so there can be several.
 */
export function signing(platform: string, env: NodeJS.ProcessEnv): string[] {
  if (!secureUpdateHost(env['KAVRO_UPDATE_HOST']) || platform !== 'win32') return [];
  const names = (env['KAVRO_PUBLISHER'] ?? '').split(';').flatMap((name) => name.trim() || []);
  if (!names.length)
    throw new Error(
      'KAVRO_PUBLISHER is missing: without it the application would install updates of anybody.',
    );
  const publishers = names.map((name) => `--config.win.signtoolOptions.publisherName=${name}`);
  // Without a certificate the builder stops.
  return ['--config.win.forceCodeSigning=true', ...publishers];
}

if (import.meta.main) {
  try {
    const options = signing(process.platform, process.env);
    if (!readDeployment().publicWebUrl)
      throw new Error(
        'KAVRO_DEPLOYMENT names no publicWebUrl: it is where people find the pages in a browser, such as https://till.example.com.',
      );
    run('tools/build-pages.ts');
    await buildDesktop();
    run('node_modules/electron-builder/cli.js', ...options, ...process.argv.slice(2));
  } catch (error) {
    console.error((error as Error).message);
    process.exitCode = 1;
  }
}

function run(...command: string[]): void {
  const { status } = spawnSync(process.execPath, command, { stdio: 'inherit' });
  if (status !== 0) throw new Error(`${command[0]} failed.`);
}
