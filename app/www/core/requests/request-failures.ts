import { HttpErrorResponse } from '@angular/common/http';

const EXPIRED = [
  'token has expired',
  'session expired',
  'jwt expired',
  'access token expired',
  'signature has expired',
];
const REVOKED = ['revoked', 'blacklist', 'invalid refresh', 'invalid token'];

/** The server no longer accepts the session. */
export function isAuthFailure(error: unknown): error is HttpErrorResponse {
  return error instanceof HttpErrorResponse && [401, 403, 422].includes(error.status);
}

/** A renewal of the token helps. Some texts hold words of both kinds; these count as expired. */
export function isExpiredAccessTokenError(error: unknown): error is HttpErrorResponse {
  return error instanceof HttpErrorResponse && error.status === 401 && says(error, EXPIRED);
}

export function isRevokedSessionError(error: unknown): error is HttpErrorResponse {
  return error instanceof HttpErrorResponse && error.status === 401 && saysRevoked(error);
}

export function saysRevoked(error: unknown): boolean {
  return says(error, REVOKED);
}

/** Why a session ends, as a machine text; the words in it choose what the person reads. */
export function sessionEndReason(error: unknown): string {
  return failureText(error) || 'session_terminated';
}

/** What the server says about a failure, in lower case. */
export function failureText(error: unknown): string {
  const { error: body, message } = (error ?? {}) as { error?: unknown; message?: unknown };
  const fields = body && typeof body === 'object' ? (body as Record<string, unknown>) : {};
  const texts = [body, fields['msg'], fields['message'], fields['error'], fields['reason'], message];
  const text = texts.find((each): each is string => typeof each === 'string' && each.trim() !== '');
  return text?.toLowerCase() ?? '';
}

const says = (error: unknown, words: string[]): boolean =>
  words.some((word) => failureText(error).includes(word));
