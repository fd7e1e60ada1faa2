import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { environment } from '../../core/requests/environment';
import { PairedDisplayComponent } from './paired-display.component';

const order = (name: string) => ({ active: true, desk: { name }, items: [{ name: 'Çay', lineTotal: '30' }] });

it('believes what it was told last, not a slower answer, and forgets its guest when it is removed', async () => {
  const events: Record<string, Subject<unknown>> = {};
  const channel = {
    connected: signal(true),
    connect: () => undefined,
    fromEvent: (event: string) => (events[event] ??= new Subject()),
    emit: () => undefined,
  };
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe = () => {};
      disconnect = () => {};
    },
  );
  localStorage.setItem('customer_display_token', 't');
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: PrimarySocketService, useValue: channel },
    ],
  });
  const display = TestBed.createComponent(PairedDisplayComponent);
  const shown = async () => {
    await display.whenStable();
    return (display.nativeElement as HTMLElement).textContent;
  };
  const server = TestBed.inject(HttpTestingController);
  const [question] = server.match(`${environment.apiUrl}/public/customer_display/state`);
  await new Promise((resolve) => setTimeout(resolve, 5));
  events['customer_display_state'].next({ state: order('Masa 8') });
  question.flush({ status: true, data: { state: order('Masa 3'), name: 'Tablet' } });
  await vi.waitFor(async () => expect(await shown()).toContain('Masa 8'));

  events['customer_display_revoked'].next({});
  expect(await shown()).not.toMatch(/Masa|Çay/);
  events['customer_display_state'].next({ state: order('Masa 8') });
  expect(await shown()).toContain('PAIR_REMOVED');
});
