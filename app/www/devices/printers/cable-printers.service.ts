import { Injectable, inject, signal } from '@angular/core';
import { CableMap, SystemPrinter } from '../../../page-bridge/desktop-api';
import { SessionUser } from '../../core/session/session-records';
import { SessionStore } from '../../core/session/session-stores';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { keepOnDevice, readJsonFromDevice } from '../../core/storage/device-storage';
import { isCablePrinterIp } from './printer-list';

const ownersKey = 'kavro.cable_printers';

interface CableOwners {
  /** Whose cables the desktop shell holds now. */
  business?: string;
  /** What other businesses had when they were signed in here last. */
  others?: Record<string, CableMap>;
}

/** Which installed printer of this computer each USB printer of the business is. */
@Injectable({ providedIn: 'root' })
export class CablePrintersService implements SessionStore {
  private readonly settings = inject(RestSettingsService);
  private readonly bridge = window.desktopApi?.printer;
  private readonly map = signal<CableMap>({});
  readonly cables = this.map.asReadonly();
  /** Only the desktop shell reaches printers on a cable. */
  readonly isDesktop = !!this.bridge;

  /**
   * The address of a deleted printer is given out again. A cable that this computer kept from the old one would
   * print the kitchen's tickets at the bar.
   */
  async accountChanged({ rest }: SessionUser): Promise<void> {
    // An account that is still setting up its business has no list to compare with.
    if (!this.isDesktop || !rest?.settings) return;
    await this.load();
    if (!(await this.changeTo(rest._id))) return;
    const listed = this.settings.getOrderReceiptPrinters().map(({ ip }) => ip);
    const left = Object.keys(this.map()).filter((ip) => isCablePrinterIp(ip) && !listed.includes(ip));
    for (const ip of left) await this.disconnect(ip);
  }

  load(): Promise<void> {
    return this.follow(() => this.bridge?.getCableMap());
  }

  connect(ip: string, systemPrinter: string): Promise<void> {
    return this.follow(() => this.bridge?.setCable(ip, systemPrinter));
  }

  disconnect(ip: string): Promise<void> {
    return this.follow(() => this.bridge?.setCable(ip, null));
  }

  async installedPrinters(): Promise<SystemPrinter[]> {
    try {
      return (await this.bridge?.listSystemPrinters())?.printers ?? [];
    } catch {
      // The window says that none was found, and the network is still there to choose.
      return [];
    }
  }

  /**
   * Businesses use the same addresses, so the cables of one step aside while another is signed in here. Answers
   * whether the cables are this business's now.
   */
  private async changeTo(business: string): Promise<boolean> {
    const { business: before, others } = readOwners();
    if (before === business) return true;
    const cables = this.map();
    const owners = { business, others: before ? { ...others, [before]: cables } : others };
    if (!keepOnDevice(ownersKey, JSON.stringify(owners))) return false;
    if (!before) return true;
    for (const ip of Object.keys(cables)) await this.disconnect(ip);
    for (const [ip, printer] of Object.entries(others?.[business] ?? {})) await this.connect(ip, printer);
    return true;
  }

  /** A shell that fails leaves the map as it was: a printer without its cable says so when it is to print. */
  private async follow(change: () => Promise<CableMap> | undefined): Promise<void> {
    try {
      this.map.set((await change()) ?? {});
    } catch (error) {
      console.warn('[Printers] the cables of this computer were not read or changed', error);
    }
  }
}

/** A damaged record counts as none: the cables stay with whoever is signed in. */
const readOwners = (): CableOwners => Object(readJsonFromDevice(ownersKey));
