import { createServer, type Server } from 'node:http';
import { text } from 'node:stream/consumers';
import type { Fields } from '../records.ts';
import type { LocalServer } from '../server.ts';

export interface DeviceRequest {
  method: string;
  path: string;
  query: Fields;
  body: Fields;
}

export interface DeviceAnswer {
  status?: number;
  body: unknown;
}

/**
 * For a device that listens itself. Pages may ask from wherever they were loaded, and the control's faults spoil requests
 * to it as they do those to the server. An answer of null breaks the connection.
 */
export function serveDevice(
  server: LocalServer,
  answer: (request: DeviceRequest) => Promise<DeviceAnswer | null>,
): Server {
  return createServer(async (request, response) => {
    try {
      // Devices know nothing of the questions that browsers ask before some requests.
      if (request.method === 'OPTIONS') return void response.writeHead(501).end();
      response.setHeader('Access-Control-Allow-Origin', '*');
      const url = new URL(request.url ?? '/', 'http://device');
      const sent = await text(request);
      const asked = {
        method: request.method ?? 'GET',
        path: url.pathname,
        query: Object.fromEntries(url.searchParams),
        body: (sent ? JSON.parse(sent) : {}) as Fields,
      };
      const { method, path } = asked;
      const { headers } = request;
      server.control.record({ ...asked, headers, at: new Date().toISOString() });
      const content = { ...asked.query, ...asked.body };
      const said = await server.faults.spoil(method, path, content, () => answer(asked));
      if (!said) return void response.socket?.end('x');
      response.writeHead(said.status ?? 200, { 'Content-Type': 'application/json; charset=utf-8' });
      response.end(typeof said.body === 'string' ? said.body : JSON.stringify(said.body));
    } catch {
      // The caller left in the middle of its request.
      response.destroy();
    }
  });
}
