/*
 * Serves a version file and the installer it names, with matching checksum and size, from a local
 * port. The version is read at each request, so a test can change it while the feed runs.
 */
import { createHash } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

/** A feed with one version, whose download can be held back. */
export async function startUpdateFeed() {
  const installer = Buffer.from('#!/bin/sh\necho "$0" > "$KAVRO_INSTALLED"\n');
  const sha512 = createHash('sha512').update(installer).digest('base64');
  let release = () => {};
  const feed = {
    url: '',
    version: '1.0.0',
    held: Promise.resolve(),
    // A download waits for the promise that is there when its request arrives; the version file is
    // answered even while downloads are held.
    hold: () => void (feed.held = new Promise((resolve) => (release = resolve))),
    release: () => release(),
    close: () => void server.close(),
  };
  const server = createServer(async ({ url = '' }, response) => {
    const name = `Kavro-${feed.version}.AppImage`;
    if (/^\/kavro\/desktop\/latest-linux.*\.yml/.test(url))
      response.end(
        `version: ${feed.version}\npath: ${name}\nsha512: ${sha512}\n` +
          `files:\n  - url: ${name}\n    sha512: ${sha512}\n    size: ${installer.length}\n`,
      );
    else if (url === `/kavro/desktop/${name}`) {
      await feed.held;
      response.end(installer);
    } else response.writeHead(404).end();
  });
  // Port 0 lets the system choose, so the address can be filled in only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  feed.url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return feed;
}
