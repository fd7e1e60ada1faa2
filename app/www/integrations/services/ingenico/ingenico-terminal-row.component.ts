/*
 * Shows one device and tests it with testDevice(), either on a click or at once when the row is
 * new. The outcome lives in a signal of this row, from which the status and the details are drawn,
 * so it is gone when the row is. Choosing and removing are merely reported to the parent, which
 * owns the list and the choice.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import { IngenicoService } from '../../../checkout/ingenico/ingenico.service';
import { TranslatePipe } from '../../../core/languages/translations';
import { IngenicoTerminal } from '../../../core/settings/payment-terminals';
import { TerminalRowComponent, TerminalStatus } from '../terminals/terminal-row.component';
import { DeviceTest, testDevice } from './device-test';

/** An Ingenico device, how it answers, and whether this till always uses it. */
@Component({
  selector: 'app-ingenico-terminal-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TerminalRowComponent, TranslatePipe],
  template: `
    <app-terminal-row
      [name]="terminal().name || terminal().ip"
      [facts]="facts()"
      [status]="status()"
      [isBusy]="isTesting()"
      (removed)="removed.emit()"
    >
      @if (isChosen()) {
        <span class="tag">{{ 'SETTINGS.INGENICO_PAGE.TABLET_ONLY_ON' | translate }}</span>
      }
      <button type="button" class="btn" [disabled]="isTesting()" (click)="test()">
        {{ 'SETTINGS.INGENICO_PAGE.TEST' | translate }}
      </button>
      <div more class="flex flex-col items-start gap-3">
        @if (result(); as result) {
          <div role="status">
            <p [class]="result.isGood ? 'text-success font-semibold' : 'field-error'">
              {{ 'SETTINGS.INGENICO_PAGE.' + result.text | translate: result.params }}
            </p>
            <p class="mt-2 flex flex-wrap gap-2 empty:hidden">
              @for (rate of result.rates; track $index) {
                <span class="tag">{{ rate }}</span>
              }
            </p>
          </div>
        }
        <button
          type="button"
          class="chip"
          [attr.aria-pressed]="isChosen()"
          [title]="'SETTINGS.INGENICO_PAGE.TABLET_ONLY_HINT' | translate"
          (click)="chosen.emit()"
        >
          {{ 'SETTINGS.INGENICO_PAGE.TABLET_ONLY' | translate }}
        </button>
      </div>
    </app-terminal-row>
  `,
  host: { class: 'block' },
})
export class IngenicoTerminalRowComponent {
  private readonly ingenico = inject(IngenicoService);

  readonly terminal = input.required<IngenicoTerminal>();
  /** It was added just now, and is tested at once. */
  readonly isNew = input(false);
  /** This till sends to no other device. */
  readonly isChosen = input(false);
  readonly chosen = output<void>();
  readonly removed = output<void>();

  protected readonly isTesting = signal(false);
  protected readonly result = signal<DeviceTest | null>(null);
  protected readonly facts = computed(() => {
    const { ip, device } = this.terminal();
    return device ? `${ip} · ${device}` : ip;
  });
  /**
   * Null stands for a test that has not been run and also for one under way, because test() clears
   * the result first; a running test therefore shows as untested.
   */
  protected readonly status = computed<TerminalStatus>(() => {
    const result = this.result();
    if (!result) return { text: 'SETTINGS.INGENICO_PAGE.STATUS_UNTESTED', tone: '' };
    return result.isGood
      ? { text: 'SETTINGS.INGENICO_PAGE.STATUS_OK', tone: 'good' }
      : { text: 'SETTINGS.INGENICO_PAGE.STATUS_FAIL', tone: 'bad' };
  });

  constructor() {
    // An effect runs after the inputs have been set, whereas reading the required terminal input
    // in the constructor itself would throw. test() reads the terminal before its first await, so
    // without untracked() the effect would depend on it and a new row would be tested again
    // whenever its terminal changed.
    effect(() => {
      if (this.isNew()) untracked(() => void this.test());
    });
  }

  protected async test(): Promise<void> {
    // Cleared first so that the outcome of the last test does not stand beside a running one.
    this.result.set(null);
    this.isTesting.set(true);
    // testDevice() turns a failed ping or tax request into a result, so the line that ends the
    // busy state is reached in those cases too.
    this.result.set(await testDevice(this.ingenico, this.terminal()));
    this.isTesting.set(false);
  }
}
