import { build, type BuildOptions } from 'esbuild';
import { spawn } from 'node:child_process';
import { cpSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';

interface DesktopBuild {
  folder?: string;
  /** A module that takes the place of the runtime where none can run. */
  standIn?: string;
  /** Built pages to lay beside the shell, as an installed application has them. */
  pages?: string;
  updateHost?: string;
}

/** Bundles the desktop shell with its bridges and its splash page into one folder. */
export async function buildDesktop(options: DesktopBuild = {}): Promise<string> {
  const folder = resolve(options.folder ?? 'dist/desktop');
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  cpSync('app/main/scripts', join(folder, 'scripts'), { recursive: true });
  cpSync('app/main/resources', join(folder, 'resources'), { recursive: true });
  if (options.pages) symlinkSync(resolve(options.pages), join(folder, 'www'), 'junction');

  await Promise.all([
    bundle({
      entryPoints: ['app/main/start.ts'],
      outfile: join(folder, 'start.js'),
      format: 'esm',
      // Bundled packages load Node's modules the older way.
      banner: {
        js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);",
      },
      define: { KAVRO_DESKTOP: JSON.stringify(deployment(options)) },
      ...(options.standIn
        ? { alias: { electron: resolve(options.standIn) }, external: ['@playwright/test'] }
        : {}),
    }),
    // Sandboxed windows load only scripts of the older module form.
    ...['page-bridge', 'splash-bridge'].map((name) =>
      bundle({
        entryPoints: [`app/${name}/${name}.ts`],
        outfile: join(folder, `${name}.cjs`),
        format: 'cjs',
      }),
    ),
    buildSplash(folder),
  ]);
  return folder;
}

function bundle(options: BuildOptions) {
  return build({
    bundle: true,
    platform: 'node',
    target: 'node24',
    external: ['electron'],
    logLevel: 'warning',
    ...options,
  });
}

function deployment(options: DesktopBuild) {
  return {
    updateHost: secureUpdateHost(options.updateHost ?? process.env['KAVRO_UPDATE_HOST']),
    applicationId: /^appId: (.+)$/m.exec(readFileSync('electron-builder.yml', 'utf8'))![1],
  };
}

/** Where installed applications look for a newer version; '' when they never do. */
export function secureUpdateHost(host = ''): string {
  // Over plain HTTP, anybody on the way could hand out a program of their own.
  if (host && URL.parse(host)?.protocol !== 'https:')
    throw new Error(`Updates come from https addresses only, not from KAVRO_UPDATE_HOST "${host}".`);
  return host;
}

/** The splash page loads nothing: its style, script and icon stand in it. */
async function buildSplash(folder: string): Promise<void> {
  const { outputFiles } = await build({
    entryPoints: ['app/splash/splash.ts', 'app/splash/splash.css'],
    outdir: folder,
    bundle: true,
    minify: true,
    target: 'chrome140',
    write: false,
  });
  const output = (ending: string) => outputFiles.find((file) => file.path.endsWith(ending))!.text.trim();
  const icon = readFileSync('app/main/resources/icon.svg').toString('base64');
  const page = readFileSync('app/splash/splash.html', 'utf8')
    .replace(/<link [^>]*splash\.css[^>]*>/, () => `<style>${output('.css')}</style>`)
    .replace(/<script [^>]*><\/script>/, () => `<script>${output('.js')}</script>`)
    .replace('icon.svg', `data:image/svg+xml;base64,${icon}`);
  writeFileSync(join(folder, 'splash.html'), page);
}

if (import.meta.main) {
  try {
    await buildDesktop();
    if (process.argv.includes('--start')) {
      // Loading the package answers the runtime's path; on the first use it fetches the runtime.
      const { default: electron } = (await import('electron')) as unknown as { default: string };
      spawn(electron, ['.'], { stdio: 'inherit' }).on('exit', (code) => process.exit(code ?? 1));
    }
  } catch (error) {
    console.error((error as Error).message);
    process.exitCode = 1;
  }
}
