import { HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { untracked } from '@angular/core';
import { from, map, of } from 'rxjs';
import { demoMode, isDemoId } from './demo-mode';

/**
 * Answers for the sample floor, and keeps everything about its records from the server, also after the demo has
 * ended: a screen that still shows a sample desk may save something to it.
 */
export const demoModeInterceptor: HttpInterceptorFn = (request, next) => {
  const address = new URL(request.urlWithParams, document.baseURI);
  const isAboutSample = namesSample(address) || (request.method !== 'GET' && holdsSampleId(request.body));
  if (request.method !== 'GET') return isAboutSample ? of(answer({})) : next(request);

  const isOn = untracked(demoMode);
  const isForFloor = isAboutSample || (isOn && address.pathname.endsWith('/saloon/get_saloons'));
  if (!isForFloor) return next(request);
  if (!isOn) return of(answer(null));
  return from(import('./sample-answers')).pipe(map(({ sampleAnswer }) => answer(sampleAnswer(address))));
};

const answer = (data: unknown): HttpResponse<unknown> =>
  new HttpResponse({ status: 200, body: { status: true, data } });

const namesSample = (address: URL): boolean =>
  address.pathname.split('/').some(isDemoId) ||
  [...address.searchParams].some(([name, value]) => isIdName(name) && isDemoId(value));

/** Only ids count: a waiter may well be called "demo-kasa", and his orders are real. */
const isIdName = (name: string): boolean => /^(id|source_desk|target_desk)$|_id$/.test(name);

function holdsSampleId(body: unknown): boolean {
  let isFound = false;
  try {
    JSON.stringify(body, (name, value: unknown) => {
      isFound ||= isIdName(name) && isDemoId(value);
      return value;
    });
  } catch {
    // What cannot be written as JSON is not one of our records.
    return false;
  }
  return isFound;
}
