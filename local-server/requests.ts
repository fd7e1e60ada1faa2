import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http';
import { Beside, Remark, type Call, type Language, type Routes } from './calls.ts';
import { newId } from './ids.ts';
import type { Fields } from './records.ts';
import { Refusal } from './refusal.ts';
import { accountRoutes, businessRoutes, openRoutes } from './routes/all-routes.ts';
import { controlRoutes, type RecordedRequest } from './routes/control.ts';
import type { LocalServer } from './server.ts';

interface Answer {
  status: number;
  body: unknown;
}

export function answerRequests(server: LocalServer): RequestListener {
  return (request, response) => {
    // What fails here is the connection: the caller left in the middle of its request.
    answerRequest(server, request, response).catch(() => response.destroy());
  };
}

/** Records the request, lets a waiting fault spoil it, and answers it from the routes. */
async function answerRequest(
  server: LocalServer,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  allowPages(request, response);
  if (request.method === 'OPTIONS') {
    response.writeHead(204).end();
    return;
  }
  const url = new URL(request.url ?? '/', 'http://localhost');
  // The campus service numbers what it is asked.
  if (url.pathname.startsWith('/campus/')) response.setHeader('X-Kampo-Istek-Id', newId());
  const call: Call = {
    server,
    path: {},
    query: queryOf(url),
    body: await readBody(request),
    headers: request.headers,
    token: request.headers.authorization?.replace(/^Bearer\s*/, '') ?? '',
    language: languageOf(request.headers['accept-language'] ?? ''),
  };
  const method = request.method ?? 'GET';
  if (url.pathname.startsWith('/__local/')) {
    const answer = await answerFrom(controlRoutes, method, url.pathname, call, (data) => data);
    await send(response, answer ?? { status: 404, body: { message: 'not found' } });
    return;
  }

  const recorded: RecordedRequest = {
    method,
    path: url.pathname,
    query: call.query,
    headers: request.headers,
    body: noted(call.body),
    at: new Date().toISOString(),
  };
  server.control.record(recorded);
  const { state } = server;
  state.heardAt.set(server.tokens.signInOf(call.token), Date.now());
  const content = { ...call.query, ...call.body };
  // What was on its way when everything ended or began anew belongs to a test that has ended.
  const answer = await server.faults.spoil(method, url.pathname, content, async () =>
    server.isOpen && server.state === state ? answerCall(method, url.pathname, call) : null,
  );
  if (!answer) {
    cut(response);
    return;
  }
  recorded.status = answer.status;
  await send(response, answer);
}

/** Pages on this machine may call, on whatever port they are served, and so may the desktop application. */
export function isLocalPage(origin: string | undefined): boolean {
  return /^(https?:\/\/(localhost|127\.0\.0\.1)(:\d+)?|app:\/\/.*)$/.test(origin ?? '');
}

function allowPages(request: IncomingMessage, response: ServerResponse): void {
  const { origin } = request.headers;
  if (!origin || !isLocalPage(origin)) return;
  response.setHeader('Access-Control-Allow-Origin', origin);
  response.setHeader('Vary', 'Origin');
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, PATCH, DELETE');
  response.setHeader(
    'Access-Control-Allow-Headers',
    request.headers['access-control-request-headers'] ?? '*',
  );
  response.setHeader('Access-Control-Expose-Headers', 'X-Kampo-Istek-Id');
  response.setHeader('Access-Control-Max-Age', '600');
}

function queryOf({ searchParams }: URL): Record<string, string> {
  const names = [...new Set(searchParams.keys())];
  return Object.fromEntries(names.map((name) => [name, searchParams.getAll(name).join()]));
}

/** The fields of a JSON body or of a form; a form's files stand among them. */
async function readBody(request: IncomingMessage): Promise<Fields> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  const bytes = Buffer.concat(chunks);
  const type = request.headers['content-type'] ?? '';
  if (type.startsWith('multipart/form-data'))
    return Object.fromEntries(await new Response(bytes, { headers: { 'Content-Type': type } }).formData());
  try {
    const body: unknown = JSON.parse(bytes.toString());
    return body && typeof body === 'object' ? (body as Fields) : {};
  } catch {
    // No body, or none that any route could use: the route says what it misses.
    return {};
  }
}

