import { HttpErrorResponse } from '@angular/common/http';
import { recordOf } from '../../core/records/server-record';

/** Nothing was sent: this till still waits for the terminal's answer to an earlier request. */
export class IngenicoDeviceBusyError extends Error {
  override readonly name = 'IngenicoDeviceBusyError';

  constructor(
    /** What it is still doing. */
    readonly endpoint: string,
    readonly sinceMs: number,
  ) {
    super(`Ingenico cihazında önceki istek sürüyor: ${endpoint} (${Math.round(sinceMs / 1000)} sn)`);
  }
}

/** The server's log keeps how a device request failed. */
export interface BridgeFailure {
  /** 0 when nobody has answered. */
  status: number;
  body: unknown;
}

export function bridgeFailure(error: unknown): BridgeFailure {
  const { name, message } = error as Error;
  if (!(error instanceof HttpErrorResponse)) return { status: 0, body: name || message };
  const { status, error: body } = error;
  // A connection that broke says why in an error of its own, which no log can keep.
  return { status, body: body instanceof Error || body === null ? message : body };
}

/** The forwarding service in front of the bridge has found nobody there. */
export const isBridgeDown = ({ status, body }: BridgeFailure): boolean =>
  status === 502 && recordOf(body)?.['proxy_error'] === 'unreachable';
