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

const JOIN_RETRY_MS = 5_000;
/** A dead connection is found out by its silence; what was sent over it meanwhile is lost. */
const SILENCE_MS = 60_000;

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
  /** The joins that the server has not agreed to. */
  private readonly missing = new Set<'join_room' | 'join_saloon'>();
  private joinRetry?: ReturnType<typeof setTimeout>;
  private isLate = false;
  /** With which the server let this connection in. */
  private token: string | null = null;
  private settingsChangedAt = -Infinity;
  /** Whatever was sent since may not have reached the server. */
  private lostSince = 0;

  constructor() {
    if (isShowingOnly(openedAt())) return;
    this.socket.fromEvent('connect').subscribe(() => this.welcomeBack());
    this.socket.fromEvent('disconnect').subscribe((reason) => {
      console.warn('[ KAVRO SOCKET ] Socket Disconnected:', reason);
      this.lostSince = performance.now() - SILENCE_MS;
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
    this.join('join_room', { room: restId }, (answer) => {
      const { room } = answer as { room?: string };
      this.joinedRoomId = room ?? restId;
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
      const joined = (join: SaloonJoin) => (this.joinedSaloonId = join.saloon_id ?? join.id ?? saloonId);
      this.join('join_saloon', { saloon_id: saloonId }, joined, onAck);
    }
  }

  /** Has the business's other devices read the settings anew, as soon as they can be reached. */
  notifyRestSettingsUpdated(): void {
    this.settingsChangedAt = performance.now();
    const rest = this.storage.getRest();
    if (rest && this.isConnected()) this.socket.emit('rest_settings_updated', { rest_id: rest._id });
  }

  /** Rooms first, then everybody who may have missed an event meanwhile. */
  private welcomeBack(): void {
    this.forgetRooms();
    this.isLate = false;
    this.token = this.storage.getAccessToken();
    const rest = this.storage.getRest();
    if (rest) this.joinRestaurantRoom(rest._id);
    const pending = this.pendingSaloonJoin;
    this.pendingSaloonJoin = null;
    if (pending) this.joinSaloonRoom(pending.saloonId, pending.onAck);
    else if (this.desiredSaloonId) this.joinSaloonRoom(this.desiredSaloonId);
    if (this.settingsChangedAt >= this.lostSince) this.notifyRestSettingsUpdated();
    this.catchUp();
  }

  private catchUp(): void {
    for (const store of this.injector.get(SESSION_STORES)) void logged('connect', () => store.connected?.());
    // Settings and staff may have changed while nothing could be heard.
    this.act('rest_settings_updated', null);
  }

  private act(event: string, payload: unknown): void {
    void logged(event, () => this.injector.get(SERVER_EVENTS)[event]?.(payload, this.injector));
  }

  private join(
    event: 'join_room' | 'join_saloon',
    room: object,
    joined: (join: SaloonJoin) => void,
    onAck?: WhenJoined,
  ): void {
    this.missing.add(event);
    clearTimeout(this.joinRetry);
    this.joinRetry = setTimeout(() => this.joinAgain(), JOIN_RETRY_MS);
    this.socket.emit(event, room, (answer) => {
      const join = (answer ?? {}) as SaloonJoin;
      if (join.ok) {
        joined(join);
        this.missing.delete(event);
        if (this.isLate) this.catchUp();
        this.isLate = false;
      }
      onAck?.(join);
    });
  }

  /** The server refuses a room to whose token has run out, for one. A page outside of its rooms hears nothing. */
  private joinAgain(): void {
    if (!this.missing.size || !this.isConnected()) return;
    if (this.token !== this.storage.getAccessToken()) {
      this.socket.disconnect();
      this.socket.connect();
      return;
    }
    this.isLate = true;
    const restId = this.storage.getRest()?._id;
    if (restId && this.missing.has('join_room')) this.joinRestaurantRoom(restId);
    if (this.desiredSaloonId && this.missing.has('join_saloon')) this.joinSaloonRoom(this.desiredSaloonId);
  }

  private handOnServerEvents(): void {
    for (const event of Object.keys(inject(SERVER_EVENTS)))
      this.socket.fromEvent(event).subscribe((payload) => this.act(event, payload));
  }

  private forgetRooms(): void {
    this.missing.clear();
    clearTimeout(this.joinRetry);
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
