/*
 * Builds the pages with the deployment compiled into them, and after a successful build tells
 * where they expect their server and privacy notice.
 */
import { spawnSync } from 'node:child_process';
import { readDeployment } from './deployment.ts';

try {
  const deployment = readDeployment();
  // Without this configuration the pages go to `dist/test-pages`, which tests may replace.
  const build = ['node_modules/@angular/cli/bin/ng.js', 'build', '--configuration=production,upload'];
  const define = ['--define', `KAVRO_DEPLOYMENT=${JSON.stringify(deployment)}`];
  const { status } = spawnSync(process.execPath, [...build, ...define], { stdio: 'inherit' });
  // The status is null when the build was ended by a signal or never started; that counts as
  // failure.
  process.exitCode = status ?? 1;
  if (status === 0) tellWhereTheyLook(deployment);
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}

function tellWhereTheyLook({
  apiUrl = 'http://localhost:4041',
  publicWebUrl = '',
  privacyNoticeUrl = `${publicWebUrl}/kvkk`,
}: ReturnType<typeof readDeployment>): void {
  // Without a `publicWebUrl` the default is just `/kvkk`, which a browser resolves against the
  // pages' own address.
  const notice = privacyNoticeUrl.startsWith('/')
    ? `${privacyNoticeUrl} of their own address`
    : privacyNoticeUrl;
  console.log(`The pages in dist/pages look for their server at ${apiUrl}.`);
  console.log(`Owners accept a privacy notice that has to lie at ${notice}.`);
}
