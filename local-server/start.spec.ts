/*
 * Runs one local server for all tests and talks to it as tills and browsers do, over HTTP and
 * socket.io. A reset before each test brings back the demo business, so no test depends on what
 * another left behind. Most tests sign in for a token, send requests through call and compare the
 * JSON that comes back. The routes under /__local steer the server itself: they expire tokens, cut
 * the channel, plant faults and show what was recorded.
 */
import { io, type Socket } from 'socket.io-client';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { startLocalServer } from './start.ts';

interface Answer<T> {
  /**
   * The status code of the response, which call adds; the other fields come from the JSON body.
   */
  http: number;
  status: boolean;
  message?: string;
  data: T;
}

interface Session {
  access_token: string;
  refresh_token: string;
  rest_id: string;
}

interface Room {
  _id: string;
  name: string;
  /**
   * A desk without an open check has no adisyon, which is how the totals below come to hold
   * undefined.
   */
  desks: { _id: string; name: string; status: number; adisyon?: { total_price: number } }[];
}

let server: Awaited<ReturnType<typeof startLocalServer>>;
/**
 * Sockets that a test opens belong in here, or they would stay connected into the next test.
 */
const sockets: Socket[] = [];

beforeAll(async () => {
  server = await startLocalServer({ port: 0, quiet: true });
});
// The promise is returned so that the runner waits for the reset before the test begins.
beforeEach(() => call('POST /__local/reset', { size: 'demo' }));
afterEach(() => {
  // Splicing empties the list while handing over its sockets, so none is disconnected twice.
  for (const socket of sockets.splice(0)) socket.disconnect();
});
afterAll(() => server.close());

/**
 * The route is written as "POST /auth/login", split at the space. An answer that isn't JSON makes
 * this throw, as does a connection that breaks.
 */
async function call<T>(route: string, body?: unknown, token = ''): Promise<Answer<T>> {
  const [method, path] = route.split(' ');
  const answer = await fetch(server.url + path, {
    method,
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: body ? JSON.stringify(body) : undefined,
  });
  return { http: answer.status, ...((await answer.json()) as object) } as Answer<T>;
}

async function signIn(): Promise<Session> {
  const owner = { email: 'owner@demo.test', password: 'demo1234' };
  return (await call<Session>('POST /auth/login', owner)).data;
}

/** A till in the business's room. */
async function till({ access_token, rest_id }: Session): Promise<Socket> {
  // Without forceNew, two tills of one test could share a connection, and neither would count as
  // the other one. The short delay, in milliseconds, keeps the return after a cut quick.
  const socket = io(server.url, { auth: { token: access_token }, forceNew: true, reconnectionDelay: 20 });
  sockets.push(socket);
  expect(await socket.emitWithAck('join_room', { room: rest_id })).toEqual({ ok: true, room: rest_id });
  return socket;
}

/**
 * Hears only what arrives after the call, and only once. Call it before whatever triggers the
 * event, or the wait may never end.
 */
function next(socket: Socket, event: string): Promise<unknown> {
  return new Promise((resolve) => socket.once(event, resolve));
}

it('lets tokens expire, renews them, and forgets them with the logout', async () => {
  const first = await signIn();
  expect(await call('GET /auth/me', undefined, first.access_token)).toMatchObject({
    status: true,
    data: { email: 'owner@demo.test', rest: { name: 'Lale Bistro' } },
  });

  await call('POST /__local/tokens', { expireNow: true });
  const expired = await call('GET /auth/me', undefined, first.access_token);
  expect(expired).toMatchObject({ http: 401, message: 'token has expired' });

  // The refresh token travels where the access token otherwise does, in the Authorization header.
  const { data: second } = await call<Session>('POST /auth/refresh', {}, first.refresh_token);
  expect(await call('GET /auth/me', undefined, second.access_token)).toMatchObject({ status: true });
  // The answer may have got lost; later, somebody else may have found the token.
  expect(await call('POST /auth/refresh', {}, first.refresh_token)).toMatchObject({ status: true });
  // With a negative time for reuse, the token that was accepted a moment ago is refused.
  await call('POST /__local/tokens', { reuseMs: -1 });
  expect(await call('POST /auth/refresh', {}, first.refresh_token)).toMatchObject({
    status: false,
    message: 'invalid refresh token',
  });

  // Logging out with the refresh token ends the access token of the same session too.
  await call('POST /auth/logout', {}, second.refresh_token);
  expect(await call('GET /auth/me', undefined, second.access_token)).toMatchObject({ http: 401 });
  expect(await call('POST /auth/refresh', {}, second.refresh_token)).toMatchObject({ status: false });
});

