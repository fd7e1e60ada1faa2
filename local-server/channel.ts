import type { Server as HttpServer } from 'node:http';
import { Server, type Socket } from 'socket.io';
import { roomOfScreen, roomOfTill } from './linked-screens.ts';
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

  /** What changes at the tables changes on the pickup boards too. */
  emit(event: string, payload: unknown, room?: string): void {
    (room ? this.io.to(room) : this.io).emit(event, payload);
    if (this.isUp) this.onEvent?.(event, payload as object);
    if (!room) return;
    if (event === 'desk_update') this.io.to(room).emit('order_screen_update', payload);
    if (['desk_update', 'order_screen_update'].includes(event))
      this.io.to(boardsOf(room)).emit('order_screen_update', {});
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

  // Screens that nobody signs in to: first by the secret of their pairing, then by their token.
  for (const kind of ['order_screen', 'customer_display']) {
    socket.on(`join_${kind}_pair`, ({ pair_secret }: Fields) => {
      if (server.state.screens.waitingWith(kind, pair_secret))
        void socket.join(roomOfScreen(String(pair_secret)));
    });

    socket.on(`join_${kind}`, ({ token }: Fields, acknowledge?: Acknowledge) => {
      const screen = server.state.screens.with(kind, token);
      const code = kind === 'order_screen' ? 'SCREEN_TOKEN_INVALID' : 'DISPLAY_TOKEN_INVALID';
      if (screen) void socket.join([roomOfScreen(screen.token), boardsOf(screen.restId)]);
      acknowledge?.(screen ? { ok: true } : { ok: false, code });
    });
  }

  // A guest types on a display, and her till hears it.
  socket.on('join_customer_display_pos', ({ pos_device_id }: Fields) => {
    const restId = business()?.rest._id;
    if (restId) void socket.join(roomOfTill(restId, pos_device_id));
  });
  socket.on('customer_display_reply', ({ token, reply }: Fields) => {
    const screen = server.state.screens.with('customer_display', token);
    if (screen)
      server.channel.emit('customer_display_reply', reply, roomOfTill(screen.restId, screen.posDeviceId));
  });

  // What one till tells the others of its business.
  for (const event of ['desk_status_changed', 'rest_settings_updated'])
    socket.on(event, (payload: unknown) => {
      const room = business()?.rest._id;
      if (!room) return;
      socket.to(room).emit(event, payload);
      if (event === 'rest_settings_updated') socket.to(boardsOf(room)).emit('order_screen_update', {});
    });
}

const boardsOf = (restId: string): string => `boards:${restId}`;
