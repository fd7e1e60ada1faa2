/*
 * Lets the owner type or pick the welcome discount, as a percentage or a price, and hands it to
 * the programme to save. What was saved is read once when the window opens; after that `type` and
 * `text` hold the entry, and the buttons and the field both write to `text`. The entry stays text
 * until `save` makes a number of it, and the programme then checks its range.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output, signal } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppPercentPipe } from '../../core/formats/app-percent.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { formatKeypadAmount } from '../../shell/keypad/keypad-text';
import { TypedUnitComponent } from '../../shell/keypad/typed-unit.component';
import { FormWindowComponent } from '../../shell/settings/form-window.component';
import { LoyaltyProgramme } from './loyalty-programme';
import { DiscountType, LoyaltyWelcome } from './programme';

const QUICK = { percent: [5, 10, 15, 20], price: [25, 50, 100, 150] } as const;
const PROPOSED = { percent: 10, price: 50 } as const;

/** Asks how much a new guest gets off the first bill. */
@Component({
  selector: 'app-welcome-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, AppPercentPipe, FormWindowComponent, TranslatePipe, TypedUnitComponent],
  template: `
    <app-form-window
      confirm="SETTINGS.LOYALTY.SAVE"
      [title]="'SETTINGS.LOYALTY.WELCOME.TITLE' | translate"
      [note]="'SETTINGS.LOYALTY.PAGE.' + type().toUpperCase() + '_HINT' | translate"
      [save]="save"
      [unchanged]="isUnchanged()"
      (closed)="closed.emit()"
    >
      <div class="segments w-full" role="group">
        @for (one of types; track one) {
          <button type="button" class="flex-1" [attr.aria-pressed]="one === type()" (click)="choose(one)">
            {{ 'SETTINGS.LOYALTY.PAGE.' + one.toUpperCase() | translate }}
          </button>
        }
      </div>
      <label class="field">
        <span class="field-label">
          {{
            (type() === 'percent'
              ? 'SETTINGS.LOYALTY.WELCOME.AMOUNT_PERCENT'
              : 'SETTINGS.LOYALTY.WELCOME.AMOUNT_PRICE'
            ) | translate
          }}
        </span>
        <span class="input figures flex min-h-14 items-center gap-2 text-2xl font-semibold">
          <app-typed-unit [percent]="type() === 'percent'">
            <input
              #field
              class="min-w-0 flex-1 bg-transparent outline-none"
              data-autofocus
              inputmode="numeric"
              autocomplete="off"
              [value]="text()"
              (input)="text.set(field.value)"
            />
          </app-typed-unit>
        </span>
      </label>
      <div class="grid grid-cols-4 gap-2">
        @for (amount of quick(); track amount) {
          <button
            type="button"
            class="btn figures px-1"
            [class.btn-tint]="text() === '' + amount"
            [attr.aria-pressed]="text() === '' + amount"
            (click)="text.set('' + amount)"
          >
            {{ type() === 'percent' ? (amount | appPercent) : (amount | appCurrency: '1.0-0') }}
          </button>
        }
      </div>
    </app-form-window>
  `,
})
export class WelcomeWindowComponent {
  private readonly programme = inject(LoyaltyProgramme);
  readonly closed = output<void>();

  /**
   * A snapshot, not a signal: settings that change while the window is open don't overwrite what
   * is being typed. The fields below start from it, so it has to stay above them and below
   * `programme`.
   */
  private readonly saved: LoyaltyWelcome | undefined = this.programme.settings()?.welcome;
  protected readonly types: readonly DiscountType[] = ['percent', 'price'];
  protected readonly type = signal<DiscountType>(this.saved?.discount_type ?? 'percent');
  /**
   * An amount of 0 gives an empty field instead of a "0" that would have to be deleted first.
   */
  protected readonly text = signal(String(this.saved?.amount || ''));
  /**
   * The inner `saved` flag counts too: as long as no amount was ever saved, the entry is never
   * "unchanged", even if it equals the amount in the settings.
   */
  protected readonly isUnchanged = computed(
    () =>
      !!this.saved?.saved &&
      this.saved.discount_type === this.type() &&
      this.text().trim() === formatKeypadAmount(this.saved.amount),
  );
  protected readonly quick = computed(() => QUICK[this.type()]);

  protected choose(type: DiscountType): void {
    // A tap on the type already chosen must not replace the typed amount.
    if (type === this.type()) return;
    this.type.set(type);
    // False when the other type was saved, so the proposal steps in. With 15 percent saved,
    // choosing price puts in 50, and going back to percent brings 15 again. A saved amount of 0
    // also gives way to the proposal.
    const amount = this.saved?.discount_type === type && this.saved.amount;
    this.text.set(formatKeypadAmount(amount || PROPOSED[type]));
  }

  /**
   * An arrow function in a field, because the template passes it on as a value and `this` has to
   * survive that.
   */
  protected readonly save = (): Promise<boolean> => {
    const text = this.text().trim();
    // Only plain digits become a number. `Number` alone would read an empty field as 0 and "1e2"
    // as 100; here both give `NaN`, like "12.5", and `saveWelcome` answers with its error toast
    // and false. "0" passes this test but is refused there, as amounts start at 1.
    return this.programme.saveWelcome(/^\d+$/.test(text) ? Number(text) : NaN, this.type());
  };
}
