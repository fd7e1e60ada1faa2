/*
 * Takes a description, an optional name and an amount, and has ReportsService write them down as
 * an expense. Typing fills signals, from which the parsed amount and the permission to submit are
 * computed. While a submission runs, the fields and the ways to close are locked. Success emits
 * the saved expense and then the wish to close; failure keeps the window open with a message and
 * the typed text.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output, signal } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { typedAmount } from '../../core/formats/typed-amount';
import { TranslatePipe } from '../../core/languages/translations';
import { StillUnknown } from '../../core/requests/wait-for-write';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { Gider } from '../report-records';
import { ReportsService } from '../reports.service';

/** Writes down money that was paid out of the till. */
@Component({
  selector: 'app-add-gider-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    BusyButtonComponent,
    CloseButtonComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    @let title = 'REPORTS.PAGE.ADD_EXPENSE' | translate;
    <app-window width="26rem" [label]="title" [persistent]="isSubmitting()" (closed)="closed.emit()">
      <app-window-header [title]="'REPORTS.ADD_GIDER_MODAL.NEW_RECORD' | translate" [divider]="false">
        <app-close-button end [disabled]="isSubmitting()" (closed)="closed.emit()" />
      </app-window-header>
      <div class="flex items-center justify-between gap-4 px-4">
        <span class="figures text-4xl font-bold" [class.text-muted]="fiyat() <= 0">
          {{ fiyat() > 0 ? (fiyat() | appCurrency) : '—' }}
        </span>
        <span class="tag text-(--color-error-text)">{{ 'REPORTS.ADD_GIDER_MODAL.EXPENSE' | translate }}</span>
      </div>
      <form class="p-4" novalidate (submit)="submit($event)">
        <fieldset class="flex flex-col gap-5" [disabled]="isSubmitting()">
          <label class="field">
            <span class="field-label">{{ 'REPORTS.ADD_GIDER_MODAL.DESCRIPTION' | translate }}</span>
            <textarea
              #descriptionField
              class="input"
              rows="3"
              data-autofocus
              [placeholder]="'REPORTS.ADD_GIDER_MODAL.DESCRIPTION_PLACEHOLDER' | translate"
              (input)="aciklama.set(descriptionField.value)"
            ></textarea>
          </label>
          <label class="field">
            <span class="field-label">
              {{ 'REPORTS.ADD_GIDER_MODAL.REASON' | translate }}
              <span class="text-muted font-normal">{{ 'REPORTS.ADD_GIDER_MODAL.OPTIONAL' | translate }}</span>
            </span>
            <input
              #nameField
              class="input"
              autocomplete="off"
              [placeholder]="'REPORTS.ADD_GIDER_MODAL.REASON_PLACEHOLDER' | translate"
              (input)="giderAdi.set(nameField.value)"
            />
          </label>
          <label class="field">
            <span class="field-label">
              {{ 'REPORTS.ADD_GIDER_MODAL.AMOUNT' | translate }} ({{ currency() }})
            </span>
            <input
              #amountField
              class="input figures"
              inputmode="decimal"
              autocomplete="off"
              placeholder="0.00"
              (input)="typed.set(amountField.value)"
            />
          </label>
          @if (failure(); as failure) {
            <p class="field-error" role="alert">{{ 'REPORTS.ADD_GIDER_MODAL.' + failure | translate }}</p>
          }
        </fieldset>
        <div class="mt-5 flex gap-2">
          <button type="button" class="btn btn-large" [disabled]="isSubmitting()" (click)="closed.emit()">
            {{ 'REPORTS.ADD_GIDER_MODAL.CANCEL' | translate }}
          </button>
          <app-busy-button class="flex-1" [busy]="isSubmitting()" [disabled]="!canSubmit()">
            {{ 'REPORTS.ADD_GIDER_MODAL.SUBMIT' | translate }}
          </app-busy-button>
        </div>
      </form>
    </app-window>
  `,
})
export class ExpenseWindowComponent {
  private readonly reports = inject(ReportsService);
  protected readonly currency = inject(CurrencyStateService).currency;

  readonly confirmed = output<Gider>();
  readonly closed = output<void>();

  /**
   * The template writes the three typed values into these signals but doesn't bind them back to
   * the fields, so what the user typed stays exactly as it was, spaces included.
   */
  protected readonly aciklama = signal('');
  protected readonly giderAdi = signal('');
  protected readonly typed = signal('');
  protected readonly isSubmitting = signal(false);
  /**
   * The values are the ends of translation keys that the template appends to
   * 'REPORTS.ADD_GIDER_MODAL.', so renaming one means renaming its key too.
   */
  protected readonly failure = signal<'ADD_FAILED' | 'ADD_UNKNOWN' | null>(null);
  /**
   * Text that gives no amount counts as 0, which shows a dash and blocks submitting. "12,5" gives
   * 12.5.
   */
  protected readonly fiyat = computed(() => typedAmount(this.typed()) ?? 0);
  /**
   * A description of nothing but spaces doesn't count. The name in `giderAdi` is left out here
   * because it is optional.
   */
  protected readonly canSubmit = computed(() => !!this.aciklama().trim() && this.fiyat() > 0);

  protected async submit(event: Event): Promise<void> {
    // Keeps the browser from sending the form itself, which would load the page anew.
    event.preventDefault();
    // Guards the handler as well as the button, as a submit event can come by another way.
    // `isSubmitting` is set before the first await, so a second event during the request ends here
    // and no second expense is posted.
    if (!this.canSubmit() || this.isSubmitting()) return;
    this.isSubmitting.set(true);
    // Takes away the message of an earlier attempt while the new one runs.
    this.failure.set(null);
    try {
      const saved = await this.reports.addGider(this.giderAdi().trim(), this.aciklama().trim(), this.fiyat());
      // The expense goes out before the wish to close, so whoever opened the window has its result
      // by the time the window goes.
      this.confirmed.emit(saved);
      this.closed.emit();
    } catch (error) {
      // `StillUnknown` means that nobody could tell whether the expense was written, so the user
      // must hear something other than a plain failure: entering it again might write it twice.
      this.failure.set(error instanceof StillUnknown ? 'ADD_UNKNOWN' : 'ADD_FAILED');
    } finally {
      // Runs after success and failure alike; without it a failed attempt would leave the fields
      // disabled and the window impossible to close.
      this.isSubmitting.set(false);
    }
  }
}
