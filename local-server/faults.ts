import { setTimeout as wait } from 'node:timers/promises';
import type { Fields } from './records.ts';

const kinds = {
  /** This answer comes, and nothing happens. */
  answer: true,
  /** The connection breaks on the way to the server: nothing happens. */
  refuse: true,
  /** The connection breaks on the way back: it has happened. */
  'lose-answer': true,
  /** The request is long on its way. */
  delay: true,
  /** It happens at once, and the answer is long on its way. */
  'late-answer': true,
};

export interface Fault {
  kind: keyof typeof kinds;
  /** In both, `*` stands for anything. */
  method: string;
  path: string;
  /** What the request has to hold, in its body or its address. */
  having: Fields;
  /** How many such requests pass before. */
  after: number;
  /** How many more it hits. */
  times: number;
  status: number;
  body: unknown;
  /** Without it a delay lasts until the faults are ended. */
  delayMs?: number;
}

/** What goes wrong on purpose. */
export class Faults {
  private waiting: Fault[] = [];
  private ending = new AbortController();

  add(wanted: Partial<Fault>): boolean {
    const fault = {
      kind: 'answer',
      method: 'GET',
      having: {},
      after: 0,
      times: 1,
      status: 500,
      body: {},
      ...wanted,
    };
    if (!fault.path || !(fault.kind in kinds)) return false;
    this.waiting.push(fault as Fault);
    return true;
  }

  /** Does what a request asks for, unless a fault spoils it. Null when the caller shall hear nothing. */
  async spoil<A>(
    method: string,
    path: string,
    content: Fields,
    answer: () => Promise<A | null>,
  ): Promise<A | Pick<Fault, 'status' | 'body'> | null> {
    const fault = this.take(method, path, content);
    if (fault?.kind === 'delay') await this.lasts(fault);
    if (fault?.kind === 'refuse') return null;
    if (fault?.kind === 'answer') return fault;
    const given = await answer();
    if (fault?.kind === 'late-answer') await this.lasts(fault);
    return fault?.kind === 'lose-answer' ? null : given;
  }

  /** The fault that this request meets, if any. */
  private take(method: string, path: string, content: Fields): Fault | undefined {
    for (const fault of this.waiting) {
      if (!fits(fault.method, method) || !fits(fault.path, path) || !holds(content, fault.having)) continue;
      if (fault.after-- > 0) continue;
      if (--fault.times <= 0) this.waiting.splice(this.waiting.indexOf(fault), 1);
      return fault;
    }
    return undefined;
  }

  /** How long the fault takes, by the clock: in a test it may run faster than timers do, or stand still. */
  private async lasts({ delayMs = Infinity }: Fault): Promise<void> {
    const { signal } = this.ending;
    let now = Date.now();
    for (let left = delayMs; left > 0 && !signal.aborted;) {
      await wait(1, null, { ref: false });
      const before = now;
      now = Date.now();
      left -= Math.max(1, now - before);
    }
  }

  /** Whatever was delayed goes on. */
  end(): void {
    this.waiting = [];
    this.ending.abort();
    this.ending = new AbortController();
  }
}

function fits(pattern: string, text: string): boolean {
  const exact = pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&');
  return new RegExp(`^${exact.replaceAll('*', '.*')}$`).test(text);
}

/** Whether all that is wanted stands in the record, at any depth. */
function holds(found: unknown, wanted: unknown): boolean {
  if (!wanted || typeof wanted !== 'object') return found === wanted;
  return Object.entries(wanted).every(([name, value]) => holds((found as Fields | null)?.[name], value));
}
