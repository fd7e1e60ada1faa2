import { readFile } from 'node:fs/promises';
import type { Call, Routes } from '../calls.ts';

/** Where one switches a device on and plays the guest at it. */
const page = async () =>
  new Blob([await readFile(new URL('page.html', import.meta.url))], { type: 'text/html' });

export const devicePages: Routes<Call> = { 'GET /devices': page, 'GET /devices/:device': page };
