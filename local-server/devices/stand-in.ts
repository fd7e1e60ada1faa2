import { setTimeout as wait } from 'node:timers/promises';
import type { Fields } from '../records.ts';

/** What a guest does whom a device asks for money: nothing yet, for one. */
export const guests = ['thinks', 'pays', 'refused', 'leaves'] as const;
export type Guest = (typeof guests)[number];

const LOOK_MS = 5;
/** Until a device looks again at what the guest does. */
export const nextLook = () => wait(LOOK_MS, null, { ref: false });
/** By then every device has looked. */
export const everyLook = () => wait(2 * LOOK_MS, null, { ref: false });

/** A slow device takes this long. Where a test lets time fly, it flies here too. */
export const takeTime = (ms = 1500) => new Promise((done) => setTimeout(done, ms));

/**
 * A small program that behaves as a payment device does. Its owner switches it on for the business, plays the guest and
 * breaks it, on its page or through the control.
 */
export interface StandIn {
  /** In its addresses. */
  readonly name: string;
  readonly title: string;
  /** The first means that all is well. */
  readonly troubles: readonly string[];
  trouble: string;
  /** What every guest does from now on. */
  guest: Guest;
  /** What it asks a guest for right now; null while it has nothing to do. */
  readonly asks: { amount: number; text?: string } | null;
  /** `host` is an address that no other server's devices have. */
  start(host: string): Promise<void>;
  close(): Promise<void>;
  /** What changes in the business's settings when it is switched on, or off. */
  settings(now: Fields, isOn: boolean): Fields;
  /** What it does without a till, and how the button for it is labelled. */
  act?(how: Fields): unknown;
  readonly action?: string;
  /** What guests show to the till, as drawings. */
  readonly codes?: { name: string; picture: string }[];
}
