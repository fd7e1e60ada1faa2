/*
 * Shows a window with the amount to pay while one campus code is read, and starts that reading as
 * soon as it appears. The panel holds no state of its own: step, error and openness are signals of
 * the scan it is given, and its buttons only call back into that scan. A failed reading leaves the
 * window up with the reason and a button to try again; a booked one closes it.
 */
import { ChangeDetectionStrategy, Component, OnInit, effect, input, output } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { KampoScan } from './kampo-scan';

/** Reads one code of a campus, and says why it does not count. */
@Component({
  selector: 'app-kampo-scan-panel',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    CloseButtonComponent,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    @let isReading = scan().kampoStep() === 'reading';
    <app-window
      width="27.5rem"
      persistent
      [label]="'ORDERS_PAVO.KAMPO.TITLE' | translate"
      (closed)="scan().close()"
    >
      <app-window-header [title]="'ORDERS_PAVO.KAMPO.TITLE' | translate" [centered]="false" [divider]="false">
        @if (!isReading) {
          <app-close-button end (closed)="scan().close()" />
        }
      </app-window-header>
      <div class="work">
        <p class="amount">
          <span>{{ 'ORDERS_PAVO.KAMPO.AMOUNT' | translate }}</span>
          <b class="figures">{{ scan().desk.amount | appCurrency }}</b>
        </p>
        @if (scan().kampoError(); as error) {
          <div class="notice" [class.wrong]="!scan().kampoErrorIsWarning()" role="alert">
            @if (error.fullName || error.title; as title) {
              <b>{{ title | translate }}</b>
            }
            <p>{{ error.message | translate }}</p>
          </div>
        }
        @if (isReading) {
          <p class="busy" role="status">
            <span class="spinner"></span>
            {{ 'ORDERS_PAVO.KAMPO.READING' | translate }}
          </p>
        } @else {
          @if (scan().kampoErrorIsWarning()) {
            <p class="text-muted">{{ 'ORDERS_PAVO.KAMPO.SCAN_HINT' | translate }}</p>
          }
          <button type="button" class="btn btn-large btn-primary" (click)="scan().kampoScanAndVerify()">
            <app-line-icon name="qr" />
            {{ 'ORDERS_PAVO.KAMPO.SCAN_RETRY' | translate }}
          </button>
        }
      </div>
    </app-window>
  `,
  styles: `
    .work {
      display: grid;
      gap: 1rem;
      padding: 0 1rem 1rem;
      overflow-y: auto;
    }

    .amount {
      display: flex;
      align-items: baseline;
      justify-content: space-between;
      gap: 1rem;

      > b {
        font-size: 1.5rem;
      }
    }

    .notice {
      padding: 0.75rem 1rem;
      border-radius: calc(var(--radius-field) * 0.75);
      background: var(--color-warning);
      color: var(--color-warning-content);

      &.wrong {
        background: var(--color-error);
        color: var(--color-error-content);
      }
    }

    .busy {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 0.75rem;
      min-height: 3.5rem;
    }
  `,
})
export class KampoScanPanelComponent implements OnInit {
  /**
   * Nothing in KampoScan sets isOpen back to true, so a new opening needs a new scan.
   */
  readonly scan = input.required<KampoScan>();
  /**
   * Carries no result: the outcome stays on the scan, 'kept' unless the desk has taken the code.
   */
  readonly closed = output<void>();

  /**
   * An effect needs an injection context, which the constructor gives. Its body runs later, when
   * the required input is bound.
   */
  constructor() {
    effect(() => {
      // Follows the signal and not the click, because close() does nothing during a reading:
      // isOpen stays true and nothing is emitted. After a success, or when end() is called, the
      // same line reports it without any click.
      if (!this.scan().isOpen()) this.closed.emit();
    });
  }

  /**
   * The earliest hook in which a required input can be read; in the constructor itself scan()
   * would throw.
   */
  ngOnInit(): void {
    void this.scan().kampoScanAndVerify();
  }
}
