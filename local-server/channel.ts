import type { Server as HttpServer } from 'node:http';
import { Server, type Socket } from 'socket.io';
import type { Fields } from './records.ts';
import { isLocalPage } from './requests.ts';
import type { LocalServer } from './server.ts';

type Acknowledge = (answer: Fields) => void;

/** The real-time events. A business is a room, and so is each saloon. */
export class Channel {
  onEvent?: (event: string, payload: object) => void;
  isUp = true;
  private readonly io: Server;

  constructor(http: HttpServer, server: LocalServer) {
    this.io = new Server(http, {
      cors: { origin: (origin, done) => done(null, isLocalPage(origin)) },
      allowRequest: (_, done) => done(this.isUp ? null : 'down', this.isUp),
    });
    // Without a handshake payload they mean the secondary channel, which does not speak their revision.
    this.io.use(({ handshake }, next) =>
      next('token' in handshake.auth ? undefined : new Error('revision 3 only')),
    );
    this.io.on('connection', (socket) => serve(socket, server));
  }

  emit(event: string, payload: unknown, room?: string): void {
    (room ? this.io.to(room) : this.io).emit(event, payload);
    if (this.isUp) this.onEvent?.(event, payload as object);
  }

  /** Cuts every connection and refuses new ones, as a dead network does, or lets them in again. */
  setUp(up: boolean): void {
    this.isUp = up;
    // Closing the transport, not the socket: a client that was told to leave would not come back by itself.
    if (!up) for (const socket of this.io.sockets.sockets.values()) socket.conn.close();
  }

  close(): Promise<void> {
    return this.io.close();
  }
}

function serve(socket: Socket, server: LocalServer): void {
  /** Looked up anew for every event: the owner may have set up the business a moment ago. */
  const business = () => server.businessBy(socket.handshake.auth['token']);

  socket.on('join_room', ({ room }: Fields, acknowledge?: Acknowledge) => {
    const known = business()?.rest._id === room;
    if (known) void socket.join(String(room));
    acknowledge?.(known ? { ok: true, room } : { ok: false, room, error: 'unauthorized' });
  });

  socket.on('join_saloon', ({ saloon_id }: Fields, acknowledge?: Acknowledge) => {
    const known = business()?.saloons.some((saloon) => saloon._id === saloon_id);
    const saloon_room = `saloon:${saloon_id}`;
    if (known) void socket.join(saloon_room);
    acknowledge?.(
      known ? { ok: true, saloon_id, saloon_room } : { ok: false, saloon_id, error: 'unauthorized' },
    );
  });

  // What one till tells the others of its business.
  for (const event of ['desk_status_changed', 'rest_settings_updated'])
    socket.on(event, (payload: unknown) => {
      const room = business()?.rest._id;
      if (room) socket.to(room).emit(event, payload);
    });
}