/** A copy for the list of requests: routes keep and change what they are given. */
function noted(body: Fields): Fields {
  return structuredClone(
    Object.fromEntries(
      Object.entries(body).map(([name, value]) => [
        name,
        value instanceof File ? { name: value.name, type: value.type, size: value.size } : value,
      ]),
    ),
  );
}

/** The first of the browser's languages, which the pages would choose too; Turkish for any other. */
function languageOf(accepted: string): Language {
  const [first] = accepted.split(/[-,;]/);
  return first === 'en' || first === 'fr' ? first : 'tr';
}

async function answerCall(method: string, path: string, call: Call): Promise<Answer> {
  const { server } = call;
  const open = await answerFrom(openRoutes, method, path, call);
  if (open) return open;
  const known = [accountRoutes, businessRoutes].some((routes) => findRoute(routes, method, path));
  if (!known) {
    server.say(`\x1b[31mThe local server does not know ${method} ${path}\x1b[0m`);
    return { status: 404, body: { status: false, message: 'not found' } };
  }
  const caller = server.tokens.check(call.token);
  const account = server.state.accounts.find((one) => 'account' in caller && one._id === caller.account);
  if (!account) {
    const message = 'refused' in caller ? caller.refused : 'invalid token';
    return { status: 401, body: { status: false, message } };
  }
  const own = await answerFrom(accountRoutes, method, path, { ...call, account });
  if (own) return own;
  const business = server.state.businessOf(account);
  if (!business) return { status: 200, body: { status: false, message: 'restaurant_not_found' } };
  const announce = (event: string, payload: unknown) =>
    server.channel.emit(event, payload, business.rest._id);
  return (await answerFrom(businessRoutes, method, path, { ...call, account, business, announce })) as Answer;
}

/** The answer of the route that fits, or null when none does. */
async function answerFrom<C extends Call>(
  routes: Routes<C>,
  method: string,
  path: string,
  call: C,
  wrap = yes,
): Promise<Answer | null> {
  const found = findRoute(routes, method, path);
  if (!found) return null;
  try {
    return { status: 200, body: wrap(await found.answer({ ...call, path: found.parts })) };
  } catch (error) {
    if (error instanceof Refusal) return { status: error.httpStatus, body: no(error) };
    console.error(error);
    return { status: 500, body: { status: false, message: 'unexpected server error' } };
  }
}

function yes(data: unknown): unknown {
  if (data instanceof Blob) return data;
  return data instanceof Remark || data instanceof Beside
    ? { status: true, ...data }
    : { status: true, data };
}

/** A message that is a code stands in `reason` too. */
function no({ message, data }: Refusal): unknown {
  return { status: false, message, ...(/^[A-Z_]+$/.test(message) && { reason: message }), data };
}

function findRoute<C>(routes: Routes<C>, method: string, path: string) {
  const exact = routes[`${method} ${path}`];
  if (exact) return { answer: exact, parts: {} };
  for (const [route, answer] of Object.entries(routes)) {
    if (!route.includes(':')) continue;
    const pattern = route.replaceAll(/:(\w+)/g, '(?<$1>[^/]+)');
    const match = new RegExp(`^${pattern}$`).exec(`${method} ${path}`);
    if (!match) continue;
    const parts = Object.entries(match.groups ?? {}).map(([name, part]) => [name, decodeURIComponent(part)]);
    return { answer, parts: Object.fromEntries(parts) as Record<string, string> };
  }
  return null;
}

async function send(response: ServerResponse, answer: Answer): Promise<void> {
  if (answer.body instanceof Blob) {
    const isPage = answer.body.type === 'text/html';
    const headers = {
      'Content-Type': answer.body.type,
      'Cache-Control': isPage ? 'no-store' : 'max-age=3600',
    };
    response.writeHead(answer.status, headers);
    response.end(Buffer.from(await answer.body.arrayBuffer()));
    return;
  }
  response.writeHead(answer.status, { 'Content-Type': 'application/json; charset=utf-8' });
  response.end(JSON.stringify(answer.body));
}

/**
 * Ends the connection as a broken network does. A browser silently repeats a request whose connection closes
 * without a byte, so one goes out that is no answer.
 */
function cut(response: ServerResponse): void {
  response.socket?.end('x');
}
