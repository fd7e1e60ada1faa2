/*
 * Preselects one of the terminals it is given and emits the one the user confirms. The inputs
 * `choices` and `partialOnly` drive a computed preselection that feeds the writable `selected`; a
 * pick replaces that value. The same rule on part payments governs both the preselection and the
 * pick.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { TranslatePipe } from '../../core/languages/translations';
import { PavoTerminal, isLocalPavoTerminal } from '../../core/settings/payment-terminals';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

export interface TerminalChoice {
  terminal: PavoTerminal;
  /** The server can reach it. */
  isPaired: boolean;
}

/** Asks on which Pavo terminal the guest pays. */
@Component({
  selector: 'app-pavo-terminal-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ArrowKeysDirective,
    CloseButtonComponent,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './pavo-terminal-modal.component.html',
  styleUrl: './pavo-terminal-modal.component.css',
})
export class PavoTerminalModalComponent {
  private readonly toasts = inject(OrderToasts);

  readonly choices = input.required<readonly TerminalChoice[]>();
  /** A part of a check is paid, which only terminals on the shop's network can sell. */
  readonly partialOnly = input.required<boolean>();
  readonly confirmed = output<PavoTerminal>();
  readonly closed = output<void>();

  protected readonly isLocal = isLocalPavoTerminal;
  private readonly likely = computed(() => {
    // Takes the first terminal that is both paired and allowed. For a part payment, a paired
    // terminal outside the shop's network is passed over in favour of a later one on it.
    const usable = this.choices().find(({ terminal, isPaired }) => isPaired && !this.isDisabled(terminal));
    // When none is usable the first entry is taken, paired or not; an empty list gives null.
    return (usable ?? this.choices()[0])?.terminal ?? null;
  });
  /**
   * A pick holds until `likely` yields a different terminal object, which then overwrites it.
   */
  protected readonly selected = linkedSignal(this.likely);

  protected isDisabled(terminal: PavoTerminal): boolean {
    return this.partialOnly() && !isLocalPavoTerminal(terminal);
  }

  protected select(terminal: PavoTerminal): void {
    // A refused pick leaves the earlier selection in place. Pairing is not looked at here.
    if (this.isDisabled(terminal))
      this.toasts.always.error('ORDERS_V2.PAVO_TERMINAL_MODAL.PARTIAL_NOT_SUPPORTED_TOAST');
    else this.selected.set(terminal);
  }

  protected confirm(): void {
    const terminal = this.selected();
    // The selection is null only while there are no choices, and then nothing is emitted.
    if (terminal) this.confirmed.emit(terminal);
  }
}
