import { DestroyRef, Injectable, computed, inject, signal } from '@angular/core';
import { recordOf, textOf } from '../../core/records/server-record';
import { isLocalPavoTerminal } from '../../core/settings/payment-terminals';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { GMP_ERROR } from '../pavo/gmp-answer';
import { PavoService } from '../pavo/pavo.service';
import { isValidVkn, taxNumberKind } from './tax-number';
import { Taxpayer, readTaxpayer } from './taxpayer';

export type LookupState =
  | 'idle'
  | 'querying'
  | 'found'
  | 'inactive'
  | 'notfound'
  | 'unreachable'
  /** The person enters the name. */
  | 'manual';

/** Ten digits may be the start of eleven; a number that fits is hardly one by chance. */
const WAIT_MS = { valid: 500, invalid: 1_400 };

/** Asks a Pavo terminal in the shop to whom a tax number belongs, as soon as the number is complete. */
@Injectable()
export class TaxpayerLookup {
  private readonly pavo = inject(PavoService);
  private readonly settings = inject(RestSettingsService);

  private readonly current = signal<LookupState>('idle');
  private readonly found = signal<Taxpayer | null>(null);
  readonly state = this.current.asReadonly();
  readonly taxpayer = this.found.asReadonly();

  private readonly terminal = computed(() => this.settings.getPavoTerminals().find(isLocalPavoTerminal));
  private timer?: ReturnType<typeof setTimeout>;
  /** Counts the numbers, so that a late answer says nothing about the next one. */
  private turn = 0;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.forget());
  }

  /** The buyer is known already. */
  start(taxpayer: Taxpayer): void {
    this.found.set(taxpayer);
    this.current.set('found');
  }

  /** Another number was typed, complete or not. */
  follow(number: string): void {
    this.forget();
    this.found.set(null);
    if (this.current() !== 'manual' || this.terminal()) this.current.set('idle');
    const kind = taxNumberKind(number);
    if (kind === 'gercek') void this.ask(number);
    else if (kind) {
      const wait = WAIT_MS[isValidVkn(number) ? 'valid' : 'invalid'];
      this.timer = setTimeout(() => void this.ask(number), wait);
    }
  }

  async ask(number: string): Promise<void> {
    this.forget();
    const kind = taxNumberKind(number);
    const terminal = this.terminal();
    if (!kind) return;
    if (!terminal) return this.current.set('manual');
    const { turn } = this;
    this.current.set('querying');
    const device = { gmp_ip: textOf(terminal.gmp_id), sicil_no: textOf(terminal.sicil_no) };
    const question = kind === 'gercek' ? { tckn: number } : { vkn: number };
    const answer = await this.pavo.gmpGetTurmobInfo(device, question).catch(() => null);
    if (turn !== this.turn) return;
    const record = answer && !answer.HasError ? recordOf(answer.Data?.['TurmobInfo']) : null;
    if (!record)
      return this.current.set(answer?.ErrorCode === GMP_ERROR.noRecord ? 'notfound' : 'unreachable');
    const taxpayer = readTaxpayer(record, kind);
    this.found.set(taxpayer);
    this.current.set(taxpayer.inactive ? 'inactive' : taxpayer.names.length ? 'found' : 'manual');
  }

  enterManually(): void {
    this.forget();
    this.current.set('manual');
  }

  private forget(): void {
    clearTimeout(this.timer);
    this.turn++;
  }
}
