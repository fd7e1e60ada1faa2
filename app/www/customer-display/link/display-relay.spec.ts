import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { environment } from '../../core/requests/environment';
import { CustomerDisplayState } from '../customer-display-state';
import { DisplayRelay } from './display-relay';

let relay: DisplayRelay;
let server: HttpTestingController;
let events: Record<string, Subject<unknown>>;
let said: unknown[];

/**
 * The name is only a label by which a test recognises a state in the request body.
 */
const state = (restName: string) => ({ active: false, restName }) as CustomerDisplayState;
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** Answers what is on its way, and tells which state it was; null when nothing is. */
const post = (answer: 'taken' | 'lost') => {
  // Matching takes the request out of the open ones, so a second call finds nothing until the
  // relay posts again.
  const [request] = server.match(`${environment.apiUrl}/rest/customer_display_state`);
  if (answer === 'lost') request?.error(new ProgressEvent('offline'));
  else request?.flush({ status: true, data: {} });
  return request ? (request.request.body as { state: CustomerDisplayState }).state.restName : null;
};

beforeEach(() => {
  vi.useFakeTimers();
  [events, said] = [{}, []];
  const channel = {
    connected: signal(true),
    // One subject for each event name, so that a test can play the server by pushing into
    // `events`.
    fromEvent: (event: string) => (events[event] ??= new Subject()),
    emit: (event: string) => said.push(event),
  };
  // The relay's loop stops at once without an access token, and nothing would be posted.
  localStorage.setItem('access_token', 't');
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: PrimarySocketService, useValue: channel },
    ],
  });
  server = TestBed.inject(HttpTestingController);
  relay = TestBed.inject(DisplayRelay);
});

it('posts the first of a burst at once and the last a moment later, one at a time', async () => {
  for (const name of ['1', '2', '3']) relay.send(state(name));
  // '1' leaves within the first `send`; '2' and '3' only replace the newest state while it is on
  // its way.
  expect([post('taken'), post('taken')]).toEqual(['1', null]);
  await pass(249);
  expect(post('taken')).toBeNull();
  await pass(1);
  // '3' is in flight and stays unanswered for a second, well under the five the relay waits; '4'
  // has to queue behind it.
  relay.send(state('4'));
  await pass(1000);
  expect(post('taken')).toBe('3');
  await pass(250);
  expect(post('taken')).toBe('4');
  await pass(60_000);
  expect(post('taken')).toBeNull();
});

it('tells with every post when it was, so that a display knows its till', async () => {
  const times = [];
  for (let i = 0; i < 2; i++) {
    relay.send(state('a guest'));
    const [request] = server.match(`${environment.apiUrl}/rest/customer_display_state`);
    times.push((request.request.body as { state: CustomerDisplayState }).state.at);
    request.flush({ status: true, data: {} });
    await pass(20_000);
  }
  // The faked clock also drives `Date.now()`, so the difference is exact.
  expect(times).toEqual([expect.any(Number), times[0]! + 20_000]);
});

it('sends what got lost again, with longer and longer pauses, until something newer takes its place', async () => {
  relay.send(state('the end of a visit'));
  const lost = [];
  for (let second = 0; second < 15; second++) {
    lost.push(post('lost'));
    await pass(1000);
  }
  // Posts go out at 0, 750, 2000, 4250 and 9000 ms, and each is answered at the next full second.
  // After the fifth failure the pause is 250 * 2 ** 5 = 8000 ms, which lasts beyond the 15
  // seconds.
  expect(lost.filter(Boolean)).toHaveLength(5);
  // Ends that pause early, and the state that was lost is dropped.
  relay.send(state('the next guest'));
  await pass(250);
  expect(post('taken')).toBe('the next guest');
  await pass(60_000);
  expect(post('taken')).toBeNull();
});

it('hears what guests type, also after the connection was lost', () => {
  const replies: unknown[] = [];
  relay.replies.subscribe((reply) => replies.push(reply));
  relay.listen();
  relay.listen();
  events['connect'].next(undefined);
  for (const reply of [{ id: 'a', action: 'submit', phone: 532 }, { id: 'a', action: 'dance' }, null])
    events['customer_display_reply'].next(reply);
  expect(replies).toEqual([{ id: 'a', action: 'submit', phone: '532' }]);
  // Two calls of `listen` and one reconnect each join, yet the single reply above shows that the
  // events were subscribed to once.
  expect(said).toEqual(Array(3).fill('join_customer_display_pos'));
});
