/*
 * Checks how linking and removing a screen recover when the server's answer is lost. The service
 * then compares device lists to learn what really happened, so the order of requests matters: a
 * helper answers them one by one while the call under test is still running.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { PublicService } from './public.service';
import { PICKUP_BOARD } from './screen-kind';

const owner = { rest_id: 'r1' };
/**
 * Here window is a device and hides the browser's global of that name.
 */
const [counter, window] = ['counter', 'window'].map((id) => ({ id, name: id, last_seen_at: '' }));
const lost = 'lost';

const refused = 'refused';

/** Answers one request after the other with these devices, with a no, or cuts it off. */
async function answer(...answers: (object[] | typeof lost | typeof refused)[]): Promise<void> {
  const server = TestBed.inject(HttpTestingController);
  for (const devices of answers) {
    // A following request is sent only after the previous answer has been processed, so this
    // retries until exactly one is open.
    const [request] = await vi.waitFor(() => {
      const open = server.match(() => true);
      expect(open).toHaveLength(1);
      return open;
    });
    if (devices === lost) request.error(new ProgressEvent('error'));
    else if (devices === refused) request.flush({ status: false, code: 'PAIR_CODE_INVALID' });
    else request.flush({ status: true, data: { devices } });
  }
}

it.each([
  ['has linked the screen', [counter, window], window],
  ['has done nothing', [counter], null],
])('asks what became of a link when the answer is lost and the server %s', async (_, after, linked) => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const pairing = TestBed.inject(PublicService).pairDevice(PICKUP_BOARD, owner, { code: '123456', name: '' });
  // Attached before any answer is given, so a rejection is already handled when it comes.
  const end = pairing.catch(() => null);
  // The answers meet the list before linking, the link request itself, and the list afterwards; a
  // device found only in the second list is the linked one.
  await answer([counter], lost, after);
  expect(await end).toEqual(linked);
});

it('finds a screen that was linked while the network was gone, at the next try', async () => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const pair = () =>
    TestBed.inject(PublicService)
      .pairDevice(PICKUP_BOARD, owner, { code: '123456', name: '' })
      .catch(() => null);
  const [first] = await Promise.all([pair(), answer([counter], lost, lost)]);
  // Two answers suffice, because the service kept the earlier list for this code. The refusal is
  // not final: window is missing from that list and so counts as linked by the first try.
  const [second] = await Promise.all([pair(), answer(refused, [counter, window])]);
  expect([first, second]).toEqual([null, window]);
});

it.each([
  ['is gone', [counter], true],
  ['is still there', [counter, window], false],
])('a screen whose removal fails counts as removed when it %s', async (_, after, isRemoved) => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const removal = TestBed.inject(PublicService).removeDevice(PICKUP_BOARD, owner, window.id);
  const end = removal.then(
    () => true,
    () => false,
  );
  // The removal loses its answer, and the list that follows decides: without the device it
  // resolves, with it the original failure is thrown.
  await answer(lost, after);
  expect(await end).toBe(isRemoved);
});
