import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { ServerEventTable } from '../../core/channels/server-events';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeviceToasts } from '../stored-payments/device-toast';
import { DeviceState, bed } from './paying-table';

export interface TestedDevice {
  /** In the control's addresses. */
  name: string;
  troubles: readonly string[];
  /** Where its road can be cut, each with what makes the road go there. */
  requests: Record<string, object>;
}

/** What can become of the requests of a payment on a device. */
const cuts = [
  'the answer is lost',
  'the request is lost',
  'the server fails',
  'the server refuses',
  'the answer comes after everybody gave up',
];

export const cutsOf = (requests: TestedDevice['requests']): string[][] =>
  Object.keys(requests).flatMap((request) => cuts.map((fault) => [request, fault]));

/** The button of the payment's toast. */
export let stopWaiting: (() => void) | undefined;

/** The page hears the server's news; one that ends meanwhile no longer cares. */
export function followNews(table: ServerEventTable, events: readonly string[]): void {
  for (const event of events)
    TestBed.inject(PrimarySocketService)
      .fromEvent(event)
      .subscribe((notice) => void heard(table, event, notice));
}

export async function heard(table: ServerEventTable, event: string, notice: unknown): Promise<void> {
  try {
    await table[event](notice, TestBed.inject(Injector));
  } catch (error) {
    console.warn(`${event} was not handled:`, error);
  }
}

/** What a cashier sees of a payment device, who looks at it before answering a question. */
export function openDevicePage(change: (how: object) => Promise<DeviceState>): void {
  stopWaiting = undefined;
  const toasts = TestBed.inject(DeviceToasts);
  const open = toasts.open.bind(toasts);
  vi.spyOn(toasts, 'open').mockImplementation((about) => ({
    ...open(about),
    show: (_, __, step) => void (stopWaiting = step?.action?.run),
    failed: (text) => void bed.toasts.push(text),
  }));
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockImplementation(async () => {
    const { asks, charges } = await change({});
    bed.toasts.push('a question');
    return !asks && !charges.length;
  });
}

/** As a cashier does whose guest is nowhere to be seen. */
export const withPatience = <T>(task: () => Promise<T>): Promise<T> =>
  whileTimeFlies(() => {
    const givesUp = setInterval(() => stopWaiting?.(), 40_000);
    return task().finally(() => clearInterval(givesUp));
  }, 400);
