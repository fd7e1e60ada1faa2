import { Injectable, Injector, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { OlderSocket } from 'socket.io-client-2/dist/socket.io.slim.js';
import { ServerRecord, isSet, recordOf } from '../records/server-record';
import { environment } from '../requests/environment';
import { AuthRefreshService } from '../session/auth-refresh.service';
import { TokenStorageService } from '../session/token-storage.service';
import { readFlag } from '../settings/setting-values';
import { PrimarySocketService } from './primary-socket.service';
import { SERVER_EVENTS } from './server-events';

export const SECONDARY_SOCKET_OPTIONS = {
  autoConnect: false,
  path: '/socket.io',
  reconnectionDelay: 2_000,
  reconnectionDelayMax: 30_000,
  transports: environment.production ? ['websocket'] : ['polling', 'websocket'],
};

/** Older businesses have the switch under another name. */
const TSM_SETTINGS = ['tsm', 'tsm_enabled', 'tsm_active', 'tsm_selected'];
const LOGIN_RETRY_MS = 60_000;

/**
 * The second connection of businesses whose card terminals pay tables by themselves (TSM). It speaks an older revision of
 * the protocol, whose client is fetched only there, and signs in by event.
 */
@Injectable({ providedIn: 'root' })
export class SecondarySocketHandler {
  private readonly injector = inject(Injector);
  private readonly storage = inject(TokenStorageService);
  private readonly refresh = inject(AuthRefreshService);

  private socket: Promise<OlderSocket | null> | null = null;
  private isWanted = false;
  /** With which it signed in last, and whether that was with a renewed one. */
  private token: string | null = null;
  private isRenewed = false;
  private retry?: ReturnType<typeof setTimeout>;

  constructor() {
    // Where the other connection is up, this one can be too: browsers say nothing of a server that was away.
    inject(PrimarySocketService)
      .fromEvent('connect')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.backOnline());
  }

  isConfigured(): boolean {
    const settings = this.storage.getRest()?.settings;
    const isOn = TSM_SETTINGS.some((name) => readFlag(settings?.[name], false));
    const { secondarySocketEnabled, socketEndpoints } = environment;
    return isOn && secondarySocketEnabled && !!socketEndpoints.secondary && !!this.storage.getRestId();
  }

  /** The session, the business or its settings are not what they were. */
  follow(): void {
    if (this.isConfigured()) this.connect();
    else this.disconnect();
  }

  /** After a long break the client would rest for up to three quarters of a minute, and miss payments. */
  backOnline(): void {
    this.follow();
    void this.socket?.then((socket) => {
      if (!socket || !this.isWanted || socket.connected) return;
      socket.disconnect();
      socket.connect();
    });
  }

  disconnect(): void {
    this.isWanted = false;
    clearTimeout(this.retry);
    // Also when the next session begins in the same breath: nothing of this one may be heard any more.
    void this.socket?.then((socket) => socket?.disconnect());
  }

  private connect(): void {
    if (this.isWanted) return;
    this.isWanted = true;
    this.socket ??= this.open().catch((error: unknown) => {
      // Without the network the client does not come: whatever is next asks again.
      console.error('[ SECONDARY SOCKET ] no client:', error);
      this.socket = null;
      this.isWanted = false;
      return null;
    });
    void this.socket.then((socket) => this.isWanted && socket?.connect());
  }

  private async open(): Promise<OlderSocket> {
    const { default: io } = await import('socket.io-client-2/dist/socket.io.slim.js');
    const socket = io(environment.socketEndpoints.secondary, SECONDARY_SOCKET_OPTIONS);
    socket.on('connect', () => this.login(socket));
    socket.on('app_login_result', (answer) => void this.loggedIn(socket, answer));
    socket.on('tsm_payment_created', (notice) => this.handOn('tsm_payment_created', parsed(notice)));
    for (const event of ['connect_error', 'error'])
      socket.on(event, (news) => console.info('[ SECONDARY SOCKET ]', event, news));
    // What they bring is somebody's name and address.
    for (const event of ['new_order', 'rest_socket_test'])
      socket.on(event, () => console.info('[ SECONDARY SOCKET ]', event));
    socket.on('disconnect', (reason) => {
      console.warn('[ SECONDARY SOCKET ] disconnect:', reason);
      clearTimeout(this.retry);
      // The client gives up when the server itself closes the connection, as it does when it restarts.
      if (this.isWanted && reason === 'io server disconnect')
        this.retry = setTimeout(() => socket.connect(), SECONDARY_SOCKET_OPTIONS.reconnectionDelay);
    });
    return socket;
  }

  private login(socket: OlderSocket, isRenewed = false): void {
    this.token = this.storage.getAccessToken();
    this.isRenewed = isRenewed;
    socket.emit('app_login', { _id: this.storage.getRestId(), token: this.token });
  }

  /** A till that is not signed in hears of no payment, and its guests pay twice: it never gives up. */
  private async loggedIn(socket: OlderSocket, answer: unknown): Promise<void> {
    if (parsed(answer)?.['status'] === true) {
      this.join(socket);
      return this.handOn('app_login_result', parsed(answer));
    }
    console.warn('[ SECONDARY SOCKET ] login refused:', answer);
    // After an outage the token may have run out.
    const hasNewToken = !this.isRenewed && (await this.renewToken());
    if (!this.isWanted || !socket.connected) return;
    if (hasNewToken) this.login(socket, true);
    else this.retryLogin(socket);
  }

  private renewToken(): Promise<boolean> {
    return this.refresh.refreshAccessToken(this.token).then(
      () => true,
      () => false,
    );
  }

  private join(socket: OlderSocket): void {
    const room = this.storage.getRestId();
    socket.emit('join_room', { room }, (answer) => {
      if (isSet(recordOf(answer)?.['ok'])) return;
      console.warn('[ SECONDARY SOCKET ] room refused:', answer);
      this.retryLogin(socket);
    });
  }

  private retryLogin(socket: OlderSocket): void {
    clearTimeout(this.retry);
    this.retry = setTimeout(() => this.login(socket), LOGIN_RETRY_MS);
  }

  private handOn(event: string, payload: unknown): void {
    const row = this.injector.get(SERVER_EVENTS)[event];
    Promise.resolve(row?.(payload, this.injector)).catch((error: unknown) =>
      console.error('[ SECONDARY SOCKET ] %s:', event, error),
    );
  }
}

/** Some servers send their records as text. */
function parsed(payload: unknown): ServerRecord | null {
  if (typeof payload !== 'string') return recordOf(payload);
  try {
    return recordOf(JSON.parse(payload));
  } catch {
    return null;
  }
}
