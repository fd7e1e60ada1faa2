/*
 * Drives the handler of the primary channel against a socket held in memory, so that a test
 * decides when the connection comes up, drops or refuses a room. A test calls `open()` first: it
 * makes the fake socket and then the handler, whose constructor subscribes and connects at once.
 * After that `push()` plays the server, `news()` takes out what the handler has sent, and fake
 * timers stand in for its waits. The mocks of stores and event owners belong to the whole file, so
 * their calls are cleared after each test.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { SESSION_STORES } from '../session/session-stores';
import { Toasts } from '../toasts/toasts';
import { GlobalSocketHandler } from './global-socket-handler';
import { PrimarySocketService } from './primary-socket.service';
import { SERVER_EVENTS } from './server-events';
import { TokenStorageService } from '../session/token-storage.service';

/** A server that acknowledges every join, unless it refuses them. */
class FakeSocket {
  /**
   * Read at the moment of each emit, so a change affects only the joins that follow it.
   */
  isRefusing = false;
  readonly events = new Map<string, Subject<unknown>>();
  readonly connected = signal(false);
  readonly connect = vi.fn();
  /**
   * Drops the signal but pushes no "disconnect" event, and `connect` changes nothing at all: a
   * test has to push what the server would cause.
   */
  readonly disconnect = vi.fn(() => this.connected.set(false));
  sent: string[] = [];

  fromEvent(event: string): Subject<unknown> {
    if (!this.events.has(event)) this.events.set(event, new Subject());
    return this.events.get(event)!;
  }

  /**
   * Answers within the same call, so a room counts as joined as soon as `emit` returns. The
   * payload is echoed: a join of saloon s2 is recorded as "join_saloon s2" and answered with ok
   * and saloon_id s2.
   */
  emit(event: string, payload: Record<string, string>, acknowledged?: (answer: unknown) => void): void {
    this.sent.push(`${event} ${Object.values(payload)}`);
    acknowledged?.({ ok: !this.isRefusing, ...payload });
  }

  push(event: string, payload?: unknown): void {
    // The signal changes before the event goes out, because the handler asks it on "connect" and
    // would otherwise send no join.
    if (event === 'connect') this.connected.set(true);
    if (event === 'disconnect') this.connected.set(false);
    this.fromEvent(event).next(payload);
  }

  /** What was sent since the last look. */
  news(): string[] {
    return this.sent.splice(0);
  }
}

let socket: FakeSocket;
const deskUpdated = vi.fn();
const connected = vi.fn();
const settingsUpdated = vi.fn();
const error = vi.fn();

/**
 * The address is set before the handler is made, since its constructor decides by it whether to
 * listen at all. The second, empty store stands for one without a `connected` method.
 */
function open(address = '/'): GlobalSocketHandler {
  history.replaceState(null, '', address);
  socket = new FakeSocket();
  TestBed.configureTestingModule({
    providers: [
      { provide: PrimarySocketService, useValue: socket },
      { provide: Toasts, useValue: { error, dismiss: () => undefined } },
      {
        provide: SERVER_EVENTS,
        useValue: { desk_update: deskUpdated, rest_settings_updated: settingsUpdated },
      },
      { provide: SESSION_STORES, useValue: [{ connected }, {}] },
    ],
  });
  return TestBed.inject(GlobalSocketHandler);
}

beforeEach(() => {
  vi.useFakeTimers();
  for (const method of ['warn', 'error', 'info'] as const) vi.spyOn(console, method).mockReturnValue();
  // With a business in storage the constructor connects by itself and "connect" leads to a join of
  // r1.
  localStorage.setItem('rest', JSON.stringify({ _id: 'r1' }));
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.clearAllMocks();
  history.replaceState(null, '', '/');
});

it('is in the rooms of the business and of the saloon on the screen after every reconnection', () => {
  const handler = open();
  expect(socket.connect).toHaveBeenCalled();
  const [first, second] = [vi.fn(), vi.fn()];
  // Only the latest saloon waits for the connection: s2 replaces s1 along with its callback, so
  // `first` is never called.
  handler.joinSaloonRoom('s1', first);
  handler.joinSaloonRoom('s2', second);
  expect(socket.news()).toEqual([]);

  socket.push('connect');
  expect(socket.news()).toEqual(['join_room r1', 'join_saloon s2']);
  expect(first).not.toHaveBeenCalled();
  expect(second).toHaveBeenCalledExactlyOnceWith({ ok: true, saloon_id: 's2' });
  expect(connected).toHaveBeenCalledTimes(1);

  // Both rooms are already acknowledged on this connection. Nothing is sent, and the saloon's
  // callback is answered by the handler itself.
  handler.joinRestaurantRoom('r1');
  handler.joinSaloonRoom('s2', second);
  expect(socket.news()).toEqual([]);
  expect(second).toHaveBeenLastCalledWith(expect.objectContaining({ ok: true, skipped: true }));

  // A drop forgets both rooms. The saloon is then joined from the one last wished for, as the
  // waiting join was used up by the first connection.
  socket.push('disconnect', 'transport close');
  socket.push('connect');
  expect(socket.news()).toEqual(['join_room r1', 'join_saloon s2']);
});

