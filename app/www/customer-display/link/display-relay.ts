import { Injectable, inject } from '@angular/core';
import { Subject } from 'rxjs';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { CallOptions, ServerCalls, silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { CustomerDisplayLoyaltyReply, CustomerDisplayState } from '../customer-display-state';
import { loadPosDeviceId } from './pos-device-id';

/** The least time from one post to the next: a waiter taps faster than a guest reads. */
const RELAY_MS = 250;
const WAIT_MS = 5_000;
const LONGEST_PAUSE_MS = 30_000;

/** Brings the newest state to the displays that are paired with this till, by way of the server. */
@Injectable({ providedIn: 'root' })
export class DisplayRelay {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly channel = inject(PrimarySocketService);

  readonly posDeviceId = loadPosDeviceId();
  private readonly heard = new Subject<CustomerDisplayLoyaltyReply>();
  readonly replies = this.heard.asObservable();

  /** Not known to be with the server yet. */
  private newest: CustomerDisplayState | null = null;
  private isSending = false;
  private wake?: () => void;
  private isListening = false;

  /** One post at a time. What the server did not take is sent again, unless something newer waits. */
  send(state: CustomerDisplayState): void {
    this.newest = state;
    this.wake?.();
    if (!this.isSending) void this.work();
  }

  /** The page is being closed, or the till signs out: nothing comes after it. */
  async sendLast(state: CustomerDisplayState): Promise<void> {
    this.newest = null;
    if (this.storage.getAccessToken()) await this.post(state, { keepalive: true });
  }

  /** From now on `replies` has what guests type. */
  listen(): void {
    if (!this.isListening) {
      this.channel.fromEvent('connect').subscribe(() => this.join());
      this.channel.fromEvent('customer_display_reply').subscribe((news) => {
        const reply = readReply(news);
        if (reply) this.heard.next(reply);
      });
    }
    this.isListening = true;
    if (this.channel.connected()) this.join();
  }

  private async work(): Promise<void> {
    this.isSending = true;
    let failures = 0;
    // Without a session nobody takes it; the next one begins with a state of its own.
    while (this.newest && this.storage.getAccessToken()) {
      const state = this.newest;
      const spacing = new Promise((resolve) => setTimeout(resolve, RELAY_MS));
      const isTaken = await this.post(state);
      if (isTaken && state === this.newest) this.newest = null;
      failures = isTaken ? 0 : failures + 1;
      await spacing;
      if (failures && state === this.newest) await this.pause(RELAY_MS * 2 ** failures);
    }
    this.isSending = false;
  }

  private async post(state: CustomerDisplayState, options: CallOptions = {}): Promise<boolean> {
    const url = environment.customer_display_state_url;
    const body = { pos_device_id: this.posDeviceId, state: { ...state, at: Date.now() } };
    try {
      await this.calls.post(url, body, () => undefined, { ...silently, waitMs: WAIT_MS, ...options });
      return true;
    } catch {
      return false;
    }
  }

  /** Something newer ends it. */
  private async pause(ms: number): Promise<void> {
    await new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, Math.min(ms, LONGEST_PAUSE_MS));
      this.wake = () => {
        clearTimeout(timer);
        resolve();
      };
    });
    this.wake = undefined;
  }

  private join(): void {
    this.channel.emit('join_customer_display_pos', { pos_device_id: this.posDeviceId });
  }
}

function readReply(value: unknown): CustomerDisplayLoyaltyReply | null {
  const reply = recordOf(value);
  const id = textOf(reply?.['id']);
  const action = reply?.['action'];
  if (action === 'submit') return { id, action, phone: textOf(reply?.['phone']) };
  return action === 'skip' || action === 'activity' ? { id, action } : null;
}
