/*
 * Sets up Angular's test bed as one signed-in till, whose toasts, router and channels write what
 * they are given into a single list, told. A test calls tablesBed first, then works with the
 * services it injects and plays the server through answer, one request at a time. settle lets
 * pending work run before and after each answer, and quickTime brings timers that a test can push
 * forward.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { Provider, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { EMPTY } from 'rxjs';
import { onTestFinished, vi } from 'vitest';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { DUTY_KINDS, DutyKind } from '../../core/duties/duties';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { Toasts } from '../../core/toasts/toasts';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { readEarlierDesks } from '../desks/desk-duties';
import { DeskLockService } from '../desks/desk-lock.service';

const desk: DutyKind = {
  load: async (injector) => injector.get(DeskLockService),
  earlier: { prefix: 'kavro_desks_', read: readEarlierDesks },
};

/** A till with Ayşe at it. The test answers for the server; `told` lists what people and other tills hear, in order. */
export function tablesBed(...providers: Provider[]) {
  localStorage.setItem('user', JSON.stringify({ email: 'owner@k.test', rest_id: 'r1' }));
  const told: unknown[] = [];
  const say = (text: string, options?: { description?: string }) =>
    void told.push(options?.description ? `${text}: ${options.description}` : text);
  const connected = signal(true);
  const router = {
    url: '/orders/table',
    events: EMPTY,
    navigateByUrl: async (url: string) => {
      say(`go ${url}`);
      router.url = url;
      return true;
    },
  };
  // The test's own providers come last and win over those above for the same token. DeskServer
  // takes the place of the HTTP backend in this way.
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: Toasts, useValue: { error: say, success: say, warning: say, info: say } },
      { provide: GlobalSocketHandler, useValue: { joinSaloonRoom: (id: string) => say(`join ${id}`) } },
      {
        provide: PrimarySocketService,
        useValue: { connected, emit: (_: string, payload: object) => told.push(payload) },
      },
      { provide: Router, useValue: router },
      { provide: DUTY_KINDS, useValue: { desk } },
      ...providers,
    ],
  });
  const server = TestBed.inject(HttpTestingController);
  TestBed.inject(TokenStorageService).setPersonnel({ email: 'Ayşe' });

  /** Answers the oldest open request to this address, and lets the pages take it in. */
  async function answer(path: string, data: unknown, status = true): Promise<void> {
    // The request may still be waiting for its turn, so pending work runs first. If nobody has
    // asked for the address by then, the test fails and names it.
    await settle();
    const [request] = server.match(({ url }) => url.endsWith(path));
    if (!request) throw new Error(`Nobody asked for ${path}`);
    request.flush({ status, data, message: status ? '' : 'not found' });
    await settle();
  }

  return { told, connected, server, answer, router };
}

/** Timers that a test can advance, and that go on by themselves; real again after the test. */
export function quickTime(): void {
  const toFake = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] as const;
  // Date is not among the faked names, so pushing the timers forward does not move Date.now.
  vi.useFakeTimers({ toFake: [...toFake], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
}

/**
 * Even a timer of zero fires after the promises that are already resolved. Under faked timers it
 * waits until their clock moves, which it does by itself after quickTime.
 */
export const settle = (): Promise<void> => new Promise((done) => setTimeout(done));