it('asks again for a room that was refused, with a renewed token on a new connection, and then catches up', () => {
  localStorage.setItem('access_token', 'old');
  const handler = open();
  socket.isRefusing = true;
  socket.push('connect');
  handler.joinSaloonRoom('s1');
  socket.news();
  // Catching up on "connect" does not depend on the rooms: stores and settings are called once
  // although both joins were refused.
  expect([connected, settingsUpdated].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);

  vi.advanceTimersByTime(5000);
  expect(socket.news()).toEqual(['join_room r1', 'join_saloon s1']);
  // The token now differs from the one this connection began with, so the next retry renews the
  // connection instead of asking for rooms.
  localStorage.setItem('access_token', 'new');
  vi.advanceTimersByTime(5000);
  expect([socket.news(), socket.disconnect.mock.calls.length]).toEqual([[], 1]);

  socket.push('connect');
  socket.news();
  socket.isRefusing = false;
  vi.advanceTimersByTime(5000);
  expect(socket.news()).toEqual(['join_room r1', 'join_saloon s1']);
  // One call for each of the two connections and one for the late join. Both rooms are granted in
  // the same retry, but the first to succeed resets the late mark, so the stores catch up once and
  // not twice.
  expect([connected, settingsUpdated].map(({ mock }) => mock.calls.length)).toEqual([3, 3]);
  vi.advanceTimersByTime(60_000);
  expect(socket.news()).toEqual([]);
});

it('announces changed settings that the other tills may not have heard of', () => {
  const handler = open();
  // Nothing can be sent yet. The time of the change is kept, and the first connection announces it
  // after joining the room.
  handler.notifyRestSettingsUpdated();
  socket.push('connect');
  expect(socket.news()).toEqual(['join_room r1', 'rest_settings_updated r1']);
  handler.notifyRestSettingsUpdated();
  // A drop puts the last 60 s in doubt. At 50 s that reaches back past the change at 0 s, so it is
  // announced again and stamped 50 s. At 120 s the doubt begins at 60 s, later than that stamp,
  // and only the room is joined.
  vi.advanceTimersByTime(50_000);
  socket.push('disconnect', 'ping timeout');
  socket.push('connect');
  expect(socket.news().at(-1)).toBe('rest_settings_updated r1');
  vi.advanceTimersByTime(70_000);
  socket.push('disconnect', 'ping timeout');
  socket.push('connect');
  expect(socket.news()).toEqual(['join_room r1']);
});

it('hears nothing more of a business after its session', () => {
  const handler = open();
  socket.push('connect');
  handler.joinSaloonRoom('s1');
  socket.push('disconnect');
  handler.disconnect();
  expect(socket.disconnect).toHaveBeenCalled();

  socket.news();
  // The handler has forgotten its saloon by now, but the business is read from storage on every
  // "connect", so that must be emptied too.
  TestBed.inject(TokenStorageService).clear();
  socket.push('connect');
  handler.notifyRestSettingsUpdated();
  expect(socket.news()).toEqual([]);
});

it('hands an event to its owner, whose failure stops nobody', async () => {
  open();
  // Throws for the first payload only; the second shows that the subscription has survived.
  deskUpdated.mockImplementationOnce(() => {
    throw new Error('broken');
  });
  socket.push('desk_update', 1);
  socket.push('desk_update', 2);
  expect(deskUpdated.mock.calls.map(([payload]) => payload)).toEqual([1, 2]);
  expect(console.error).toHaveBeenCalledOnce();
});

it('leaves the events of the business to the till when it only shows something to guests', () => {
  open('/customer-display');
  socket.push('connect');
  socket.push('desk_update', 1);
  expect([socket.news(), socket.connect.mock.calls, deskUpdated.mock.calls]).toEqual([[], [], []]);
});

it('starts a failing connection afresh five times, then tells the person until it is up', () => {
  open();
  // Each round is one failure and the 5 s after which the connection is started afresh. The sixth
  // failure brings the message instead.
  for (let attempt = 0; attempt < 5; attempt++) {
    socket.push('connect_error', new Error('refused'));
    vi.advanceTimersByTime(5000);
  }
  expect(socket.disconnect).toHaveBeenCalledTimes(5);
  expect(error).not.toHaveBeenCalled();
  socket.push('connect_error', new Error('refused'));
  expect(error).toHaveBeenCalledTimes(1);
  // Whoever reloads the page without a network has no till left.
  expect(error).not.toHaveBeenCalledWith(expect.stringContaining('yenile'), expect.anything());

  socket.push('connect');
  // A single failure after a successful connection raises no second message.
  socket.push('connect_error', new Error('refused'));
  expect(error).toHaveBeenCalledTimes(1);
});
