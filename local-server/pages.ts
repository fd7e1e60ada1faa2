import { readFile } from 'node:fs/promises';
import type { Call, Routes } from './calls.ts';

const file = (name: string, type: string) => async () =>
  new Blob([await readFile(new URL(name, import.meta.url))], { type });

const devices = file('devices/page.html', 'text/html');

/** Where people play what happens outside of the tills, and what browsers want beside. */
export const pages: Routes<Call> = {
  'GET /': file('index.html', 'text/html'),
  'GET /page.css': file('page.css', 'text/css'),
  /** Where one switches a device on and plays the guest at it. */
  'GET /devices': devices,
  'GET /devices/:device': devices,
  /** Where one sells at the delivery platforms, and orders there. */
  'GET /city': file('platforms/page.html', 'text/html'),
  /** Owners accept it before they register. */
  'GET /kvkk': file('privacy-notice.html', 'text/html'),
  'GET /favicon.ico': file('../app/main/resources/icon.svg', 'image/svg+xml'),
};
