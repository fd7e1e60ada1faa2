import { createHash } from 'node:crypto';
import { statSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { extname, join, normalize, sep } from 'node:path';

/** The private address scheme under which the shell serves its pages. */
export const scheme = 'app';

/**
 * Answers the addresses of the private scheme: the splash page, and the application's files. What is no file is a
 * place in the application, so it gets the entry page, whose router takes over.
 */
export async function answerPage(url: string, folder: string): Promise<Response> {
  try {
    const { host, pathname } = new URL(url);
    const file =
      host === 'splash.html' ? join(folder, 'splash.html') : applicationFile(pathname, join(folder, 'www'));
    const content = await readFile(file);
    const headers = new Headers({ 'Content-Type': contentType(file) });
    if (extname(file) === '.html')
      headers.set('Content-Security-Policy', contentPolicy(content.toString('utf8')));
    return new Response(content, { headers });
  } catch (error) {
    console.error(`Protokol isteği (${url}) işlenemedi:`, error);
    return new Response(null, { status: 500 });
  }
}

function applicationFile(pathname: string, www: string): string {
  const file = normalize(join(www, decode(pathname)));
  return extname(file) && file.startsWith(www + sep) && isFile(file) ? file : join(www, 'index.html');
}

function decode(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}

const isFile = (path: string) =>
  !path.includes('\0') && !!statSync(path, { throwIfNoEntry: false })?.isFile();

/**
 * Scripts come from the application's own files only, or stand in the page as it was built. Connections stay open:
 * the servers are set when the pages are built, and card terminals answer plain HTTP in the shop's own network.
 */
function contentPolicy(page: string): string {
  const inline = [...page.matchAll(/<script>([^]*?)<\/script>/g)].map(
    ([, script]) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`,
  );
  return [
    "default-src 'self'",
    // The reader of QR codes is a WebAssembly module.
    `script-src ${["'self'", "'wasm-unsafe-eval'", ...inline].join(' ')}`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob: https: http:",
    "media-src 'self' data: blob: https: http:",
    "font-src 'self' data:",
    "connect-src 'self' * data: blob:",
    'frame-src https:',
    "worker-src 'self' blob:",
    "object-src 'none'",
    "base-uri 'self'",
    "form-action 'self'",
    "frame-ancestors 'none'",
  ].join('; ');
}

export function contentType(file: string): string {
  return types[extname(file)] ?? 'application/octet-stream';
}

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};