it('has a bistro whose checks add up, with the same ids after every reset', async () => {
  const rooms = async () => {
    const { access_token } = await signIn();
    const { data: list } = await call<Room[]>('GET /saloon/get_saloons', undefined, access_token);
    return Promise.all(
      list.map(
        async ({ _id }) =>
          (await call<Room>(`GET /saloon/get?saloon_id=${_id}`, undefined, access_token)).data,
      ),
    );
  };
  const before = await rooms();
  const totals = Object.fromEntries(
    before.flatMap((room) => room.desks).map((desk) => [desk.name, desk.adisyon?.total_price]),
  );
  // With a portion, with something on the house, and with ten percent off and a cancelled line.
  expect(totals).toMatchObject({ 'Masa 1': 1845.5, 'Masa 4': 2170, 'Masa 9': 5004, 'Masa 2': undefined });

  await call('POST /__local/reset', { size: 'demo' });
  const ids = (all: Room[]) => all.flatMap((room) => [room._id, ...room.desks.map((desk) => desk._id)]);
  // Signing in anew is part of rooms, since the token from before the reset can't be relied on.
  expect(ids(await rooms())).toEqual(ids(before));
});

it('takes a stranger from the registration to a business of their own', async () => {
  const email = 'camille@salon.test';
  const newcomer = {
    email,
    password: 'secret',
    first_name: 'Camille',
    kvkk_accepted: true,
    phone_details: { code: 'FR' },
  };
  await call('POST /auth/register', newcomer);
  expect(await call('POST /auth/login', newcomer)).toMatchObject({
    status: false,
    data: { email_verification_required: true, email },
  });

  const codes = (await (await fetch(`${server.url}/__local/codes`)).json()) as { code: string }[];
  const code = codes[0]?.code ?? '';
  // Must differ from the real code, even should that one be all zeros.
  const wrong = code === '000000' ? '111111' : '000000';
  // One wrong try leaves four, and the right code still works after it.
  expect(await call('POST /auth/verify-email', { email, code: wrong })).toMatchObject({
    status: false,
    data: { attempts_left: 4 },
  });
  const { data: account } = await call<Session>('POST /auth/verify-email', { email, code });
  // The account is verified and has a token, but there is no business yet whose menu could be
  // read.
  expect(await call('GET /menu/get', undefined, account.access_token)).toMatchObject({ status: false });

  const wishes = {
    name: 'Chez Camille',
    sector: 'guzellik',
    desk_count: 3,
    pin: '4711',
    personnel_name: 'Camille',
  };
  const { data: owner } = await call<Session>('POST /rest/create', wishes, account.access_token);
  // The sector comes back under another name, and the pin becomes the pass of the first person.
  // Currency and time zone fit the country given at the registration, as the wishes name none.
  expect(owner).toMatchObject({
    rest: {
      name: 'Chez Camille',
      settings: { ui_business_sector: 'beauty_salon', para_birimi: '€', gunsonu_timezone: 'Europe/Paris' },
      personels: [{ name: 'Camille', pass: '4711', ayarlara_gir: true }],
    },
  });
  // Uses the token that the creation returned, not the one from the verification.
  expect(await call('POST /rest/create', wishes, owner.access_token)).toMatchObject({
    message: 'ALREADY_HAS_REST',
  });

  // Whoever plays guests now plays hers.
  const tables = await fetch(`${server.url}/__local/guests/tables`);
  // The empty objects count: toMatchObject wants arrays of equal length, so this checks that
  // desk_count gave three tables.
  expect(await tables.json()).toMatchObject([{ name: 'Koltuk 1' }, {}, {}]);

  // Nothing of another business is in reach.
  const bistro = await signIn();
  const { data: rooms } = await call<Room[]>('GET /saloon/get_saloons', undefined, bistro.access_token);
  // The id is a real one of the bistro's, so the refusal is about whose room it is, not about an
  // id that doesn't exist.
  const foreign = await call(`GET /saloon/get?saloon_id=${rooms[0]?._id}`, undefined, owner.access_token);
  expect(foreign).toMatchObject({ status: false, message: 'invalid saloon_id' });
});

