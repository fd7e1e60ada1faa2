import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { textOf } from '../../core/records/server-record';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { NoAnswer } from '../../core/requests/server-calls';
import { PavoTerminal, isLocalPavoTerminal } from '../../core/settings/payment-terminals';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Dialogs } from '../../shell/window/dialogs';
import { UnpaidNotices } from '../books/unpaid-notices';
import { needsTerminal } from '../methods/card-terminals';
import { PaysMap } from '../payment';
import { PavoTerminalModalComponent } from './pavo-terminal-modal.component';
import { PavoService } from './pavo.service';

interface Sale {
  partialOnly?: boolean;
  /** What the guest gives: without it, somebody asks for a terminal and nothing else. */
  pays?: PaysMap;
  /** The one that is to be paid, if any. */
  desk?: Desk;
}

/** On which terminal a guest pays. Nobody is asked where there is only one. */
@Injectable({ providedIn: 'root' })
export class PavoTerminalPicker {
  private readonly pavo = inject(PavoService);
  private readonly settings = inject(RestSettingsService);
  private readonly dialogs = inject(Dialogs);
  private readonly failures = inject(FailureToasts);
  private readonly unpaid = inject(UnpaidNotices);
  private readonly toasts = inject(OrderToasts);

  /**
   * Null when none was chosen; the person knows why. Undefined where there is none and `pays` need none. Only a terminal on
   * the shop's network sells a part of a check.
   */
  async open({ partialOnly = false, pays, desk }: Sale = {}): Promise<PavoTerminal | null | undefined> {
    const terminals = this.settings.getPavoTerminals();
    const { paired, failure } = await this.pairingStatus(terminals);
    const isPaired = (terminal: PavoTerminal) =>
      isLocalPavoTerminal(terminal) || paired.has(textOf(terminal.sicil_no));
    if (pays && !failure && !terminals.some(isPaired) && !needsTerminal(pays)) return undefined;
    const usable = terminals.filter(
      (terminal) => isPaired(terminal) && (!partialOnly || isLocalPavoTerminal(terminal)),
    );
    if (terminals.length && !usable.length) {
      const why = `ORDERS_V2.PAVO_TERMINAL_MODAL.${partialOnly ? 'PARTIAL_GMP_ONLY' : 'NOT_PAIRED'}`;
      // Whoever reads that no terminal is paired pairs it once more.
      if (failure instanceof NoAnswer && !partialOnly) this.sayNoAnswer(desk);
      else if (failure && !partialOnly) this.failures.explain(why, failure);
      else this.toasts.always.error(why);
      return null;
    }
    if (usable.length === 1 && !(partialOnly && terminals.length > 1)) return usable[0];
    const choices = terminals.map((terminal) => ({ terminal, isPaired: isPaired(terminal) }));
    return this.dialogs.open(PavoTerminalModalComponent, { choices, partialOnly });
  }

  private sayNoAnswer(desk?: Desk): void {
    if (desk) this.unpaid.sayNotBegun(desk);
    else this.toasts.always.error('PAY_TOAST.NO_ANSWER');
  }

  /** Those on the shop's network need no word of the server. */
  private async pairingStatus(
    terminals: readonly PavoTerminal[],
  ): Promise<{ paired: ReadonlySet<string>; failure?: unknown }> {
    if (terminals.every(isLocalPavoTerminal)) return { paired: new Set() };
    return this.pavo.pairingStatus().then(
      (paired) => ({ paired }),
      (failure: unknown) => ({ paired: new Set<string>(), failure }),
    );
  }
}
