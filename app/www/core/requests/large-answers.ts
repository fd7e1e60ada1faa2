/*
 * An HttpClient whose requests pass `authInterceptor` alone and are then fetched and decoded in a
 * worker of their own. The worker sends the answer in parts; each is merged into `body` before
 * `null` asks for the next, and only the last part lets the response or the error out.
 */
import { HttpClient, HttpErrorResponse, HttpEvent, HttpRequest, HttpResponse } from '@angular/common/http';
import { EnvironmentInjector, Injectable, inject, runInInjectionContext } from '@angular/core';
import { Observable } from 'rxjs';
import { authInterceptor } from './auth.interceptor';
import type { AnswerPart } from './large-answer.worker';

/**
 * Reads answers of megabytes beside the page, where decoding them would hold up whoever is typing. Signs its requests and
 * renews the token like all others, and leaves loading indicator and toasts alone.
 */
@Injectable({ providedIn: 'root' })
export class LargeAnswers extends HttpClient {
  constructor() {
    const injector = inject(EnvironmentInjector);
    super({
      // The handler runs after construction, when `inject` calls inside the interceptor would find
      // no context.
      handle: (request) => runInInjectionContext(injector, () => authInterceptor(request, readBesidePage)),
    });
  }
}

function readBesidePage(request: HttpRequest<unknown>): Observable<HttpEvent<unknown>> {
  return new Observable((answer) => {
    const worker = new Worker(new URL('./large-answer.worker', import.meta.url), { type: 'module' });
    const url = request.urlWithParams;
    const fail = (status: number, error: unknown) =>
      answer.error(new HttpErrorResponse({ url, status, error }));
    let body: unknown;

    worker.onerror = () => fail(0, null);
    worker.onmessage = ({ data: { status, list, json, isLast } }: MessageEvent<AnswerPart>) => {
      // An empty `list` is truthy too: then the answer itself is the list.
      if (list) listAt(body, list).push(...JSON.parse(json));
      else body = JSON.parse(json);
      if (!isLast) return worker.postMessage(null);
      if (status < 200 || status >= 300) return fail(status, body);
      answer.next(new HttpResponse({ url, status, body }));
      answer.complete();
    };
    const headers = request.headers.keys().map((name) => [name, request.headers.get(name)]);
    worker.postMessage({ url, headers });
    // Runs after completion, failure and unsubscribing alike, so no worker outlives its request.
    return () => worker.terminate();
  });
}

/**
 * Keys ['data', 'rows'] lead to body.data.rows.
 */
const listAt = (body: unknown, keys: string[]): unknown[] =>
  keys.reduce((value, key) => (value as Record<string, unknown>)[key], body) as unknown[];