it('lets one till claim a job', async () => {
  const { access_token } = await signIn();
  const ask = (route: string, body: unknown) => call(route, body, access_token);
  const job = { notification_id: 'n', action: 'accept' };
  expect(await ask('POST /online-orders/action/claim', job)).toMatchObject({ data: { claimed: true } });
  // The same session asks again and still gets nothing: a claim holds until it is released,
  // whoever asks.
  expect(await ask('POST /online-orders/action/claim', job)).toMatchObject({ data: { claimed: false } });
  await ask('POST /online-orders/action/release', job);
  expect(await ask('POST /online-orders/action/claim', job)).toMatchObject({ data: { claimed: true } });
});

describe('the channel', () => {
  it('hands what one till says to the others, and lets them come back after a cut', async () => {
    const session = await signIn();
    const [here, there] = [await till(session), await till(session)];
    const heard: unknown[] = [];
    // The sender listens to its own event, to show at the end that it gets no echo.
    here.on('desk_status_changed', (payload) => heard.push(payload));

    const held = { desk_id: 'd', saloon_id: 's', status: 1, locked_by: 'Elif' };
    here.emit('desk_status_changed', held);
    expect(await next(there, 'desk_status_changed')).toEqual(held);

    // The listener is in place before the request goes out; the other way round, the disconnect
    // could pass unheard. The same goes for the return below.
    await Promise.all([next(there, 'disconnect'), call('POST /__local/channel', { up: false })]);
    // The client tries again by itself, and while the channel is down it is turned away.
    await next(there, 'connect_error');
    await Promise.all([next(there, 'connect'), call('POST /__local/channel', { up: true })]);
    // Checked last, when an echo would have had ample time to arrive.
    expect(heard).toEqual([]);
  });

  it('keeps strangers out of the rooms', async () => {
    const { rest_id } = await signIn();
    const stranger = io(server.url, { auth: { token: 'x.y.z' }, forceNew: true });
    sockets.push(stranger);
    // The connection itself succeeds even with a worthless token; it is joining the room that
    // fails.
    expect(await stranger.emitWithAck('join_room', { room: rest_id })).toMatchObject({ ok: false });
  });

  it('speaks an older revision on the secondary channel, where one signs in by event', async () => {
    // Unlike a till's socket, this one sends no token.
    const newer = io(server.url, { forceNew: true });
    sockets.push(newer);
    expect(await next(newer, 'connect_error')).toMatchObject({ message: 'revision 3 only' });
    const { access_token, rest_id } = await signIn();
    const poll = `${server.url}/socket.io/?EIO=3&transport=polling`;
    // The handshake is text with a JSON object inside. It has no nested braces, so the shortest
    // match is the whole object.
    const { sid } = JSON.parse(/\{.*?\}/.exec(await (await fetch(poll)).text())?.[0] ?? '') as {
      sid: string;
    };
    // In the protocol, 4 marks a message and 2 an event. Revision 3 wants the length in characters
    // before each packet: 42["a"] is sent as 7:42["a"].
    const packet = `42${JSON.stringify(['app_login', { _id: rest_id, token: access_token }])}`;
    await fetch(`${poll}&sid=${sid}`, { method: 'POST', body: `${packet.length}:${packet}` });
    let heard = '';
    // A poll returns whatever is waiting, which may be other packets first, so the texts are
    // gathered until the result is among them.
    while (!heard.includes('app_login_result')) heard += await (await fetch(`${poll}&sid=${sid}`)).text();
    expect(heard).toContain('["app_login_result",{"status":true}]');
  });
});

