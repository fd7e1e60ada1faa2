import { signal } from '@angular/core';
import { CustomerDisplayState } from '../customer-display-state';
import { CustomerDisplayScreen } from './display-target';
import { WiredDisplay } from './wired-display';

/** What drives the second screen of a device: the desktop application or the phone app. */
export interface ScreenDriver {
  listScreens(): Promise<readonly CustomerDisplayScreen[]>;
  /** Answers whether it is shown. */
  show(screenId?: number): Promise<boolean>;
  push(state: CustomerDisplayState): unknown;
  hide(): Promise<unknown>;
  onScreensChanged(changed: () => void): void;
}

export class SecondScreen implements WiredDisplay {
  private readonly list = signal<readonly CustomerDisplayScreen[]>([]);
  private readonly opened = signal(false);
  /** The opening that counts; null while it is meant to be closed. */
  private opening: object | null = null;

  readonly screens = this.list.asReadonly();
  readonly isOpen = this.opened.asReadonly();

  /** Older desktop applications have no driver, and so no second screen. */
  constructor(private readonly driver: ScreenDriver | null) {}

  async readScreens(): Promise<void> {
    const screens = await attempt(() => this.driver?.listScreens());
    this.list.set(screens ?? []);
  }

  async open(screenId?: number): Promise<void> {
    const opening = (this.opening = {});
    const isShown = await attempt(() => this.driver?.show(screenId));
    if (opening === this.opening) this.opened.set(!!isShown);
  }

  show(state: CustomerDisplayState): void {
    if (this.opened()) void attempt(async () => this.driver?.push(state));
  }

  close(): void {
    // Also one that is opening just now.
    if (this.opening) void attempt(() => this.driver?.hide());
    this.opening = null;
    this.opened.set(false);
  }

  onScreensChanged(changed: () => void): void {
    void attempt(async () => this.driver?.onScreensChanged(changed));
  }
}

/** The till goes on without its display: the settings show that it is closed. */
async function attempt<T>(work: () => Promise<T> | undefined): Promise<T | undefined> {
  try {
    return await work();
  } catch (error) {
    console.warn('The second screen:', error);
    return undefined;
  }
}
