/*
 * Lets a real local server send answers without end, and checks that DeviceRequests stops them by
 * size or by time.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished } from 'vitest';
import { DeviceRequests } from './device-requests';

it('gives up on an answer that is too long in bytes or in time', async () => {
  const device = createServer((request, response) => {
    // Parts of 300,000 characters pass the limit of 1,048,576 bytes with the fourth, long before
    // 20 s are over. Single spaces every 5 ms stay far below it, so only the 100 ms can end that
    // request.
    const part = request.url === '/flood' ? 'x'.repeat(300_000) : ' ';
    const more = setInterval(() => response.write(part), 5);
    response.on('close', () => clearInterval(more));
  });
  await new Promise<void>((resolve) => device.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void device.close());
  const { port } = device.address() as AddressInfo;
  TestBed.configureTestingModule({ providers: [provideHttpClient()] });
  const ask = (path: string, waitMs: number) =>
    TestBed.inject(DeviceRequests).send(`http://127.0.0.1:${port}/${path}`, { waitMs });
  await expect(ask('flood', 20_000)).rejects.toThrow('does not end');
  await expect(ask('drops', 100)).rejects.toMatchObject({ name: 'TimeoutError' });
});
