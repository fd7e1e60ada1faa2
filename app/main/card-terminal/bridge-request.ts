import { request as httpRequest, type ClientRequest } from 'node:http';
import type { TerminalAnswer, TerminalRequest } from '../../page-bridge/desktop-api.ts';

const endpoints = [
  'ping',
  'taxes',
  'banks',
  'has_handle',
  'payment',
  'payment_resume',
  'void_all',
  'devices',
];
const loopback = ['127.0.0.1', 'localhost', '::1'];

/** Asks the program that drives the card terminals; only what it offers, and on whichever computer it runs. */
export function askTerminalBridge(request: Partial<TerminalRequest> | undefined): Promise<TerminalAnswer> {
  const url = URL.parse(String(request?.url ?? ''));
  if (!url) return Promise.resolve(unanswered('invalid_url'));
  const endpoint = url.pathname.replace(/^\/+|\/+$/g, '');
  if (url.protocol !== 'http:' || !endpoints.includes(endpoint))
    return Promise.resolve(unanswered('not_allowed'));

  const host = url.hostname.replace(/^\[|\]$/g, '');
  const port = Number(url.port || 80);
  const isLocal = loopback.includes(host);
  const device = url.searchParams.get('device');
  const body = request?.method === 'POST' ? Buffer.from(String(request.body ?? '')) : null;

  return send(
    httpRequest({
      host: isLocal ? '127.0.0.1' : host,
      port,
      method: body ? 'POST' : 'GET',
      path: `/${endpoint}${device ? `?device=${encodeURIComponent(device)}` : ''}`,
      headers: {
        // The bridge refuses any other name for its own computer.
        ...(isLocal && { Host: `localhost:${port}` }),
        ...(body && { 'Content-Type': 'text/plain; charset=utf-8', 'Content-Length': body.length }),
      },
      // A connection of its own: a sale sent into one that the bridge has just closed would be lost.
      agent: false,
    }),
    { body, isLocal, waitMs: waitAllowed(request?.timeoutMs) },
  );
}

/** No terminal has that much to say. */
const MOST_BYTES = 1024 * 1024;

/** The first thing that happens is the answer; a promise takes no second one. */
function send(
  request: ClientRequest,
  { body, isLocal, waitMs }: { body: Buffer | null; isLocal: boolean; waitMs: number },
): Promise<TerminalAnswer> {
  return new Promise((resolve) => {
    const end = (answer: TerminalAnswer) => {
      resolve(answer);
      request.destroy();
    };
    // Counted for the whole answer: one that comes in drops is never silent for long.
    const late = () => end(ingenicoProxyError(504, 'timeout', 'GMP köprüsü zamanında cevap vermedi'));
    const timer = setTimeout(late, waitMs);
    request.on('close', () => clearTimeout(timer));
    request.on('response', (response) => {
      const parts: Buffer[] = [];
      let bytes = 0;
      response.on('data', (part: Buffer) => {
        bytes += part.length;
        if (bytes > MOST_BYTES) end(unanswered('read_failed'));
        else parts.push(part);
      });
      response.on('error', () => resolve(unanswered('read_failed')));
      response.on('end', () =>
        resolve({ status: response.statusCode ?? 0, body: Buffer.concat(parts).toString('utf8') }),
      );
    });
    request.on('error', (error: NodeJS.ErrnoException) =>
      resolve(
        isLocal && error.code === 'ECONNREFUSED'
          ? ingenicoProxyError(502, 'unreachable', `GMP köprüsüne ulaşılamadı: ${error.code}`)
          : unanswered(error.code || error.message || 'network'),
      ),
    );
    request.end(body);
  });
}

/** 15 seconds unless asked otherwise, and between one second and 20 minutes: a guest may look for a card that long. */
function waitAllowed(timeoutMs: unknown): number {
  return Math.min(Math.max(Number(timeoutMs) || 15_000, 1000), 20 * 60_000);
}

/** Answers as the bridge's own forwarding service does, which other computers go through. */
function ingenicoProxyError(status: number, kind: string, message: string): TerminalAnswer {
  return { status, body: JSON.stringify({ status: false, proxy_error: kind, err_desc: message }) };
}

export const unanswered = (error: string): TerminalAnswer => ({ status: 0, body: null, error });
