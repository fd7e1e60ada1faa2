import { expect } from '@playwright/test';
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import type { Readable } from 'node:stream';

/** How fast somebody taps. Two taps at one place in less time are a double tap. */
const BETWEEN_TAPS_MS = 400;
const starting = { timeout: 30_000 };
/** As on an iPad, sound begins only while somebody taps: by itself this engine lets every page play it. */
const capabilities = {
  alwaysMatch: {
    'webkitgtk:browserOptions': { args: ['--automation', '--autoplay-policy=allow-without-sound'] },
  },
};

/** A till in WebKit, the engine of every browser on an iPad; its driver is asked over HTTP, as WebDriver says. */
export class WebKitTill {
  private readonly programs: ChildProcess[] = [];
  private address = '';
  private tapped = 0;

  /** `folder` takes the settings of its window. */
  async start(folder: string): Promise<void> {
    // Else the buttons above the page keep the window wider than a phone. Nothing is to move under a tap.
    mkdirSync(join(folder, 'gtk-3.0'), { recursive: true });
    writeFileSync(join(folder, 'gtk-3.0', 'gtk.css'), 'button { padding: 0 }');
    writeFileSync(join(folder, 'gtk-3.0', 'settings.ini'), '[Settings]\ngtk-enable-animations=0\n');

    const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1280x1280x24', '-nolisten', 'tcp'], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    });
    this.programs.push(screen);
    const display = await new Promise((tell) => (screen.stdio[3] as Readable).once('data', tell));
    const port = await freePort();
    const driver = spawn('WebKitWebDriver', [`--port=${port}`], {
      stdio: 'ignore',
      env: {
        ...process.env,
        DISPLAY: `:${String(display).trim()}`,
        XDG_CONFIG_HOME: folder,
        LC_ALL: 'en_GB.UTF-8',
        TZ: 'Europe/Istanbul',
      },
    });
    this.programs.unshift(driver);
    this.address = `http://127.0.0.1:${port}`;
    await expect(() => this.ask('GET', '/status')).toPass(starting);
    const { sessionId } = await this.ask<{ sessionId: string }>('POST', '/session', { capabilities });
    this.address += `/session/${sessionId}`;
  }

  async close(): Promise<void> {
    await this.ask('DELETE', '').catch(() => undefined);
    for (const program of this.programs) program.kill();
  }

  async open(url: string, width: number, height: number): Promise<void> {
    await this.ask('POST', '/window/rect', { width, height });
    await this.ask('POST', '/url', { url });
    const above = height - (await this.run<number>('return innerHeight'));
    await this.ask('POST', '/window/rect', { width, height: height + above });
    await expect.poll(() => this.run('return [innerWidth, innerHeight]')).toEqual([width, height]);
  }

  async screenshot(file: string): Promise<void> {
    writeFileSync(file, await this.ask<string>('GET', '/screenshot'), 'base64');
  }

  /** Runs in the page, and waits for what it promises. */
  run<T>(script: string, ...args: unknown[]): Promise<T> {
    return this.ask<T>('POST', '/execute/sync', { script, args });
  }

  async fill(selector: string, text: string): Promise<void> {
    const field = 'return document.querySelector(arguments[0])';
    await expect(async () => {
      const [id] = Object.values(await this.run<Record<string, string>>(field, selector));
      await this.ask('POST', `/element/${id}/value`, { text });
    }).toPass(starting);
  }

  /** Taps one button after the other, each in the window that is in front by then, and once nothing lies over it: messages are closed. */
  async tap(...names: RegExp[]): Promise<void> {
    for (const name of names) {
      const wait = Math.max(0, this.tapped + BETWEEN_TAPS_MS - Date.now());
      await new Promise((go) => setTimeout(go, wait));
      let place: { x: number; y: number } | null = null;
      const find = async () => (place = await this.run(findButton, name.source));
      await expect.poll(find, { ...starting, message: `${name} can be tapped` }).toBeTruthy();
      const actions = [
        { type: 'pointerMove', duration: 0, ...place! },
        { type: 'pointerDown', button: 0 },
        { type: 'pointerUp', button: 0 },
      ];
      await this.ask('POST', '/actions', { actions: [{ type: 'pointer', id: 'finger', actions }] });
      this.tapped = Date.now();
    }
  }

  private async ask<T>(method: string, path: string, body?: object): Promise<T> {
    const answer = await fetch(this.address + path, {
      method,
      signal: AbortSignal.timeout(30_000),
      body: body && JSON.stringify(body),
    });
    const { value } = (await answer.json()) as { value: T & { error?: string; message?: string } };
    if (!answer.ok) throw new Error(`${value.error}: ${value.message}`);
    return value;
  }
}

const findButton = String.raw`
  const nameOf = (one) => (one.ariaLabel || one.innerText || one.textContent).replace(/\s+/g, ' ').trim();
  const windows = [...document.querySelectorAll('[role=dialog]')].filter((one) => one.checkVisibility());
  const found = [...(windows.at(-1) ?? document).querySelectorAll('button, [role=button], label')].find(
    (one) => one.checkVisibility() && !one.disabled && new RegExp(arguments[0]).test(nameOf(one)),
  );
  if (!found) return null;
  found.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  const { left, top, width, height } = found.getBoundingClientRect();
  const [x, y] = [Math.round(left + width / 2), Math.round(top + height / 2)];
  const inFront = document.elementFromPoint(x, y);
  if (found.contains(inFront)) return { x, y };
  inFront?.closest('[data-sonner-toast]')?.querySelector('[data-close-button]')?.click();
  return null;`;

function freePort(): Promise<number> {
  return new Promise((tell) => {
    const server = createServer().listen(0, '127.0.0.1', () => {
      const { port } = server.address() as { port: number };
      server.close(() => tell(port));
    });
  });
}
