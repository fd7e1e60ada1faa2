import { Injectable, inject } from '@angular/core';
import { Desk } from '../../checks/desk';
import { textOf } from '../../core/records/server-record';
import { isLocalPavoTerminal } from '../../core/settings/payment-terminals';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { PavoTerminalPicker } from './pavo-terminal-picker';
import { PavoService } from './pavo.service';

/** Brings a printed check to a terminal too, where the guest can pay it without the till. */
@Injectable({ providedIn: 'root' })
export class PavoCheckPush {
  private readonly pavo = inject(PavoService);
  private readonly picker = inject(PavoTerminalPicker);
  private readonly settings = inject(RestSettingsService);

  /** Ends when the person has chosen a terminal. Nobody waits for the terminal itself, and the paper says it all. */
  async push({ _id }: Desk): Promise<void> {
    // A terminal on the shop's network shows no checks.
    const isPossible = this.settings.getPavoTerminals().some((terminal) => !isLocalPavoTerminal(terminal));
    if (!this.settings.isPavoEnabled() || !isPossible) return;
    const terminal = await this.picker.open();
    if (!terminal || isLocalPavoTerminal(terminal)) return;
    this.pavo
      .sendOrderToTerminal(textOf(terminal.sicil_no), _id)
      .catch((error: unknown) => console.warn('The check did not reach the terminal:', error));
  }
}
