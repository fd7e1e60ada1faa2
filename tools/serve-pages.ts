import { createReadStream, existsSync, readFileSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import { extname, join, normalize } from 'node:path';
import { brotliCompressSync, constants } from 'node:zlib';
import { contentType } from '../app/main/pages.ts';

/**
 * Serves the built pages as a web server would: compressed, and with the entry page for every address that is
 * no file. The address of the local server is put in on the way, so that one build serves any number of them.
 */
export function servePages(options: {
  port: number;
  apiUrl: string;
  folder?: string;
}): Promise<{ url: string; close(): Promise<void> }> {
  const folder = options.folder ?? 'dist/test-pages';
  const compressed = new Map<string, Buffer>();

  const server = createServer((request, response) => {
    const path = normalize(decodeURIComponent(new URL(request.url ?? '/', 'http://pages').pathname));
    let file = join(folder, path);
    if (!existsSync(file) || statSync(file).isDirectory()) {
      if (extname(path)) {
        response.writeHead(404).end();
        return;
      }
      file = join(folder, 'index.html');
    }
    const type = contentType(file);
    response.setHeader('Content-Type', type);
    if (!/text|json|svg/.test(type)) {
      createReadStream(file).pipe(response);
      return;
    }
    let body = compressed.get(file);
    if (!body) {
      const text = readFileSync(file, 'utf8').replaceAll('http://localhost:4041', options.apiUrl);
      body = brotliCompressSync(text, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } });
      compressed.set(file, body);
    }
    response.setHeader('Content-Encoding', 'br');
    response.end(body);
  });

  return new Promise((resolve) =>
    server.listen(options.port, 'localhost', () =>
      resolve({
        url: `http://localhost:${options.port}`,
        close: () =>
          new Promise((done) => {
            server.close(() => done());
            server.closeAllConnections();
          }),
      }),
    ),
  );
}
