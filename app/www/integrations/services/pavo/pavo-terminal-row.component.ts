/*
 * Shows one terminal's state and makes it known to the business. `connect` does this in a single
 * call with the terminal's address; `pair` and `complete` take two steps, and `pairing` holds the
 * open request between them. These three run inside `working`, which keeps `isBusy` and `error`. A
 * completed pairing is stored in the settings under the terminal's number, while a connection is
 * remembered only as long as this row lives.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { PavoPairing, PavoService } from '../../../checkout/pavo/pavo.service';
import { TranslatePipe, Translations } from '../../../core/languages/translations';
import { recordOf, textOf } from '../../../core/records/server-record';
import { Refusal } from '../../../core/requests/server-calls';
import { PavoTerminal, isLocalPavoTerminal } from '../../../core/settings/payment-terminals';
import { RestSettingsService } from '../../../core/settings/rest-settings.service';
import { ServiceWords } from '../service-words';
import { TerminalRowComponent, TerminalStatus } from '../terminals/terminal-row.component';

/**
 * A Pavo terminal, and how it gets to know the business: one on the shop's network when the till asks it, any other with a
 * code that somebody types there.
 */
@Component({
  selector: 'app-pavo-terminal-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TerminalRowComponent, TranslatePipe],
  templateUrl: './pavo-terminal-row.component.html',
  host: { class: 'block' },
})
export class PavoTerminalRowComponent {
  private readonly pavo = inject(PavoService);
  private readonly settings = inject(RestSettingsService);
  private readonly translations = inject(Translations);
  private readonly words = inject(ServiceWords);

  readonly terminal = input.required<PavoTerminal>();
  readonly removed = output<void>();

  protected readonly isLocal = computed(() => isLocalPavoTerminal(this.terminal()));
  protected readonly number = computed(() => textOf(this.terminal().sicil_no));
  /**
   * Empty parts are dropped before joining, so a terminal without an address shows its number
   * alone, with no dangling dot.
   */
  protected readonly facts = computed(() => {
    const address = textOf(this.terminal().gmp_id);
    return [this.number(), address].filter(Boolean).join(' · ');
  });
  protected readonly pairing = signal<PavoPairing | null>(null);
  protected readonly isBusy = signal(false);
  protected readonly error = signal('');
  /** Only for this visit: nobody knows whether it still does tomorrow. */
  private readonly isConnected = signal(false);

  /**
   * A local terminal never shows a pairing state, nor any other one a connection.
   */
  protected readonly status = computed<TerminalStatus>(() => {
    if (this.isLocal())
      return this.isConnected()
        ? { text: 'SETTINGS.PAVO_PAGE.STATUS_GMP_CONNECTED', tone: 'good' }
        : { text: 'GMP', tone: '' };
    return this.pairing()
      ? { text: 'SETTINGS.PAVO_PAGE.STATUS_PAIRING', tone: 'waits' }
      : { text: 'SETTINGS.PAVO_PAGE.STATUS_REGISTERED', tone: '' };
  });

  /** Over the shop's network. */
  protected async connect(): Promise<void> {
    // Cleared first, so that a failed new attempt doesn't leave the earlier success on show.
    this.isConnected.set(false);
    await this.working('ERR_GMP_UNREACHABLE', async () => {
      const gmp_ip = textOf(this.terminal().gmp_id);
      // There are two ways to fail: an answer with `HasError` is handled here, with its own
      // message if it has one, while a call that throws ends in `working`. An error set here
      // stays, as `working` clears it only at the start.
      const { HasError, Message } = await this.pavo.gmpPairing({ gmp_ip, sicil_no: this.number() });
      this.isConnected.set(!HasError);
      if (HasError) this.error.set(Message || this.say('ERR_GMP_PAIR_FAILED'));
    });
  }

  /** Through the maker's cloud. */
  protected async pair(): Promise<void> {
    // The earlier request goes before a new one is asked for, so a failure leaves no old code to
    // complete.
    this.pairing.set(null);
    await this.working('ERR_PAIR_REQUEST_FAILED', async () =>
      this.pairing.set(await this.pavo.pairingRequest(this.number())),
    );
  }

  protected async complete({ id }: PavoPairing): Promise<void> {
    await this.working('ERR_PAIR_VERIFY_FAILED', async () => {
      // Only a refusal without a message becomes an empty fingerprint; anything else is thrown on
      // and explained by `working`.
      const target_fingerprint = await this.pavo.checkPairing(id, this.number()).catch((error: unknown) => {
        // A no without a reason means that nobody has typed the code yet.
        if (error instanceof Refusal && !error.message) return '';
        throw error;
      });
      // Without a fingerprint nothing may be stored. Throwing leads to the same error display as
      // other failures, and leaves `pairing` set for another try.
      if (!target_fingerprint) throw new Refusal({ message: this.say('ERR_PAIR_NOT_CONFIRMED') });
      // Builds on the pairings in the settings that it is given, so other terminals keep theirs:
      // with A1 paired, completing B2 leaves both. An earlier entry for the same number is
      // replaced.
      const isKept = await this.settings.changeSettings(({ pavo_pairing }) => ({
        pavo_pairing: { ...recordOf(pavo_pairing), [this.number()]: { target_fingerprint } },
      }));
      // Until then it can be completed again.
      if (isKept) this.pairing.set(null);
    });
  }

  protected cancel(): void {
    this.pairing.set(null);
    this.error.set('');
  }

  /**
   * The failure is shown in the row and not thrown on, so callers need no catch; `finally` frees
   * the row either way.
   */
  private async working(failed: string, work: () => Promise<void>): Promise<void> {
    this.error.set('');
    this.isBusy.set(true);
    try {
      await work();
    } catch (error) {
      this.error.set(this.words.whyNot(error, `SETTINGS.PAVO_PAGE.${failed}`));
    } finally {
      this.isBusy.set(false);
    }
  }

  private say(key: string): string {
    return this.translations.text(`SETTINGS.PAVO_PAGE.${key}`);
  }
}
