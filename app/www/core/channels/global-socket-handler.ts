import { Injectable, Injector, inject, untracked } from '@angular/core';
import { isShowingOnly, openedAt } from '../session/public-screens';
import { SESSION_STORES } from '../session/session-stores';
import { TokenStorageService } from '../session/token-storage.service';
import { ConnectionRestarts } from './connection-restarts';
import { PrimarySocketService } from './primary-socket.service';
import { SERVER_EVENTS } from './server-events';

/** The server's answer to a join of a saloon's room; `skipped` when this page was in it already. */
export interface SaloonJoin {
  ok?: boolean;
  saloon_id?: string;
  id?: string;
  saloon_room?: string;
  skipped?: boolean;
}

type WhenJoined = (join: SaloonJoin) => void;

/** The rooms of the primary channel, and the hand-over of every server event to its owner. */
@Injectable({ providedIn: 'root' })
export class GlobalSocketHandler {
  private readonly injector = inject(Injector);
  private readonly storage = inject(TokenStorageService);
  private readonly socket = inject(PrimarySocketService);
  private readonly restarts = inject(ConnectionRestarts);

  /** The rooms that the server acknowledged on this connection; a new connection starts without any. */
  private joinedRoomId: string | null = null;
  private joinedSaloonId: string | null = null;
  /** The saloon on the screen, to be followed again after every reconnection. */
  private desiredSaloonId: string | null = null;
  private pendingSaloonJoin: { saloonId: string; onAck?: WhenJoined } | null = null;

  constructor() {
    if (isShowingOnly(openedAt())) return;
    this.socket.fromEvent('connect').subscribe(() => this.welcomeBack());
    this.socket.fromEvent('disconnect').subscribe((reason) => {
      console.warn('[ KAVRO SOCKET ] Socket Disconnected:', reason);
      this.forgetRooms();
    });
    this.socket.fromEvent('error').subscribe((error) => console.error('[ KAVRO SOCKET ] error:', error));
    this.restarts.watch();
    this.handOnServerEvents();
    if (this.storage.getRest()) this.connect();
  }

  connect(): void {
    if (!this.isConnected()) this.socket.connect();
  }

  /** The session is over: nothing of it may be heard any more, not even by a connection just being restored. */
  disconnect(): void {
    this.restarts.cancel();
    this.socket.disconnect();
    this.forgetRooms();
    this.desiredSaloonId = null;
    this.pendingSaloonJoin = null;
  }

  /** While the connection is down nothing is sent: once up, it joins the room of the stored business itself. */
  joinRestaurantRoom(restId: string): void {
    if (!restId) return console.warn('No Rest_ID found to join room.');
    this.connect();
    if (!this.isConnected() || this.joinedRoomId === restId) return;
    this.socket.emit('join_room', { room: restId }, (answer) => {
      const { ok, room } = (answer ?? {}) as { ok?: boolean; room?: string };
      if (ok) this.joinedRoomId = room ?? restId;
    });
  }

  /** Follows the desks of one saloon. */
  joinSaloonRoom(saloonId: string, onAck?: WhenJoined): void {
    if (!saloonId) return;
    this.desiredSaloonId = saloonId;
    if (!this.isConnected()) {
      this.pendingSaloonJoin = { saloonId, onAck };
      this.connect();
    } else if (this.joinedSaloonId === saloonId) {
      onAck?.({ ok: true, saloon_id: saloonId, saloon_room: `saloon:${saloonId}`, skipped: true });
    } else {
      this.socket.emit('join_saloon', { saloon_id: saloonId }, (answer) => {
        const join = (answer ?? {}) as SaloonJoin;
        if (join.ok) this.joinedSaloonId = join.saloon_id ?? join.id ?? saloonId;
        onAck?.(join);
      });
    }
  }

  /** Has the business's other devices read the settings anew. */
  notifyRestSettingsUpdated(): void {
    const rest = this.storage.getRest();
    if (rest && this.isConnected()) this.socket.emit('rest_settings_updated', { rest_id: rest._id });
  }

  /** Rooms first, then everybody who may have missed an event meanwhile. */
  private welcomeBack(): void {
    this.forgetRooms();
    const rest = this.storage.getRest();
    if (rest) this.joinRestaurantRoom(rest._id);
    const pending = this.pendingSaloonJoin;
    this.pendingSaloonJoin = null;
    if (pending) this.joinSaloonRoom(pending.saloonId, pending.onAck);
    else if (this.desiredSaloonId) this.joinSaloonRoom(this.desiredSaloonId);
    for (const store of this.injector.get(SESSION_STORES)) void logged('connect', () => store.connected?.());
  }

  private handOnServerEvents(): void {
    for (const [event, act] of Object.entries(inject(SERVER_EVENTS))) {
      this.socket.fromEvent(event).subscribe((payload) => {
        void logged(event, () => act(payload, this.injector));
      });
    }
  }

  private forgetRooms(): void {
    this.joinedRoomId = null;
    this.joinedSaloonId = null;
  }

  /** Asked by screens while they draw: they follow their saloon, not the connection. */
  private isConnected(): boolean {
    return untracked(this.socket.connected);
  }
}

/** One owner's failure disturbs no other. */
async function logged(event: string, act: () => void | Promise<void>): Promise<void> {
  try {
    await act();
  } catch (error) {
    console.error('[ KAVRO SOCKET ] %s:', event, error);
  }
}
