import { HttpErrorResponse } from '@angular/common/http';
import { Refusal, SessionOver, failureOf } from './server-failures';

const EXPIRED = [
  'token has expired',
  'session expired',
  'jwt expired',
  'access token expired',
  'signature has expired',
];
const REVOKED = ['revoked', 'blacklist', 'invalid refresh', 'invalid token'];
const OVER = ['admin', 'session not found', 'user not found', 'signature verification failed'];

/** A renewal of the token helps. Some texts hold words of both kinds; these count as expired. */
export function isTokenExpired(error: unknown): boolean {
  return httpStatus(error) === 401 && says(error, EXPIRED);
}

export function saysRevoked(error: unknown): boolean {
  return says(error, REVOKED);
}

/**
 * Whether the answer to a question about the session itself says that it is over. Only the server's own words count: a
 * proxy's page, a bare no or a server in trouble must not sign a till out in mid-service.
 */
export function saysSessionOver(error: unknown): boolean {
  const isKnown = error instanceof SessionOver || isRefusedByServer(error);
  return isKnown || says(error, [...EXPIRED, ...REVOKED, ...OVER]);
}

/** Why a session ends, as a machine text; the words in it choose what the person reads. */
export function sessionEndReason(error: unknown): string {
  const { message, reason } = failureOf(error);
  return (message || reason || 'session_terminated').toLowerCase();
}

export function httpStatus(error: unknown): number {
  return responseOf(error)?.status ?? 0;
}

function isRefusedByServer(error: unknown): boolean {
  const failure = saidIn(error);
  return [401, 403].includes(httpStatus(error)) && failure instanceof Refusal && failure.isInWords;
}

function says(error: unknown, words: readonly string[]): boolean {
  const failure = saidIn(error);
  const text = `${failure.message} ${failure.reason}`.toLowerCase();
  return failure instanceof Refusal && words.some((word) => text.includes(word));
}

/** A reading takes most refusals for no answer; what they say of the session counts all the same. */
const saidIn = (error: unknown) => failureOf(responseOf(error) ?? error);

function responseOf(error: unknown): HttpErrorResponse | null {
  const { cause } = failureOf(error);
  return cause instanceof HttpErrorResponse ? cause : null;
}
