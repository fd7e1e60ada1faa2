/*
 * Lets a person enter a discount by tab, preset or keypad, and pick a reason beside it. What is
 * entered goes straight into the shared draft through its own methods, and the template shows what
 * the draft then says, so no value is kept here. The outputs ask the parent to open something else
 * or to go on. While a guest's code is chosen the keypad is disabled and no tab or preset looks
 * pressed, though the tabs and presets can still be clicked.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppPercentPipe } from '../../core/formats/app-percent.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { groupThousands } from '../../shell/keypad/keypad-text';
import { NumKeypadComponent } from '../../shell/keypad/num-keypad.component';
import { TypedUnitComponent } from '../../shell/keypad/typed-unit.component';
import { LayoutService } from '../../shell/layout/layout.service';
import { DiscountDraft, VALUE_MODES, ValueMode } from './discount-draft';

/**
 * The tab's name and the label above the figure, for each mode. The Record type makes the compiler
 * ask for an entry when a mode is added.
 */
const MODES: Record<ValueMode, { name: string; label: string }> = {
  percent: { name: 'ORDERS_V2.DISCOUNT.MODE_PERCENT', label: 'ORDERS_V2.DISCOUNT.PERCENT_LABEL' },
  amount: { name: 'ORDERS_V2.DISCOUNT.MODE_AMOUNT', label: 'ORDERS_V2.DISCOUNT.AMOUNT_LABEL' },
  new_total: { name: 'ORDERS_V2.DISCOUNT.MODE_NEW_TOTAL', label: 'ORDERS_V2.DISCOUNT.NEW_TOTAL' },
};

/** As many as stand beside the keypad. */
const MOST_REASONS = 6;

/** How much: as a percentage, as money off, or as what the guest shall pay; and why, where there is room. */
@Component({
  selector: 'app-discount-value',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppPercentPipe,
    AppCurrencyPipe,
    ArrowKeysDirective,
    LineIconComponent,
    NumKeypadComponent,
    TranslatePipe,
    TypedUnitComponent,
  ],
  template: `
    <div class="entry">
      <div class="segments" role="tablist" appArrowKeys>
        @for (mode of modes; track mode) {
          <button
            type="button"
            role="tab"
            [attr.aria-selected]="!draft().isCode() && draft().mode() === mode"
            (click)="draft().setMode(mode)"
          >
            {{ names[mode].name | translate }}
          </button>
        }
      </div>
      <p class="value" [class.off]="draft().isCode()">
        <span class="about">
          {{ names[draft().mode()].label | translate }}
          @if (draft().mode() === 'new_total') {
            <small>{{ 'ORDERS_V2.DISCOUNT.NEW_TOTAL_HINT' | translate }}</small>
          } @else if (draft().cost().discount; as discount) {
            <small class="figures">−{{ discount | appCurrency }}</small>
          }
        </span>
        <output class="figures" [class.empty]="!draft().valueText()" [style.--digits]="typed().length + 1">
          <app-typed-unit [percent]="draft().mode() === 'percent'">{{ typed() }}</app-typed-unit>
        </output>
      </p>
      @if (draft().mode() === 'percent') {
        <div class="presets" appArrowKeys>
          @for (percent of presets; track percent) {
            <button
              type="button"
              class="btn btn-large"
              [attr.aria-pressed]="!draft().isCode() && draft().value() === percent"
              (click)="draft().setPercent(percent)"
            >
              {{ percent | appPercent }}
            </button>
          }
        </div>
      }
      @if (draft().subject.canExempt) {
        <button type="button" class="special" (click)="special.emit()">
          <app-line-icon [name]="icon()" />
          <span>
            {{ 'ORDERS_V2.DISCOUNT.SPECIAL' | translate }}
            <small>
              @if (draft().isCode()) {
                {{ 'ORDERS_V2.DISCOUNT.REZTORAN' | translate }}
              } @else if (draft().exemption(); as exemption) {
                {{ 'ORDERS_V2.DISCOUNT.' + exemption.toUpperCase() | translate }},
                <span class="figures">−{{ draft().exempted()[exemption] | appCurrency }}</span>
              } @else {
                {{
                  (draft().subject.redeem
                    ? 'ORDERS_V2.DISCOUNT.SPECIAL_HINT'
                    : 'ORDERS_V2.DISCOUNT.SPECIAL_HINT_NO_REZTORAN'
                  ) | translate
                }}
              }
            </small>
          </span>
          <app-line-icon class="size-5" name="forward" />
        </button>
      }
      @if (!isSheet() && draft().reasons().length) {
        <div class="reasons" role="group" aria-labelledby="discount-reason" appArrowKeys>
          <h3 id="discount-reason">{{ 'ORDERS_V2.DISCOUNT.REASON_TITLE' | translate }}</h3>
          <button type="button" class="btn btn-quiet" (click)="more.emit()">
            {{
              (draft().reasons().length > MOST
                ? 'ORDERS_V2.DISCOUNT.CHOOSE_REASON'
                : 'ORDERS_V2.DISCOUNT.NOTE_ADD'
              ) | translate
            }}
          </button>
          @for (reason of likely(); track reason) {
            <button
              type="button"
              class="choice"
              [attr.aria-pressed]="reason === draft().reason().preset"
              (click)="draft().choosePreset(reason)"
            >
              <span>{{ reason }}</span>
            </button>
          }
        </div>
      }
    </div>
    <app-num-keypad
      [disabled]="draft().isCode()"
      [tall]="!isSheet()"
      [typed]="[draft().valueText, draft().isFresh]"
      (key)="draft().press($event)"
      (entered)="entered.emit()"
    />
  `,
  styleUrls: ['./choices.css', './discount-value.component.css'],
})
export class DiscountValueComponent {
  /**
   * On a sheet the reasons are left out and the keypad is not tall.
   */
  protected readonly isSheet = inject(LayoutService).isSheet;

