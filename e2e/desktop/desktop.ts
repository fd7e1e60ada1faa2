/*
 * Starts the built shell as a child process and gives a test its windows, output and pages. The
 * child reports over the message channel: its debugging address, which Playwright connects to, the
 * current windows, and what it has opened or printed. Commands such as a change of monitors go
 * back the same way. A Desktop comes from start and has to be closed with end.
 */
import { chromium, expect, type Browser, type Page } from '@playwright/test';
import { fork, type ChildProcess } from 'node:child_process';
import { join } from 'node:path';
import { findChromium } from '../../tools/browsers.ts';
import type { Command, Monitor, Report, Settings, WindowReport } from './settings.ts';

export const counter: Monitor = {
  id: 1,
  label: 'Kasa',
  bounds: { x: 0, y: 0, width: 1366, height: 768 },
  scaleFactor: 1,
};
/**
 * Stands directly to the right of the counter's monitor: its x of 1366 is the other's width.
 */
export const guestMonitor: Monitor = {
  id: 2,
  label: '',
  bounds: { x: 1366, y: 0, width: 1280, height: 720 },
  scaleFactor: 1.5,
};

/** The desktop application as a test has it in front of itself: a running shell and its windows. */
export class Desktop {
  /**
   * Replaced as a whole by each report, so it shows the latest state, whereas opened and printed
   * grow.
   */
  windows: WindowReport[] = [];
  readonly opened: string[] = [];
  readonly printed: Extract<Report, { printed: unknown }>['printed'][] = [];
  /**
   * The exit code, or null if a signal ended the shell. Listening starts in the constructor, so an
   * early exit is not missed.
   */
  readonly hasEnded: Promise<number | null>;
  /** What the shell wrote to its console. */
  log = '';
  private browser?: Browser;
  private readonly child: ChildProcess;

  private constructor(child: ChildProcess) {
    this.child = child;
    for (const output of [child.stdout, child.stderr]) output?.on('data', (text) => (this.log += text));
    this.hasEnded = new Promise((resolve) => child.on('exit', resolve));
  }

  static async start(
    folder: string,
    settings: Partial<Settings> & { userData: string },
    env: NodeJS.ProcessEnv = {},
  ): Promise<Desktop> {
    // The given settings come last and replace the defaults; without any monitors given, there is
    // just the counter.
    const complete: Settings = {
      version: '1.0.0',
      chromium: findChromium(),
      monitors: [counter],
      ...settings,
    };
    // fork opens the message channel, silent makes the output readable for the log, and the empty
    // execArgv keeps the test runner's own Node options away from the shell.
    const child = fork(join(folder, 'start.js'), {
      env: { ...process.env, ...env, KAVRO_STAND_IN: JSON.stringify(complete) },
      execArgv: [],
      silent: true,
    });
    const desktop = new Desktop(child);
    // The listener is attached before anything is awaited, so reports that arrive while the
    // browser is still connecting are kept.
    const debugging = new Promise<string>((resolve) =>
      child.on('message', (report: Report) => {
        if ('debugging' in report) resolve(report.debugging);
        if ('windows' in report) desktop.windows = report.windows;
        if ('opened' in report) desktop.opened.push(report.opened);
        if ('printed' in report) desktop.printed.push(report.printed);
      }),
    );
    desktop.browser = await chromium.connectOverCDP(await debugging);
    return desktop;
  }

  /** The page of the window with this title, as soon as it is there. */
  async page(title: string): Promise<Page> {
    // The shell reports addresses with the scheme app, while the browser knows the same page under
    // https with .app.test added to the host. A window not yet reported has no address and matches
    // nothing, so the poll goes on.
    const find = () => {
      const place = this.window(title)?.url.replace(/^app:\/\/([^/]*)/, 'https://$1.app.test');
      return this.browser!.contexts()[0]
        .pages()
        .find((page) => place && page.url() === place);
    };
    await expect.poll(() => !!find(), `the page of "${title}"`).toBe(true);
    return find()!;
  }

  window(title: string): WindowReport | undefined {
    return this.windows.find((window) => window.title === title);
  }

  plug(...monitors: Monitor[]): void {
    // Sends the complete new list; a monitor left out of it counts as unplugged.
    this.child.send({ monitors } satisfies Command);
  }

  async end(): Promise<void> {
    await this.browser?.close();
    this.child.kill();
    // Waits until the process is really gone, so that its folder can be removed afterwards. For a
    // shell that ended by itself the promise is already settled.
    await this.hasEnded;
  }
}
