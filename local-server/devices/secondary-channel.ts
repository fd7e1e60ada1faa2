import { createServer, type IncomingMessage, type Server as HttpServer } from 'node:http';
import serve, { type OlderServer, type OlderSocket } from 'socket.io-2';
import type { Fields } from '../records.ts';
import type { LocalServer } from '../server.ts';

/**
 * The second real-time channel: it tells of payments that terminals took without a till, and speaks an older revision of
 * the protocol only. It shares the address of the first one, which refuses whoever comes with a newer revision and means this.
 */
export class SecondaryChannel {
  private readonly io: OlderServer;
  private readonly server: LocalServer;

  constructor(http: HttpServer, server: LocalServer) {
    this.server = server;
    const older = createServer();
    for (const event of ['request', 'upgrade']) {
      const others = http.listeners(event);
      http.removeAllListeners(event);
      http.on(event, (request: IncomingMessage, ...rest) => {
        if (speaksOlder(request)) older.emit(event, request, ...rest);
        else for (const listener of others) listener.call(http, request, ...rest);
      });
    }
    this.io = serve(older, {
      serveClient: false,
      allowRequest: (_: unknown, done: (error: number | null, isAllowed: boolean) => void) =>
        done(null, server.channel.isUp),
    });
    this.io.on('connection', (socket) => this.welcome(socket));
  }

  emit(event: string, payload: object, room: string): void {
    this.io.to(room).emit(event, payload);
    if (this.server.channel.isUp) this.server.channel.onEvent?.(event, payload);
  }

  /** As a dead network does: the clients come back by themselves. */
  cut(): void {
    for (const client of Object.values(this.io.engine.clients)) client.close();
  }

  close(): void {
    this.cut();
    this.io.close();
  }

  private welcome(socket: OlderSocket): void {
    let isKnown = false;
    socket.on('app_login', ({ _id, token }: Fields) => {
      isKnown = !!_id && this.server.businessBy(token)?.rest._id === _id;
      socket.emit(
        'app_login_result',
        isKnown ? { status: true } : { status: false, message: 'unauthorized' },
      );
    });
    socket.on('join_room', ({ room }: Fields, acknowledge) => {
      if (isKnown) socket.join(String(room));
      acknowledge?.(isKnown ? { ok: true, room } : { ok: false, room, error: 'unauthorized' });
    });
  }
}

const speaksOlder = ({ url = '' }: IncomingMessage): boolean => /^\/socket\.io\/\?.*\bEIO=3\b/.test(url);
