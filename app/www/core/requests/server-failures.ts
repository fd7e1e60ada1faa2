import { HttpErrorResponse } from '@angular/common/http';
import { Observable, firstValueFrom, timeout } from 'rxjs';
import { ServerRecord, listOf, recordOf, textOf } from '../records/server-record';

/** What the server says beside its data. */
export interface ServerWords {
  /** For people, in the server's words; '' when it gives none. What a proxy or a browser says never stands here. */
  message: string;
  /** For the pages, such as "PRIZE_SKIPPED"; '' when it gives none. */
  reason: string;
  data: unknown;
}

/** A yes of the server. */
export interface ServerAnswer extends ServerWords {
  /** Some older answers have their data beside the envelope. */
  whole: ServerRecord;
}

export abstract class ServerFailure extends Error implements ServerWords {
  readonly reason: string;
  readonly data: unknown;

  constructor({ message, reason, data }: Partial<ServerWords> = {}, cause?: unknown) {
    super(message, { cause });
    this.reason = reason ?? '';
    this.data = data;
  }

  /** For logs. */
  override toString(): string {
    return [this.name, this.message || this.reason].filter(Boolean).join(': ');
  }
}

/** The server understood, and said no: nothing has happened. */
export class Refusal extends ServerFailure {
  override readonly name: string = 'Refusal';

  /**
   * The server itself says no, in words of its own. While it restarts, it or its proxy refuse whatever is asked without any:
   * that is no answer to a question. `ServerCalls.get` fails with `NoAnswer` then.
   */
  get isInWords(): boolean {
    const response = this.cause instanceof HttpErrorResponse ? recordOf(this.cause.error) : null;
    const isFromServer = !(this.cause instanceof HttpErrorResponse) || (!!response && 'status' in response);
    return isFromServer && !!(this.message || this.reason);
  }
}

/** The session is over, as the person reads already. Without a message it was ended on this device. */
export class SessionOver extends Refusal {
  override readonly name = 'SessionOver';
}

/** Nobody answered, or nobody who can be believed: what was asked for may have happened all the same. */
export class NoAnswer extends ServerFailure {
  override readonly name = 'NoAnswer';

  /** The request is on no way any more: what has not happened by now will hardly happen. */
  get connectionBroke(): boolean {
    return this.cause instanceof HttpErrorResponse && this.cause.status === 0;
  }

  /** Somebody has said no without a word: there may be none, or the server restarts. */
  get wasRefused(): boolean {
    return (
      this.cause instanceof Refusal || (this.cause instanceof HttpErrorResponse && this.cause.status === 404)
    );
  }

  /** A server has answered, though none that could do what was asked. */
  get isServerTrouble(): boolean {
    return this.cause instanceof HttpErrorResponse && this.cause.status >= 400;
  }
}

/** What a reading brings, or null when the server says that there is none. The end of a session says nothing about it. */
export async function orNone<T>(reading: Promise<T>): Promise<T | null> {
  try {
    return await reading;
  } catch (error) {
    if (error instanceof Refusal && !(error instanceof SessionOver)) return null;
    throw error;
  }
}

/** Waits for what the server says to one request, and tells a no from an answer that got lost. */
export async function answerTo(request: Observable<unknown>, waitMs: number): Promise<ServerAnswer> {
  let body: unknown;
  try {
    body = await firstValueFrom(request.pipe(timeout(waitMs)));
  } catch (error) {
    throw failureOf(error);
  }
  const answer = recordOf(body);
  if (!answer) throw new NoAnswer({ reason: 'The answer is not one of the server' });
  const words = wordsOf(answer);
  if (answer['status'] === false) throw new Refusal(words);
  return { ...words, whole: answer };
}

/** A busy server, a proxy's error page, a cut connection: none of them says what became of the request. */
export function failureOf(error: unknown): ServerFailure {
  if (error instanceof ServerFailure) return error;
  if (!(error instanceof HttpErrorResponse))
    return new NoAnswer({ reason: (error as Error)?.message }, error);
  const { status, error: body } = error;
  const isNo = status >= 400 && status < 500 && ![408, 409, 429].includes(status);
  return new (isNo ? Refusal : NoAnswer)(wordsOfBody(body), error);
}

/** Without the server's envelope a text is for the pages at most: "404 page not found" helps no waiter. */
function wordsOfBody(body: unknown): ServerWords {
  const text = typeof body === 'string' && !body.includes('<') ? { message: body } : null;
  const answer = text ?? recordOf(body) ?? {};
  const words = wordsOf(answer);
  return 'status' in answer ? words : { ...words, message: '', reason: words.reason || words.message };
}

/** Several generations of the server put their reasons in several places. */
function wordsOf(answer: ServerRecord): ServerWords {
  const inner = recordOf(answer['error']);
  const detail = recordOf(listOf(inner?.['details'])[0]);
  const first = (...values: unknown[]) => values.map(textOf).find(Boolean) ?? '';
  return {
    message: first(
      answer['message'],
      answer['msg'],
      inner?.['message'],
      answer['error'],
      detail?.['message'],
    ),
    reason: first(
      answer['reason'],
      inner?.['code'],
      answer['error_code'],
      listOf(answer['errors'])[0],
      answer['code'],
    ),
    // Plain figures come without an envelope.
    data: 'status' in answer ? answer['data'] : (answer['data'] ?? answer),
  };
}
