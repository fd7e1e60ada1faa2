import { DestroyRef, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { recordOf } from '../../core/records/server-record';
import { Refusal } from '../../core/requests/server-failures';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';
import { PairCode, PublicService } from './public.service';
import { ScreenKind } from './screen-kind';

/** How often the server is asked whether somebody has typed the code. */
const POLL_MS = 3_000;
/** After a code could not be had. */
const RETRY_MS = 5_000;
/** One change often comes as several events. */
const BURST_MS = 300;

/**
 * A screen that nobody signs in to: it shows a code until a till links it, and then what the server has for it. Nobody comes
 * to help it either, so it takes one step at a time, and every step, however it ends, plans the next.
 */
export class PairedScreen {
  private readonly server = inject(PublicService);
  private readonly channel = inject(PrimarySocketService);

  private readonly token = signal('');
  private readonly waiting = signal<PairCode | null>(null);
  private readonly failed = signal(false);
  private readonly removed = signal(false);

  readonly isPaired = computed(() => this.token() !== '');
  /** The code to show, which stays until there is a new one. */
  readonly code = this.waiting.asReadonly();
  /** The server could not be asked about the code. */
  readonly isOffline = this.failed.asReadonly();
  /** The business has removed this screen. */
  readonly wasRemoved = this.removed.asReadonly();

  private timer?: ReturnType<typeof setTimeout>;
  /** When the next step is due; while one is being taken, how soon the next should follow. */
  private due = Infinity;
  private isBusy = false;
  private isOver = false;

  /** `show` gets what the server has and when it was asked, and null when the screen is not linked any more. */
  constructor(
    private readonly kind: ScreenKind,
    private readonly show: (content: unknown, askedAt: number) => void,
    private readonly readEveryMs = 10_000,
  ) {
    inject(DestroyRef).onDestroy(() => {
      this.isOver = true;
      clearTimeout(this.timer);
    });
    const on = (event: string, react: () => void) =>
      this.channel.fromEvent(event).pipe(takeUntilDestroyed()).subscribe(react);
    on('connect', () => {
      this.join();
      this.hurry(0);
    });
    on(`${kind.name}_pair_claimed`, () => this.hurry(0));
    on(kind.revokedEvent, () => this.unpair());
    this.token.set(readFromDevice(kind.storageKey)?.trim() ?? '');
    this.join();
    void this.step();
  }

  /** Something has changed: what is shown is read again in a moment. */
  refresh(): void {
    if (this.isPaired()) this.hurry(BURST_MS);
  }

  /** Says something in the name of this screen. */
  tell(event: string, news: object): void {
    const token = this.token();
    if (token) this.channel.emit(event, { token, ...news });
  }

  private async step(): Promise<void> {
    this.isBusy = true;
    this.due = Infinity;
    // Also brings back a connection that was given up.
    if (!this.channel.connected()) this.channel.connect();
    const pause = await (this.isPaired() ? this.read() : this.pair()).catch((error: unknown) => {
      console.error('[Screen]', error);
      return RETRY_MS;
    });
    this.isBusy = false;
    this.plan(Math.min(pause, this.due));
  }

  private plan(ms: number): void {
    if (this.isOver) return;
    clearTimeout(this.timer);
    this.due = performance.now() + ms;
    this.timer = setTimeout(() => void this.step(), ms);
  }

  private hurry(ms: number): void {
    if (this.isBusy) this.due = Math.min(this.due, ms);
    else if (this.due > performance.now() + ms) this.plan(ms);
  }

  private async read(): Promise<number> {
    const token = this.token();
    const askedAt = performance.now();
    let content: unknown;
    try {
      content = await this.server.fetchScreen(this.kind, token);
    } catch (failure) {
      if (token === this.token() && failure instanceof Refusal && this.kind.isUnlinked(failure))
        this.unpair();
      return this.readEveryMs;
    }
    // It may have been removed meanwhile.
    if (token === this.token() && !this.isOver) this.show(content, askedAt);
    return this.readEveryMs;
  }

  private async pair(): Promise<number> {
    const waiting = this.waiting();
    const isGood = !!waiting && Date.now() < waiting.expiresAt;
    try {
      if (!isGood) return await this.startPairing();
      const token = await this.server.pairStatus(this.kind, waiting.secret);
      this.failed.set(false);
      if (token === null) return await this.startPairing();
      if (token) this.link(token);
      return token ? 0 : POLL_MS;
    } catch {
      this.failed.set(true);
      return isGood ? POLL_MS : RETRY_MS;
    }
  }

  private async startPairing(): Promise<number> {
    this.waiting.set(await this.server.startPairing(this.kind));
    this.failed.set(false);
    this.join();
    return POLL_MS;
  }

  private link(token: string): void {
    keepOnDevice(this.kind.storageKey, token);
    this.token.set(token);
    this.waiting.set(null);
    this.removed.set(false);
    this.join();
  }

  private unpair(): void {
    if (!this.isPaired()) return;
    keepOnDevice(this.kind.storageKey, null);
    this.token.set('');
    this.removed.set(true);
    this.show(null, performance.now());
    this.hurry(0);
  }

  /** Each connection begins outside of all rooms. What is said while there is none would pile up. */
  private join(): void {
    const { name, tokenInvalid } = this.kind;
    const token = this.token();
    const secret = this.waiting()?.secret;
    if (!this.channel.connected()) return;
    if (token)
      this.channel.emit(`join_${name}`, { token }, (answer) => {
        if (recordOf(answer)?.['code'] === tokenInvalid && token === this.token()) this.unpair();
      });
    else if (secret) this.channel.emit(`join_${name}_pair`, { pair_secret: secret });
  }
}