  /**
   * Written to as well as read: mode, value and reason change in this very object, which is why
   * there is no output for them.
   */
  readonly draft = input.required<DiscountDraft>();
  /**
   * Changes nothing in the draft. Its button needs a subject that can be exempt; being able to
   * redeem codes is not enough to show it.
   */
  readonly special = output<void>();
  /** None of the likely reasons will do. */
  readonly more = output<void>();
  /**
   * Passes on the keypad's own event; whether the value will do is not checked here.
   */
  readonly entered = output<void>();

  protected readonly modes = VALUE_MODES;
  /**
   * A template reaches only members of its class, so the constant is handed on.
   */
  protected readonly names = MODES;
  /**
   * Whole percents, not fractions. A button looks pressed whenever the draft's value equals it, so
   * a 10 from the keypad marks it just as a click does.
   */
  protected readonly presets = [5, 10, 20, 50];
  /**
   * Only the display falls back to 0. The empty style looks at the draft's own text, so a 0 that
   * was typed can be told from no entry.
   */
  protected readonly typed = computed(() => groupThousands(this.draft().valueText()) || '0');
  /**
   * Decides the words on the button: with six reasons all are in sight and it offers a note, with
   * seven it offers to choose a reason.
   */
  protected readonly MOST = MOST_REASONS;
  /** The chosen one stays in sight. */
  protected readonly likely = computed(() => {
    const reasons = this.draft().reasons();
    // A copy, so the draft's own list stays as it is; with fewer than six reasons it simply holds
    // them all.
    const first = reasons.slice(0, MOST_REASONS);
    const { preset } = this.draft().reason();
    // A preset that is not among the reasons, such as an empty one, must not become a button.
    const isHidden = reasons.includes(preset) && !first.includes(preset);
    // The chosen reason takes the last place, so the number of buttons stays the same. With
    // reasons A to H and G chosen, A to F become A to E and G; F is then found only through the
    // other button.
    return isHidden ? [...first.slice(0, -1), preset] : first;
  });
  protected readonly icon = computed(() => {
    // Asked first, in the same order as the words on the button, so that icon and words match.
    if (this.draft().isCode()) return 'qr';
    // The flag also stands for no exemption at all.
    return this.draft().exemption() === 'tevkifat' ? 'half' : 'flag';
  });
}
