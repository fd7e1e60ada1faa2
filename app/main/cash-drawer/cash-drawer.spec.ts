/*
 * Tests the list of serial ports and the opening of the drawer without Windows or a device. `run`
 * stands in for the programs that the shell would start, so the tests decide what reg.exe and
 * PowerShell print or how they fail. Only the script file is real: it is laid into a temporary
 * data folder, where a test reads it back.
 */
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { beforeEach, expect, it, vi } from 'vitest';
import { ProgramFailed, type Computer, type RunProgram } from '../computer.ts';
import { openDrawer } from './open-drawer.ts';
import { listComPorts } from './serial-ports.ts';

/**
 * COM3c counts as COM3. COM1234 has a fourth digit and TELECOM7 has no word boundary before its
 * COM, so neither gives a port.
 */
const registry = `
HKEY_LOCAL_MACHINE\\HARDWARE\\DEVICEMAP\\SERIALCOMM
    \\Device\\Serial0    REG_SZ    COM10
    \\Device\\ProlificSerial0    REG_SZ    COM3c
    \\Device\\Odd    REG_SZ    COM1234 TELECOM7`;
const run = vi.fn<RunProgram>();
const till: Computer = { platform: 'win32', dataFolder: mkdtempSync(join(tmpdir(), 'kavro-')), run };

beforeEach(() => {
  // The reset also forgets earlier calls, on which `not.toHaveBeenCalled` below depends.
  run.mockReset().mockResolvedValue('');
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

it('lists each serial port once, lowest first, also when one source fails', async () => {
  run.mockImplementation(async (command) =>
    command === 'reg.exe' ? registry : 'USB-SERIAL CH340 (COM03)\r\nIletisim (Com2)\r\n',
  );
  // COM03 becomes the number 3 and falls together with COM3c; sorting by number puts COM10 after
  // COM3.
  expect(await listComPorts(till)).toEqual({ ports: ['COM2', 'COM3', 'COM10'] });

  run.mockImplementation(async (command) => {
    if (command === 'reg.exe') return registry;
    throw new Error('stopped');
  });
  // The failed source counts as empty text, so the ports from the registry remain.
  expect(await listComPorts(till)).toEqual({ ports: ['COM3', 'COM10'] });
});

it('kicks one port one after another, different ports side by side', async () => {
  const steps: string[] = [];
  run.mockImplementation(async (_command, args) => {
    const value = (name: string) => args[args.indexOf(name) + 1];
    expect(readFileSync(value('-File'), 'utf8')).toMatch(/\[string\] \$Port, \[string\] \$Method/);
    const kick = `${value('-Port')} ${value('-Method')}`;
    steps.push(kick);
    // Keeps a kick under way long enough for an overlap on the same port to show in `steps`.
    await wait(10);
    steps.push(`${kick} done`);
    return '';
  });
  // " com3 " is trimmed and put in capitals before it names the queue, so it shares one with
  // "COM3"; the empty method becomes "bytes".
  await Promise.all([
    openDrawer({ port: ' com3 ', method: '' }, till),
    openDrawer({ port: 'COM3', method: 'dtr' }, till),
    openDrawer({ port: 'COM4', method: 'rts' }, till),
  ]);
  expect(steps.slice(0, 2)).toEqual(['COM3 bytes', 'COM4 rts']);
  expect(steps.filter((step) => step.startsWith('COM3'))).toEqual([
    'COM3 bytes',
    'COM3 bytes done',
    'COM3 dtr',
    'COM3 dtr done',
  ]);
});

it('says why the drawer stays shut', async () => {
  const message = async (port: string, method?: string, computer = till) => {
    const answer = await openDrawer({ port, method }, computer);
    return answer.ok || answer.message;
  };
  expect(await message('LPT1')).toBe('Çekmece portu geçersiz.');
  expect(await message('COM1000')).toBe('Çekmece portu geçersiz.');
  // Only the port is put in capitals; the method has to match exactly.
  expect(await message('COM1', 'DTR')).toBe('Çekmece açma yöntemi geçersiz.');
  expect(await message('COM1', 'dtr', { ...till, platform: 'linux' })).toMatch(/yalnız Windows/);
  expect(await listComPorts({ ...till, platform: 'darwin' })).toEqual({ ports: [] });
  expect(run).not.toHaveBeenCalled();

  // The blank first line is skipped and the next one trimmed.
  run.mockRejectedValue(new ProgramFailed(new Error('exit 1'), '\n  COM1 is in use. \n  at line 9'));
  expect(await message('COM1')).toBe('COM1 is in use.');
});