describe('the faults', () => {
  // This request leaves a trace that can be read afterwards, which tells a request that was never
  // carried out from one whose answer alone went missing.
  const consent = (token: string) => call('POST /auth/marketing_consent', { enabled: true }, token);
  const isGiven = async (token: string) =>
    (await call<{ marketing_consent: boolean }>('GET /auth/me', undefined, token)).data.marketing_consent;

  // Each row holds the kind of fault, its settings, what the caller sees and whether the consent
  // was stored. "lose-answer" and "refuse" look alike to the caller; only the last column tells
  // them apart.
  it.each([
    [
      'answer',
      { status: 503, body: { message: 'SYSTEM_ERROR' } },
      { http: 503, message: 'SYSTEM_ERROR' },
      false,
    ],
    ['delay', { delayMs: 30 }, { status: true }, true],
    ['late-answer', { delayMs: 30 }, { status: true }, true],
    ['lose-answer', {}, 'failed', true],
    ['refuse', {}, 'failed', false],
  ])('"%s" hits one request', async (kind, fault, outcome, done) => {
    const { access_token } = await signIn();
    await call('POST /__local/faults', { method: 'POST', path: '/auth/marketing_consent', kind, ...fault });
    const answer = await consent(access_token).catch(() => 'failed');
    if (typeof outcome === 'string') expect(answer).toBe(outcome);
    else expect(answer).toMatchObject(outcome);
    // This reads with GET from another path, so the fault, set for one POST route, can't touch it.
    expect(await isGiven(access_token)).toBe(done);
    // The fault is used up by now, so the same request gets through.
    expect(await consent(access_token)).toMatchObject({ status: true });
  });

  it('hit the request that they are meant for, and hold it until they are ended', async () => {
    const { access_token } = await signIn();
    const claim = (notification_id: string) =>
      call('POST /online-orders/action/claim', { notification_id, action: 'accept' }, access_token);
    // The stars stand for any method and any action; having narrows it to requests whose body
    // names "b".
    const fault = { method: '*', path: '/online-orders/*/claim', having: { notification_id: 'b' } };
    // The first match is let through and the second held. Claim "a" doesn't match, the first "b"
    // passes, the next "b" waits. Without delayMs, it waits until the faults are ended.
    await call('POST /__local/faults', { ...fault, after: 1, kind: 'delay' });
    expect(await claim('a')).toMatchObject({ data: { claimed: true } });
    expect(await claim('b')).toMatchObject({ data: { claimed: true } });
    const held = claim('b');
    // Were "b" not held, its answer could win the race, as it was sent first.
    const first = await Promise.race([held, claim('a').then(() => 'the next one')]);
    expect(first).toBe('the next one');
    await call('DELETE /__local/faults');
    // Once let go, the request is handled as usual, and "b" was already claimed above.
    expect(await held).toMatchObject({ data: { claimed: false } });

    // What is still on its way when a test ends does not reach the next one.
    await call('POST /__local/faults', { ...fault, kind: 'delay' });
    // The catch is attached at once, because the promise fails while the test is waiting for
    // something else.
    const late = claim('b').catch(() => 'cut');
    // Gives the request time to reach the server and be held there before the reset.
    await new Promise((resolve) => setTimeout(resolve, 20));
    await call('POST /__local/reset', {});
    expect(await late).toBe('cut');
  });
});

it('shows what a browser prints, and reaches no printer that is not there', async () => {
  const dataBase64 = Buffer.from('Masa 4\n').toString('base64');
  expect(await call('POST /__local/print', { ip: '127.0.0.31', dataBase64 })).toMatchObject({ ok: true });
  expect(await call('POST /__local/print', { ip: '127.0.0.99', dataBase64 })).toMatchObject({ ok: false });
  const jobs = await fetch(`${server.url}/__local/print-jobs`);
  expect(await jobs.json()).toMatchObject([
    { printer: 'Mutfak', bytes: dataBase64, text: expect.stringContaining('Masa 4') },
  ]);
});

it('answers what it does not know with 404, and lists every request', async () => {
  expect(await call('GET /no/such/thing')).toMatchObject({ http: 404, status: false });
  const requests = await fetch(`${server.url}/__local/requests`);
  // The list has exactly one entry, so neither the reset before the test nor this look at the list
  // is in it.
  expect(await requests.json()).toMatchObject([{ method: 'GET', path: '/no/such/thing', status: 404 }]);
});
