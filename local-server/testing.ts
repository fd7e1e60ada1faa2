/*
 * Gives a test suite a client that is signed in to a local server. Vitest's hooks start that
 * server once, then reset its data and sign the owner in before each test, so `startTill` has to
 * be called while tests are being collected, and what it returns works only once the hooks have
 * run. The token of the latest sign-in sits in a variable that `ask` reads for its header.
 */
import { afterAll, beforeAll, beforeEach } from 'vitest';
import type { Check, Desk, Fields } from './records.ts';
import { startLocalServer } from './start.ts';

export interface Answer<T> {
  status: boolean;
  message?: string;
  reason?: string;
  data: T;
}

export interface Till {
  ask<T = Fields>(route: string, body?: unknown): Promise<Answer<T>>;
  /** The demo's table of this name as the server has it now. */
  desk(name: string): Promise<Desk>;
  /** Its check, which has to be there. */
  check(name: string): Promise<Check>;
}

/** A signed-in till without a screen, and a server of its own with fresh data for every test. */
export function startTill(): Till {
  let server: Awaited<ReturnType<typeof startLocalServer>>;
  let token = '';
  beforeAll(async () => {
    server = await startLocalServer({ port: 0, quiet: true });
  });
  afterAll(() => server.close());
  beforeEach(async () => {
    await ask('POST /__local/reset', {});
    const owner = { email: 'owner@demo.test', password: 'demo1234' };
    token = (await ask<{ access_token: string }>('POST /auth/login', owner)).data.access_token;
  });

  async function ask<T = Fields>(route: string, body?: unknown): Promise<Answer<T>> {
    const [method, path] = route.split(' ');
    // The HTTP status goes unread: a refusal shows in the answer's own `status` and `message`, and
    // a body that is not JSON rejects.
    const answer = await fetch(server.numericUrl + path, {
      method,
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
      body: body ? JSON.stringify(body) : undefined,
    });
    return (await answer.json()) as Answer<T>;
  }

  async function desk(name: string): Promise<Desk> {
    const { data: rooms } = await ask<{ _id: string }[]>('GET /saloon/get_saloons');
    // Rooms are asked one after another until one has the name, so the first match wins.
    for (const { _id } of rooms) {
      const { data: room } = await ask<{ desks: Desk[] }>(`GET /saloon/get?saloon_id=${_id}`);
      const found = room.desks.find((one) => one.name === name);
      if (found) return (await ask<Desk>(`GET /table/get?desk_id=${found._id}`)).data;
    }
    throw new Error(`There is no table ${name}`);
  }

  return { ask, desk, check: async (name) => (await desk(name)).adisyon! };
}
