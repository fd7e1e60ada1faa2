/*
 * Stands in for the bridge program between the tills and two fiscal registers, listening on two
 * ports that answer alike. A request passes the troubles of the bridge first, then finds its
 * register, and the FiscalDevice does the work. The registers get this object as their Happenings:
 * they read trouble and guest from it, set asks while a guest decides, reset some troubles once
 * they have struck, and report money and receipts through charge and print.
 */
import { once } from 'node:events';
import type { Server } from 'node:http';
import type { Fields } from '../records.ts';
import type { LocalServer } from '../server.ts';
import { serveDevice, type DeviceAnswer, type DeviceRequest } from './device-requests.ts';
import { FiscalDevice, fiscalTroubles, noAnswer, noBridge, type Charge } from './fiscal-device.ts';
import { takeTime, type Guest, type StandIn } from './stand-in.ts';

/** The bridge itself, and the service in front of it through which other tills reach it. */
const ports = [8080, 8081];

/**
 * An endpoint that is not listed yields undefined, which equals no method, so it gets the same 404
 * as a wrong method.
 */
const methods: Record<string, string | undefined> = {
  has_handle: 'GET',
  taxes: 'GET',
  void_all: 'GET',
  payment: 'POST',
  payment_resume: 'POST',
};

/** The program on the cashier's computer that speaks with two fiscal cash registers; the first one is its default. */
export class IngenicoBridge implements StandIn {
  readonly name = 'ingenico';
  readonly title = 'Ingenico cash registers behind their bridge';
  readonly troubles = fiscalTroubles;
  trouble: string = 'none';
  guest: Guest = 'thinks';
  asks: StandIn['asks'] = null;
  readonly devices = [new FiscalDevice('JI20001041', this), new FiscalDevice('JI20001042', this)];
  private readonly server: LocalServer;
  private readonly listening: Server[] = [];
  private host = '';

  constructor(server: LocalServer) {
    this.server = server;
  }

  async start(host: string): Promise<void> {
    this.host = host;
    for (const port of ports) {
      const server = serveDevice(this.server, (request) => this.answer(request));
      server.listen(port, host);
      // Waiting here makes start fail when the port cannot be opened, and only servers that listen
      // get into the list.
      await once(server, 'listening');
      this.listening.push(server);
    }
  }

  async close(): Promise<void> {
    // Nobody waits for that guest any more.
    if (this.guest === 'thinks') this.guest = 'leaves';
    // Taking the servers out of the list lets start fill it anew. Open connections are cut first,
    // since a request to a deaf device would otherwise keep its server from closing.
    for (const server of this.listening.splice(0)) {
      server.closeAllConnections();
      server.close();
    }
  }

  settings(_: Fields, isOn: boolean): Fields {
    // Both terminals go through port 8081 and differ by device id. The host is known only once
    // start has run.
    const ingenico_terminals = ['Kasa', 'Bahçe'].map((name, i) => ({
      name,
      ip: `${this.host}:8081`,
      device: this.devices[i]!.id,
    }));
    return { ingenico: isOn, ingenico_terminals: isOn ? ingenico_terminals : [] };
  }

  charge(charge: Charge): void {
    // The charge is extended and stored, not copied: when the register voids its receipt later,
    // isVoided changes in the server's list too.
    Object.assign(charge, { device: this.name, at: new Date().toISOString() });
    this.server.state.charges.push(charge as Charge & Fields);
  }

  print(device: string, receipt: string): void {
    this.server.paperOut(`Ingenico ${device}`, receipt, Buffer.from(receipt));
  }

  private async answer({ method, path, query, body }: DeviceRequest): Promise<DeviceAnswer | null> {
    if (this.trouble === 'bridge is off') return unreachable;
    // This promise never settles, so the caller waits until it gives up or close cuts the
    // connection.
    if (this.trouble === 'deaf') return new Promise(() => {});
    if (this.trouble === 'slow') await takeTime();

    const endpoint = path.slice(1);
    if (endpoint === 'ping') return { body: 'pong' };
    if (endpoint === 'devices') return { body: { devices: this.devices.map(listed) } };
    if (methods[endpoint] !== method) return { status: 404, body: { status: false } };

    // Case does not matter, and without a device in the query the first register is meant.
    const wanted = String(query['device'] ?? this.devices[0]!.id).toLowerCase();
    const device = this.devices.find(({ id }) => id.toLowerCase() === wanted);
    if (!device) return { body: { status: false, errcode: 0xffff0002, err_desc: 'Cihaz yok ' } };
    const answer = await device.answer(endpoint, body);
    if (answer === noBridge) return unreachable;
    // Null makes serveDevice break the connection, as when the bridge falls over in the middle of
    // a request.
    return answer === noAnswer ? null : { body: answer };
  }
}

const unreachable = { status: 502, body: { status: false, proxy_error: 'unreachable', err_desc: '' } };

const listed = ({ id, isWorking }: FiscalDevice, i: number): Fields => ({
  id,
  isDefault: i === 0,
  bussy: isWorking,
});
