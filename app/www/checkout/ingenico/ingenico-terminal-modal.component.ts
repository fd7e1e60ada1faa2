/*
 * Lists the terminals as buttons, with the first one marked from the start, and emits the marked
 * one when the person confirms. The window can be used at once; the bridges are asked meanwhile,
 * and their findings appear together when the last has answered or failed. `terminalKey` ties a
 * button to its status, so list and map must use the same key.
 */
import { ChangeDetectionStrategy, Component, OnInit, inject, input, output, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { IngenicoTerminal } from '../../core/settings/payment-terminals';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { baseUrl, terminalKey } from './bridge-address';
import { BridgeDevice, deviceOf } from './device-check';
import { IngenicoService } from './ingenico.service';

/** Its text. */
type Status = 'STATUS_BUSY' | 'STATUS_UNREACHABLE' | 'STATUS_MISSING';

/** Asks on which terminal a guest pays, and shows which of them are at work or out of reach: that stops nobody. */
@Component({
  selector: 'app-ingenico-terminal-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ArrowKeysDirective, CloseButtonComponent, TranslatePipe, WindowComponent, WindowHeaderComponent],
  template: `
    <app-window
      width="30rem"
      [label]="'ORDERS_V2.PAVO_TERMINAL_MODAL.TITLE' | translate"
      (closed)="closed.emit()"
    >
      <app-window-header [title]="'ORDERS_V2.PAVO_TERMINAL_MODAL.TITLE' | translate">
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <div class="terminals" appArrowKeys>
        @for (terminal of terminals(); track keyOf(terminal)) {
          <button
            type="button"
            class="choice"
            [attr.aria-pressed]="selected() === terminal"
            (click)="selected.set(terminal)"
          >
            <span class="name">{{ terminal.name || terminal.ip }}</span>
            <span class="place">{{ terminal.ip }}{{ terminal.device ? ' · ' + terminal.device : '' }}</span>
            @if (statuses().get(keyOf(terminal)); as status) {
              <span class="status" [class.busy]="status === 'STATUS_BUSY'">
                {{ 'ORDERS_V2.INGENICO.' + status | translate }}
              </span>
            }
          </button>
        }
      </div>
      <footer>
        <button type="button" class="btn btn-large btn-quiet" (click)="closed.emit()">
          {{ 'ORDERS_V2.PAVO_TERMINAL_MODAL.CANCEL' | translate }}
        </button>
        <button type="button" class="btn btn-large btn-primary" (click)="confirm()">
          {{ 'COMMON.SELECT' | translate }}
        </button>
      </footer>
    </app-window>
  `,
  styleUrls: ['../payment-modal/choices.css', './ingenico-terminal-modal.component.css'],
})
export class IngenicoTerminalModalComponent implements OnInit {
  private readonly ingenico = inject(IngenicoService);

  readonly terminals = input.required<readonly IngenicoTerminal[]>();
  readonly confirmed = output<IngenicoTerminal>();
  readonly closed = output<void>();

  /**
   * A template reaches only members of its class, hence this field for an imported function.
   */
  protected readonly keyOf = terminalKey;
  protected readonly selected = signal<IngenicoTerminal | null>(null);
  /**
   * Replaced as a whole, since changing the map in place would not notify the signal and the view
   * would stay as it was.
   */
  protected readonly statuses = signal<ReadonlyMap<string, Status>>(new Map());

  /**
   * The required input cannot be read in the constructor yet. The statuses are not awaited, so a
   * slow bridge does not hold up the choice.
   */
  ngOnInit(): void {
    this.selected.set(this.terminals()[0] ?? null);
    void this.loadStatuses();
  }

  /**
   * With an empty list nothing is selected and nothing is emitted.
   */
  protected confirm(): void {
    const terminal = this.selected();
    if (terminal) this.confirmed.emit(terminal);
  }

  /** Each bridge is asked once for all of its devices. */
  private async loadStatuses(): Promise<void> {
    // Three terminals of which two share an address make two requests, not three.
    const bridges = Map.groupBy(this.terminals(), ({ ip }) => baseUrl(ip));
    const found = await Promise.all(
      [...bridges].map(async ([address, terminals]) => {
        // The failure becomes a value, because one rejection would make `Promise.all` drop the
        // answers of the other bridges too.
        const devices = await this.ingenico
          .devices(address, 3_000)
          .catch(() => 'STATUS_UNREACHABLE' as const);
        return terminals.map((terminal) => [terminalKey(terminal), statusOf(terminal, devices)] as const);
      }),
    );
    // Terminals with nothing to report are left out, and the template shows no status for them.
    this.statuses.set(new Map(found.flat().filter((entry): entry is [string, Status] => entry[1] !== null)));
  }
}

/**
 * Null means nothing to say: the device is idle, the bridge gave no list, or the terminal names no
 * device that could be missing. An empty list is still an answer, so a terminal with a device name
 * gets 'STATUS_MISSING', while one whose name is only blanks gets null.
 */
function statusOf(
  terminal: IngenicoTerminal,
  devices: readonly BridgeDevice[] | 'STATUS_UNREACHABLE' | null,
): Status | null {
  if (devices === 'STATUS_UNREACHABLE') return devices;
  const device = devices && deviceOf(terminal, devices);
  if (device) return device.isBusy ? 'STATUS_BUSY' : null;
  return devices && terminal.device?.trim() ? 'STATUS_MISSING' : null;
}
