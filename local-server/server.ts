import { createServer } from 'node:http';
import { Channel } from './channel.ts';
import { Control } from './control.ts';
import { answerRequests } from './requests.ts';
import { State } from './state.ts';
import { Tokens } from './tokens.ts';

/** Stands in for the vendor's server; everything that answers a request or an event reaches the rest through it. */
export class LocalServer {
  state = new State('demo');
  readonly tokens = new Tokens();
  readonly control = new Control();
  readonly http = createServer(answerRequests(this));
  readonly channel = new Channel(this.http, this);
  private readonly quiet: boolean;

  constructor(quiet: boolean) {
    this.quiet = quiet;
  }

  /** Says something that a person at the terminal needs. */
  say(text: string): void {
    if (!this.quiet) console.log(text);
  }
}
