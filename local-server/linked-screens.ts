import { randomInt } from 'node:crypto';
import { newId } from './ids.ts';

const CODE_LASTS_MS = 10 * 60_000;

/** A screen that shows its code and waits. */
interface WaitingScreen {
  kind: string;
  secret: string;
  code: string;
  until: number;
  /** Given once its code was typed at a till. */
  token?: string;
}

/** A screen of a business, or of one till of it. */
export interface LinkedScreen {
  id: string;
  kind: string;
  name: string;
  token: string;
  restId: string;
  posDeviceId?: string;
  last_seen_at?: string;
}

/** The screens that nobody signs in to: pickup boards and customers' displays. */
export class LinkedScreens {
  private waiting: WaitingScreen[] = [];
  private linked: LinkedScreen[] = [];
  /** What each till shows its guest, by the room of the till. */
  readonly shown = new Map<string, unknown>();

  start(kind: string): WaitingScreen {
    this.waiting = this.waiting.filter(({ until }) => until > Date.now());
    let code = '';
    do code = String(randomInt(1_000_000)).padStart(6, '0');
    while (this.waiting.some((one) => one.code === code));
    const screen = { kind, secret: newId(), code, until: Date.now() + CODE_LASTS_MS };
    this.waiting.push(screen);
    return screen;
  }

  waitingWith(kind: string, secret: unknown): WaitingScreen | undefined {
    return this.waiting.find((one) => one.kind === kind && one.secret === secret && one.until > Date.now());
  }

  /** Links the screen that shows this code; undefined when none does. */
  link(
    kind: string,
    code: unknown,
    owner: Pick<LinkedScreen, 'name' | 'restId' | 'posDeviceId'>,
  ): { device: LinkedScreen; secret: string } | undefined {
    const screen = this.waiting.find(
      (one) => one.kind === kind && one.code === code && !one.token && one.until > Date.now(),
    );
    if (!screen) return undefined;
    screen.token = newId() + newId();
    // Somebody has just read the code from it.
    const last_seen_at = new Date().toISOString();
    const device = { id: newId(), kind, token: screen.token, last_seen_at, ...owner };
    this.linked.unshift(device);
    return { device, secret: screen.secret };
  }

  of(kind: string, restId: string, posDeviceId?: string): LinkedScreen[] {
    return this.linked.filter(
      (one) =>
        one.kind === kind && one.restId === restId && (!posDeviceId || one.posDeviceId === posDeviceId),
    );
  }

  with(kind: string, token: unknown): LinkedScreen | undefined {
    return this.linked.find((one) => one.kind === kind && one.token === token);
  }

  remove(device: LinkedScreen): void {
    this.linked.splice(this.linked.indexOf(device), 1);
  }
}

/** The room in which a till hears what its guests type. */
export const roomOfTill = (restId: string, posDeviceId: unknown): string =>
  `till:${restId}:${String(posDeviceId)}`;

/** The room of a screen on the channel, by its token or, before it has one, by its secret. */
export const roomOfScreen = (key: string): string => `screen:${key}`;
