import { startPrinters } from './printers/printers.ts';
import { LocalServer } from './server.ts';

/**
 * Port 0 takes any free one. `quiet` is for tests: nothing is printed in the terminal, and the stand-in printers,
 * whose addresses only one server can have, stay off.
 */
export async function startLocalServer(options: {
  port: number;
  quiet?: boolean;
  /** Hears what the tills are told. */
  onEvent?: (event: string, payload: object) => void;
}): Promise<{ url: string; numericUrl: string; close(): Promise<void> }> {
  const quiet = options.quiet ?? false;
  const server = new LocalServer(quiet);
  server.channel.onEvent = options.onEvent;
  await server.open(options.port);
  const printers = quiet
    ? null
    : await startPrinters({ onPaper: (printer, text, bytes) => server.paperOut(printer, text, bytes) });
  return {
    url: server.url,
    numericUrl: server.numericUrl,
    async close() {
      await printers?.close();
      await server.close();
    },
  };
}

if (import.meta.main) {
  const { url } = await startLocalServer({ port: Number(process.env['KAVRO_SERVER_PORT'] ?? 4041) });
  // So that there are sales to look at in the reports.
  await fetch(`${url}/__local/past-month`, { method: 'POST' });
}
