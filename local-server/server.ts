import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Business } from './business.ts';
import { Channel } from './channel.ts';
import { SecondaryChannel } from './devices/secondary-channel.ts';
import { Devices } from './devices/start.ts';
import { Faults } from './faults.ts';
import type { Fields } from './records.ts';
import { answerRequests } from './requests.ts';
import { Control } from './routes/control.ts';
import { State } from './state.ts';
import { Tokens } from './tokens.ts';

/** Stands in for the vendor's server; everything that answers a request or an event reaches the rest through it. */
export class LocalServer {
  url = '';
  /** The same without a name: to look one up takes its time on a busy machine, which tests that let time fly don't have. */
  numericUrl = '';
  state!: State;
  readonly tokens = new Tokens();
  readonly control = new Control();
  readonly faults = new Faults();
  readonly channel: Channel;
  readonly secondary: SecondaryChannel;
  devices = new Devices(this);
  private readonly http = createServer(answerRequests(this));
  private readonly quiet: boolean;

  constructor(quiet: boolean) {
    this.quiet = quiet;
    // Callers end idle connections. Were it the server, a request might just be on its way on one of them.
    this.http.keepAliveTimeout = 0;
    this.channel = new Channel(this.http, this);
    this.secondary = new SecondaryChannel(this.http, this);
  }

  /** Listens on this machine only. */
  async open(port: number): Promise<void> {
    this.http.listen(port, 'localhost');
    await once(this.http, 'listening');
    const { address, family, port: given } = this.http.address() as AddressInfo;
    this.url = `http://localhost:${given}`;
    this.numericUrl = `http://${family === 'IPv6' ? `[${address}]` : address}:${given}`;
    this.reset('demo');
  }

  reset(size: 'demo' | 'large'): void {
    this.state = new State(size, this.url);
    this.control.reset();
    this.faults.end();
    this.tokens.reset();
    this.setChannelsUp(true);
    void this.devices.close();
    this.devices = new Devices(this);
  }

  async close(): Promise<void> {
    await this.devices.close();
    this.http.closeAllConnections();
    this.secondary.close();
    await this.channel.close();
    this.faults.end();
  }

  /** Whether it still answers. */
  get isOpen(): boolean {
    return this.http.listening;
  }

  /** Cuts every connection and refuses new ones, as a dead network does, or lets them in again. */
  setChannelsUp(up: boolean): void {
    this.channel.setUp(up);
    if (!up) this.secondary.cut();
  }

  /** Whose token it is. */
  businessBy(token: unknown): Business | undefined {
    const id = this.tokens.sessionOf(String(token ?? ''));
    const account = this.state.accounts.find((one) => one._id === id);
    return account && this.state.businessOf(account);
  }

  /** As if another till had changed what the business has decided. */
  changeSettings(change: (now: Fields) => Fields): Fields {
    const { rest } = this.state.played;
    const changed = change(rest.settings);
    Object.assign(rest.settings, changed);
    this.channel.emit('rest_settings_updated', { rest_id: rest._id }, rest._id);
    return changed;
  }

  /** Keeps what a printer printed and shows it. */
  paperOut(printer: string, text: string, bytes: Uint8Array): void {
    this.control.printed({ printer, bytes: Buffer.from(bytes).toString('base64'), text });
    this.say(`\n${printer}\n${text}`);
  }

  /** Says something that a person at the terminal needs. */
  say(text: string): void {
    if (!this.quiet) console.log(text);
  }
}
