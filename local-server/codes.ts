import { randomInt } from 'node:crypto';
import { Refusal } from './refusal.ts';

export interface Code {
  email: string;
  purpose: 'verify' | 'reset';
  code: string;
  triesLeft: number;
  expiresAt: number;
}

const minutes = 15;

/** The six-digit codes that a real server would send by e-mail; the newest for an address and purpose counts. */
export class Codes {
  private codes: Code[] = [];

  /** Makes a code in place of an earlier one. */
  send(email: string, purpose: Code['purpose']): Code {
    const code = {
      email,
      purpose,
      code: String(randomInt(1_000_000)).padStart(6, '0'),
      triesLeft: 5,
      expiresAt: Date.now() + minutes * 60_000,
    };
    this.codes = [...this.codes.filter((one) => one.email !== email || one.purpose !== purpose), code];
    return code;
  }

  /** Uses the code up, or refuses it as the pages expect to hear it. */
  use(email: string, purpose: Code['purpose'], typed: unknown): void {
    const code = this.codes.find((one) => one.email === email && one.purpose === purpose);
    if (!code || code.expiresAt < Date.now()) throw new Refusal('CODE_EXPIRED');
    if (code.triesLeft === 0) throw new Refusal('CODE_LOCKED');
    if (code.code !== typed) {
      code.triesLeft--;
      throw new Refusal(code.triesLeft ? 'CODE_WRONG' : 'CODE_LOCKED', { attempts_left: code.triesLeft });
    }
    this.codes = this.codes.filter((one) => one !== code);
  }

  list(): readonly Code[] {
    return this.codes;
  }
}
