/*
 * Holds one instance of each payment device and changes a device by name. A change sets the guest
 * and the trouble, gives the devices time to notice, then switches the device on or off and writes
 * its settings to the business. Devices share one loopback address, claimed at the first switch-on
 * and held until close.
 */
import { once } from 'node:events';
import { createServer, type Server } from 'node:net';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import type { LocalServer } from '../server.ts';
import { CampusService } from './campus-service.ts';
import { IngenicoBridge } from './ingenico-bridge.ts';
import { PavoCloud } from './pavo-cloud.ts';
import { PavoTerminal } from './pavo-terminal.ts';
import { TsmTerminal } from './tsm-terminal.ts';
import { everyLook, guests, nextLook, type Guest, type StandIn } from './stand-in.ts';

/** The payment devices of the business that is played. All are off until somebody switches them on. */
export class Devices {
  readonly pavoCloud: PavoCloud;
  readonly ingenico: IngenicoBridge;
  readonly tsm: TsmTerminal;
  readonly campus: CampusService;
  readonly all: readonly StandIn[];
  private readonly server: LocalServer;
  private readonly running = new Set<StandIn>();
  /**
   * A promise rather than its result, so that two devices switched on at once share one claim.
   */
  private place?: Promise<{ host: string; claim: Server | null }>;

  constructor(server: LocalServer) {
    this.server = server;
    this.pavoCloud = new PavoCloud(server);
    this.ingenico = new IngenicoBridge(server);
    this.tsm = new TsmTerminal(server);
    this.campus = new CampusService(server);
    this.all = [this.pavoCloud, new PavoTerminal(server), this.ingenico, this.tsm, this.campus];
  }

  find(name: unknown): StandIn {
    const device = this.all.find((one) => one.name === name);
    if (!device) throw new Refusal(`There is no device ${name}.`, null, 400);
    return device;
  }

  /** Answers how it stands now, with the settings that the business got. */
  async change(name: unknown, { on, guest, once: isOnce, trouble }: Fields): Promise<Fields> {
    const device = this.find(name);
    if (guests.includes(guest as Guest)) device.guest = guest as Guest;
    // With guest 'pays' and once, the payment being asked for goes through and the next guest
    // thinks again. The new trouble is set only when the device has stopped asking.
    if (isOnce) await letOneGuestGo(device);
    if (device.troubles.includes(trouble as string)) device.trouble = trouble as string;
    // Without this pause the answer could still show what the device asked before the change.
    if (guest || trouble) await everyLook();
    const settings = typeof on === 'boolean' ? await this.turn(device, on) : {};
    return { ...this.stateOf(device), settings };
  }

  stateOf(device: StandIn): Fields {
    const { name, title, troubles, trouble, guest, asks, action, codes } = device;
    const charges = this.server.state.charges.filter((charge) => charge['device'] === name);
    return {
      name,
      title,
      isOn: this.running.has(device),
      troubles,
      trouble,
      guest,
      asks,
      action,
      codes,
      charges,
    };
  }

  async close(): Promise<void> {
    await Promise.all([...this.running].map((device) => device.close()));
    this.running.clear();
    // Given up last, so no other server claims the address while devices still use it.
    (await this.place)?.claim?.close();
  }

  private async turn(device: StandIn, isOn: boolean): Promise<Fields> {
    if (isOn && !this.running.has(device)) {
      this.place ??= claimHost();
      await device.start((await this.place).host);
      // A start that throws leaves the device off and the settings untouched.
      this.running.add(device);
    } else if (!isOn && this.running.delete(device)) await device.close();
    return this.server.changeSettings((now) => device.settings(now, isOn));
  }
}

/** The next one thinks again. */
async function letOneGuestGo(device: StandIn): Promise<void> {
  while (device.asks) await nextLook();
  device.guest = 'thinks';
}

/**
 * The ports of payment devices are fixed, and many servers run at once on one computer: each takes an address of its own.
 * macOS has no others, and room for one.
 */
async function claimHost(): Promise<{ host: string; claim: Server | null }> {
  for (let n = 1; n < 255; n++) {
    const claim = createServer();
    try {
      claim.listen(4567, `127.0.2.${n}`);
      await once(claim, 'listening');
      // The claim alone must not keep the process alive.
      claim.unref();
      return { host: `127.0.2.${n}`, claim };
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') break;
    }
  }
  return { host: '127.0.0.1', claim: null };
}
