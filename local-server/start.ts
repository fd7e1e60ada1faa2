import { LocalServer } from './server.ts';

/** Port 0 takes any free one; `quiet` keeps the terminal for the tests' own output. */
export async function startLocalServer(options: {
  port: number;
  quiet?: boolean;
}): Promise<{ url: string; close(): Promise<void> }> {
  const server = new LocalServer(options.quiet ?? false);
  await server.open(options.port);
  return { url: server.url, close: () => server.close() };
}

if (import.meta.main) await startLocalServer({ port: Number(process.env['KAVRO_SERVER_PORT'] ?? 4041) });
