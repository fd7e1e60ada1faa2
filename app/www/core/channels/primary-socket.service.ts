import { Injectable, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Observable, Subject, fromEvent, merge } from 'rxjs';
import type { ManagerOptions, Socket, SocketOptions } from 'socket.io-client';
import { partIsMissing } from '../loading/missing-parts';
import { environment } from '../requests/environment';
import { TokenStorageService } from '../session/token-storage.service';

export const PRIMARY_SOCKET_OPTIONS: Partial<ManagerOptions & SocketOptions> = {
  autoConnect: false,
  reconnectionDelay: 3000,
  reconnectionDelayMax: 10_000,
  timeout: 10_000,
  transports: environment.production ? ['websocket'] : ['polling', 'websocket'],
};

/** The server says every 25 s that it is there. */
const SILENCE_MS = 60_000;

/**
 * The one connection over which the server tells this page what other devices do, and the page tells them.
 * The protocol client is fetched with the first use, so that the first screen does not wait for it.
 */
@Injectable({ providedIn: 'root' })
export class PrimarySocketService {
  private readonly storage = inject(TokenStorageService);
  private readonly events = new Map<string, Subject<unknown>>();
  private readonly isConnected = signal(false);
  private socket: Promise<Socket | null> | null = null;
  private isWanted = false;
  private retry?: ReturnType<typeof setTimeout>;
  private heardAt = 0;

  readonly connected = this.isConnected.asReadonly();

  constructor() {
    fromEvent(window, 'online')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.hurry());
    merge(fromEvent(document, 'visibilitychange'), fromEvent(window, 'focus'))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.wakeUp());
  }

  connect(): void {
    this.isWanted = true;
    void this.client().then((socket) => socket && connectOnce(socket));
  }

  disconnect(): void {
    this.isWanted = false;
    // At once: who signs in over a running session disconnects and connects in one breath.
    this.isConnected.set(false);
    clearTimeout(this.retry);
    void this.socket?.then((socket) => socket?.disconnect());
  }

  /** What is sent while the connection is down leaves when it is up again. */
  emit(event: string, payload: unknown, acknowledged?: (answer: unknown) => void): void {
    const message = acknowledged ? [payload, acknowledged] : [payload];
    void this.client().then((socket) => socket?.emit(event, ...message));
  }

  /** The payloads of an event. The connection's own "connect", "disconnect" and "connect_error" come too. */
  fromEvent<T = unknown>(event: string): Observable<T> {
    let payloads = this.events.get(event);
    if (!payloads) this.events.set(event, (payloads = new Subject()));
    return payloads.asObservable() as Observable<T>;
  }

  private client(): Promise<Socket | null> {
    this.socket ??= this.open().catch((error: unknown) => {
      this.socket = null;
      partIsMissing();
      this.deliver('connect_error', error);
      return null;
    });
    return this.socket;
  }

  private async open(): Promise<Socket> {
    const { io } = await import('socket.io-client');
    const socket = io(environment.socketEndpoints.primary, {
      ...PRIMARY_SOCKET_OPTIONS,
      // A function: every attempt signs in with the token of that moment.
      auth: (send) => send({ token: this.storage.getAccessToken() }),
    });
    socket.io.on('ping', () => (this.heardAt = Date.now()));
    socket.on('connect', () => {
      this.heardAt = Date.now();
      this.isConnected.set(true);
      this.deliver('connect');
    });
    socket.on('disconnect', (reason) => {
      this.isConnected.set(false);
      this.retryIfTurnedAway(socket);
      this.deliver('disconnect', reason);
    });
    socket.on('connect_error', (error) => {
      this.retryIfTurnedAway(socket);
      this.deliver('connect_error', error);
    });
    socket.onAny((event: string, payload: unknown) => this.deliver(event, payload));
    return socket;
  }

  /** The client gives up when the server itself closes the connection, as it does when it restarts. */
  private retryIfTurnedAway(socket: Socket): void {
    if (!this.isWanted || socket.active) return;
    clearTimeout(this.retry);
    this.retry = setTimeout(() => connectOnce(socket), PRIMARY_SOCKET_OPTIONS.reconnectionDelay);
  }

  /** After a long break the client would rest for up to a quarter of a minute, though the network is back. */
  private hurry(): void {
    void this.socket?.then((socket) => {
      if (socket && this.isWanted && !socket.connected) socket.disconnect().connect();
    });
  }

  /** The server gives up whoever sleeps, and the client would take most of a minute to find out. */
  private wakeUp(): void {
    if (Date.now() - this.heardAt < SILENCE_MS) return;
    void this.socket?.then((socket) => {
      if (this.isWanted && socket?.connected) socket.disconnect().connect();
    });
  }

  private deliver(event: string, payload?: unknown): void {
    this.events.get(event)?.next(payload);
  }
}

/** The server hangs up on a client that asks again before it has had its answer. */
function connectOnce(socket: Socket): void {
  if (!socket.active) socket.connect();
}
