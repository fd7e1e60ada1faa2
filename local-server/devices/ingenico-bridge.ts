import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import type { Fields } from '../records.ts';
import { FiscalDevice, noAnswer } from './fiscal-device.ts';

/**
 * Stands in for the program on the cashier's computer that speaks with fiscal cash registers, and for the service in
 * front of it that other tills go through.
 */
export class IngenicoBridge {
  readonly devices: readonly FiscalDevice[];
  /** The forwarding service stays when the bridge is not running. */
  isRunning = true;
  /** Where the forwarding service listens. */
  address = '';
  private readonly servers: Server[] = [];

  constructor(devices: readonly FiscalDevice[]) {
    this.devices = devices;
  }

  /** On the ports of the real one, or on one that is free. */
  async start(host: string, ports = [8080, 8081]): Promise<void> {
    for (const port of ports) {
      const server = createServer((request, response) => {
        this.answer(request, response).catch(() => response.destroy());
      });
      server.listen(port, host);
      await once(server, 'listening');
      this.servers.push(server);
      this.address = `${host}:${(server.address() as AddressInfo).port}`;
    }
  }

  async close(): Promise<void> {
    for (const server of this.servers.splice(0)) {
      server.closeAllConnections();
      await new Promise((done) => server.close(done));
    }
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // Pages reach it from wherever they were loaded.
    response.setHeader('Access-Control-Allow-Origin', '*');
    const send = (status: number, body: unknown) =>
      response
        .writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' })
        .end(JSON.stringify(body));
    if (!this.isRunning) return void send(502, { status: false, proxy_error: 'unreachable', err_desc: '' });

    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://bridge');
    const endpoint = pathname.slice(1);
    if (endpoint === 'ping') return void response.end('pong');
    if (endpoint === 'devices') return void send(200, { devices: this.devices.map(listed) });
    if (!methods[endpoint] || methods[endpoint] !== request.method)
      return void send(404, { status: false, err_desc: 'not found' });

    const wanted = searchParams.get('device')?.toLowerCase();
    const device = this.devices.find(({ id, isDefault }) =>
      wanted ? id.trim().toLowerCase() === wanted : isDefault,
    );
    if (!device) return void send(200, { status: false, errcode: 0xffff0002, err_desc: 'device not found ' });

    const body = request.method === 'POST' ? (JSON.parse(await text(request)) as Fields) : {};
    const answer = await device.answer(endpoint, body);
    if (answer !== noAnswer) send(200, answer);
    // A deaf device leaves the till waiting; whatever else gives no answer has broken the connection.
    else if (device.trouble !== 'deaf') response.socket?.end('x');
  }
}

const listed = ({ id, isDefault, isWorking }: FiscalDevice): Fields => ({ id, isDefault, bussy: isWorking });

const methods: Record<string, string | undefined> = {
  has_handle: 'GET',
  taxes: 'GET',
  void_all: 'GET',
  payment: 'POST',
  payment_resume: 'POST',
};
