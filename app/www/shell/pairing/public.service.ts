import { Injectable, inject } from '@angular/core';
import { listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { DirectHttpClient } from '../../core/requests/direct-http-client';
import { environment } from '../../core/requests/environment';
import { Refusal, ServerCalls } from '../../core/requests/server-calls';
import { NoAnswer, answerTo } from '../../core/requests/server-failures';
import { momentOf } from '../../core/session/server-clock';
import { ScreenKind } from './screen-kind';

const WAIT_MS = 10_000;
/** Seconds for which a code is good when the server does not say. */
const CODE_LASTS = 600;

/** What a screen shows while it waits to be linked. */
export interface PairCode {
  /** By which the server knows this screen; never shown and never stored. */
  secret: string;
  code: string;
  expiresAt: number;
}

/** A linked screen, as its business sees it. */
export interface ScreenDevice {
  id: string;
  name: string;
  last_seen_at: string;
}

/** Whose screens they are: those of a business, or of one till. */
export type ScreenOwner = { rest_id: string } | { pos_device_id: string };

/** Screens that nobody signs in to: what they ask the server themselves, and how the staff links and removes them. */
@Injectable({ providedIn: 'root' })
export class PublicService {
  private readonly direct = inject(DirectHttpClient);
  private readonly calls = inject(ServerCalls);
  /** Of a screen that nobody knows to be linked: its code, and which screens there were before. */
  private inDoubt?: { code: string; before: readonly ScreenDevice[] };

  async startPairing({ name }: ScreenKind): Promise<PairCode> {
    const request = this.direct.post(`${environment.public_url}/${name}/pair/start`, {});
    const data = recordOf((await answerTo(request, WAIT_MS)).data);
    const [secret, code] = [textOf(data?.['pair_secret']), textOf(data?.['code'])];
    if (!secret || !code) throw new NoAnswer({ reason: 'PAIR_START_FAILED' });
    const seconds = numberOf(data?.['expires_in']) || CODE_LASTS;
    return { secret, code, expiresAt: Date.now() + seconds * 1000 };
  }

  /** The token, once somebody has typed the code; '' before, and null when the server knows of no such code any more. */
  async pairStatus(kind: ScreenKind, secret: string): Promise<string | null> {
    const url = `${environment.public_url}/${kind.name}/pair/status`;
    try {
      const { data } = await answerTo(
        this.direct.get(url, { headers: { 'X-Pair-Secret': secret } }),
        WAIT_MS,
      );
      const status = recordOf(data);
      if (status?.['state'] === 'pending') return '';
      const token = status?.['state'] === 'paired' && textOf(status['token']);
      if (token) return token;
      throw new Refusal({ message: 'The answer says nothing of the code' });
    } catch (failure) {
      if (failure instanceof Refusal && kind.isCodeGone(failure)) return null;
      throw failure;
    }
  }

  /** What a linked screen shows. */
  async fetchScreen({ content, tokenHeader }: ScreenKind, token: string): Promise<unknown> {
    const request = this.direct.get(content, { headers: { [tokenHeader]: token } });
    const { data } = await answerTo(request, WAIT_MS);
    if (!data) throw new NoAnswer({ reason: 'The answer holds nothing to show' });
    return data;
  }

  listDevices({ name }: ScreenKind, owner: ScreenOwner): Promise<ScreenDevice[]> {
    const url = environment[`${name}_devices_url`];
    const read = (data: unknown) => listOf(recordOf(data)?.['devices']).map(readDevice);
    return this.calls.get(url, owner, read, { ownToast: true, silent: true });
  }

  /** Links the screen that shows the code. Its board is on by then, so a lost answer is no failure. */
  async pairDevice(
    kind: ScreenKind,
    owner: ScreenOwner,
    screen: { code: string; name: string },
  ): Promise<ScreenDevice> {
    const url = `${environment[`${kind.name}_devices_url`]}/pair`;
    const read = (data: unknown) => readDevice(recordOf(data)?.['device']);
    const doubt = this.inDoubt?.code === screen.code ? this.inDoubt : null;
    const before = doubt?.before ?? (await this.listDevices(kind, owner).catch(() => null));
    this.inDoubt = undefined;
    try {
      return await this.calls.post(url, { ...owner, ...screen }, read, { ownToast: true });
    } catch (failure) {
      // A code that was good for the first try is refused at the second.
      if (!before || !(doubt || failure instanceof NoAnswer)) throw failure;
      const now = await this.listDevices(kind, owner).catch(() => []);
      const linked = now.find(({ id }) => !before.some((known) => known.id === id));
      if (linked) return linked;
      this.inDoubt = { code: screen.code, before };
      throw failure;
    }
  }

  async removeDevice(kind: ScreenKind, owner: ScreenOwner, id: string): Promise<void> {
    const url = `${environment[`${kind.name}_devices_url`]}/${encodeURIComponent(id)}`;
    // A till's own screen is known by its id alone.
    const query = 'rest_id' in owner ? `?${new URLSearchParams(owner)}` : '';
    try {
      await this.calls.delete(url + query, {}, () => undefined, { ownToast: true });
    } catch (failure) {
      // Another till may have removed it, or a request whose answer got lost.
      const left = await this.listDevices(kind, owner).catch(() => null);
      if (!left || left.some((device) => device.id === id)) throw failure;
    }
  }
}

const ONLINE_MS = 3 * 60_000;

/** A screen asks for something new all the time, as long as it is on. */
export const isOnline = ({ last_seen_at }: ScreenDevice, now = Date.now()): boolean =>
  now - momentOf(last_seen_at) < ONLINE_MS;

function readDevice(value: unknown): ScreenDevice {
  const device = recordOf(value);
  if (!device) throw new Error('No screen');
  return {
    id: textOf(device['id']),
    name: textOf(device['name']),
    last_seen_at: textOf(device['last_seen_at']),
  };
}
