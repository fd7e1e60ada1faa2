import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { LocalServer } from './server.ts';

export async function startLocalServer(options: {
  port: number;
  quiet?: boolean;
}): Promise<{ url: string; close(): Promise<void> }> {
  const server = new LocalServer(options.quiet ?? false);
  server.http.listen(options.port, 'localhost');
  await once(server.http, 'listening');
  const { port } = server.http.address() as AddressInfo;
  return {
    url: `http://localhost:${port}`,
    async close() {
      server.http.closeAllConnections();
      await server.channel.close();
    },
  };
}

if (import.meta.main) await startLocalServer({ port: Number(process.env['KAVRO_SERVER_PORT'] ?? 4041) });
