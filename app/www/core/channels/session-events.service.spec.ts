import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { AuthService } from '../session/auth.service';
import { SessionTerminationService } from '../session/session-termination.service';
import { PrimarySocketService } from './primary-socket.service';
import { SessionEventsService } from './session-events.service';

it('reads the account once more after a burst of changes, not once for each, and until it has arrived', async () => {
  // Holds the resolver of the latest read, so it has to be called once for each read that should
  // finish.
  let answer = () => {};
  const refreshCurrentUser = vi.fn(() => new Promise<void>((resolve) => (answer = resolve)));
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthService, useValue: { refreshCurrentUser, isAuthenticated: () => true } },
      { provide: PrimarySocketService, useValue: { connected: () => true } },
    ],
  });
  const events = TestBed.inject(SessionEventsService);
  const done = events.settingsUpdated();
  // These find a read under way and merely mark the account as outdated: six changes make two
  // reads.
  for (let change = 0; change < 5; change++) void events.settingsUpdated();
  answer();
  await vi.waitFor(() => expect(refreshCurrentUser).toHaveBeenCalledTimes(2));
  answer();
  await done;
  expect(refreshCurrentUser).toHaveBeenCalledTimes(2);

  vi.useFakeTimers({ toFake: ['setTimeout'] });
  // The third read fails, and the fourth starts after the pause of 5000 ms. Nobody answers that
  // one, so this call is not awaited.
  refreshCurrentUser.mockRejectedValueOnce(new Error('lost'));
  void events.settingsUpdated();
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  expect(refreshCurrentUser).toHaveBeenCalledTimes(4);
});

// The number 7 becomes text, and a notice without a reason falls back to the name of the event.
it.each([
  ['with a reason', { reason: 'admin' }, 'admin'],
  ['with the number of one', { reason: 7 }, '7'],
  ['without a word', null, 'force_logout'],
])('ends the session when the server says so %s', (_, notice, reason) => {
  const request = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthService, useValue: {} },
      { provide: SessionTerminationService, useValue: { request } },
    ],
  });
  TestBed.inject(SessionEventsService).forceLogout(notice);
  expect(request).toHaveBeenCalledExactlyOnceWith({ source: 'socket', reason });
});
