import {
  HttpBackend,
  HttpEvent,
  HttpInterceptorFn,
  HttpRequest,
  FetchBackend,
  provideHttpClient,
  withInterceptors,
} from '@angular/common/http';
import { Injectable, inject, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { NEVER, Observable, Subject, filter, map } from 'rxjs';
import { onTestFinished, vi } from 'vitest';
import { startLocalServer } from '../../../../local-server/start';
import type { EscPosPrintRequest } from '../../../page-bridge/desktop-api';
import { DUTY_KINDS, DutyKind } from '../duties/duties';
import { GlobalSocketHandler } from '../channels/global-socket-handler';
import { PrimarySocketService } from '../channels/primary-socket.service';
import { authInterceptor } from '../requests/auth.interceptor';
import { deployment } from '../requests/environment';
import { Rest, RestSettings, SessionUser } from '../session/session-records';
import { TokenStorageService } from '../session/token-storage.service';
import { dropTimers, startClock } from './fast-time';
import { ToastOptions, Toasts } from '../toasts/toasts';

/** Who carries out what a page has left undone, once `Duties` starts with a session; tests add what they need. */
export const heirs: Record<string, DutyKind> = {};

type Fields = Record<string, unknown>;

/** What a person sees and a printer gets, in order. */
export interface ServerBed {
  /** Asks the server as somebody else would: another till, a guest's phone. */
  ask<T = Fields>(path: string, body?: object, method?: string): Promise<T>;
  /** Another till moves all guests of a table to another one, with their check, or some lines alone, and writes that into the log. */
  moveGuests(from: { _id: string; adisyon: Fields }, to: string, lines?: readonly string[]): Promise<void>;
  /** Breaks things on purpose, and looks behind them. */
  control<T = Fields>(path: string, body?: object, method?: string): Promise<T>;
  toasts: string[];
  /** Those that stay until they are dismissed, and were not. */
  lastingToasts(): string[];
  /** Taps the button of the last toast that has one. */
  tapToast(): void;
  /** Puts the last toast aside that tells somebody of that. */
  closeToast(): void;
  /** What the server tells every till. */
  tell(event: string, payload: object): void;
  /** What the business has decided. */
  set(settings: RestSettings): void;
  /** Nothing reaches the server and no answer comes back, from the first request to `path` on if there is one. */
  goSilent(path?: string): void;
  /** The server can be reached again. What was sent meanwhile is lost. */
  comeBack(): void;
  papers(): Promise<{ printer: string; text: string }[]>;
  /** The pages are loaded anew: what was under way in them ends, and only what stands on the device is left. */
  reload(): void;
}

/** The way to the network, which ends with its page. */
@Injectable()
class PageNetwork implements HttpBackend {
  private readonly network = inject(FetchBackend);
  isOpen = true;
  /** Requests to such an address are the first to get lost. */
  endsAt = '';

  handle(request: HttpRequest<unknown>): Observable<HttpEvent<unknown>> {
    if (this.endsAt && request.url.endsWith(this.endsAt)) this.isOpen = false;
    return this.isOpen ? this.network.handle(request).pipe(filter(() => this.isOpen)) : NEVER;
  }
}

const pageNetwork = () => TestBed.inject(HttpBackend) as PageNetwork;

/** A till whose classes are the real ones, with a staff member at it who may do everything, and a local server of its own. */
export async function serverBed(): Promise<ServerBed> {
  startClock();
  const told = new Subject<{ event: string; payload: object }>();
  const onEvent = (event: string, payload: object) => told.next({ event, payload });
  const server = await startLocalServer({ port: 0, quiet: true, onEvent });
  onTestFinished(() => server.close());
  const send = async (
    path: string,
    body?: object,
    method = body ? 'POST' : 'GET',
    token = '',
  ): Promise<unknown> => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
    const answer = await fetch(server.numericUrl + path, {
      method,
      headers,
      body: body && JSON.stringify(body),
    });
    return answer.json();
  };
  const control = async <T>(path: string, body?: object, method?: string) =>
    (await send(`/__local/${path}`, body, method)) as T;
  const credentials = { email: 'owner@demo.test', password: 'demo1234' };
  const signIn = async () => ((await send('/auth/login', credentials)) as { data: SessionUser }).data;
  const [user, elsewhere] = [await signIn(), await signIn()];

  const fromEvent = (wanted: string) =>
    told.pipe(
      filter(({ event }) => event === wanted),
      map(({ payload }) => payload),
    );
  const toasts: string[] = [];
  const lasting = new Map<string, string>();
  let action: ToastOptions['action'];
  let onDismiss: ToastOptions['onDismiss'];
  const say = (text: string, options?: ToastOptions) => {
    toasts.push(text);
    if (options?.duration === Infinity) lasting.set(options.id ?? text, text);
    else lasting.delete(options?.id ?? text);
    action = options?.action ?? action;
    onDismiss = options?.onDismiss ?? onDismiss;
  };
  const here: HttpInterceptorFn = (request, next) =>
    next(request.clone({ url: request.url.replace(deployment.apiUrl, server.numericUrl) }));
  const providers = [
    provideHttpClient(withInterceptors([authInterceptor, here])),
    { provide: DUTY_KINDS, useValue: heirs },
    { provide: HttpBackend, useClass: PageNetwork },
    {
      provide: Toasts,
      useValue: {
        ...{ error: say, success: say, warning: say, info: say },
        dismiss: (id: string) => lasting.delete(id),
      },
    },
    {
      provide: GlobalSocketHandler,
      useValue: { joinSaloonRoom: () => undefined, notifyRestSettingsUpdated: () => undefined },
    },
    {
      provide: PrimarySocketService,
      useValue: { connected: signal(true), emit: () => undefined, fromEvent },
    },
    { provide: Router, useValue: { url: '/orders/create2', events: NEVER, navigateByUrl: async () => true } },
  ];
  const storage = () => TestBed.inject(TokenStorageService);
  const open = () => {
    TestBed.configureTestingModule({ providers });
    storage().setPersonnel((user.rest as Rest).personels?.[0]);
  };
  open();
  storage().beginSession(user);
  storage().setRest(user.rest);
  const print = (job: EscPosPrintRequest) => control<{ ok: boolean }>('print', job);
  Object.assign(window, { desktopApi: { printer: { print } } });
  onTestFinished(() => void Reflect.deleteProperty(window, 'desktopApi'));

  async function ask<T>(path: string, body?: object, method?: string): Promise<T> {
    const { data } = (await send(path, body, method, elsewhere.access_token)) as { data: T };
    return data;
  }

  return {
    ask,
    async moveGuests({ _id: from, adisyon: { number, kuver, items: all } }, to, lines) {
      const what = lines ? { items: lines, kuver: 0 } : { allitems: true, kuver };
      await ask('/table/move', { source_desk: from, target_desk: to, ...what });
      const items = lines && (all as Fields[]).filter((line) => lines.includes(line['unique_id'] as string));
      const data = { all: !lines, items, source: { _id: from }, target: { _id: to } };
      const about = { desk_id: from, adisyon_number: number, user: 'Can', data };
      await ask('/events', { action: 'desk.move', ...about });
    },
    control,
    toasts,
    lastingToasts: () => [...lasting.values()],
    tapToast: () => action?.onClick(),
    closeToast: () => onDismiss?.(),
    tell: (event, payload) => told.next({ event, payload }),
    set(settings) {
      const rest = storage().getRest()!;
      storage().setRest({ ...rest, settings: { ...rest.settings, ...settings } });
    },
    goSilent: (endsAt) => void Object.assign(pageNetwork(), endsAt ? { endsAt } : { isOpen: false }),
    comeBack: () => void Object.assign(pageNetwork(), { isOpen: true, endsAt: '' }),
    papers: () => control('print-jobs'),
    reload() {
      pageNetwork().isOpen = false;
      TestBed.resetTestingModule();
      if (vi.isFakeTimers()) dropTimers();
      open();
    },
  };
}
