/*
 * Offers the VAT exemptions and the guest's card, and writes each choice straight into the shared
 * draft. Which choice is pressed is read back from the draft; only the progress and the error of a
 * scan are kept here. The card's button needs a subject that can redeem codes, and its levels and
 * code field appear once the draft is set to a code. Typing and scanning fill the same code, so
 * the draft need not know which way it came.
 */
import { ChangeDetectionStrategy, Component, inject, input, output, signal } from '@angular/core';
import { ExemptionType } from '../../checks/discount';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LineIconName } from '../../shell/drawings/line-icons';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { CardReaderService, SCAN_CANCELLED } from '../../shell/scanner/card-reader.service';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { DiscountDraft } from './discount-draft';

/**
 * The type does three jobs: it goes to the draft, picks the amount from the draft's exempted sums
 * and, in capitals, forms the translation keys. A new entry needs all three.
 */
const EXEMPTIONS: { type: ExemptionType; icon: LineIconName }[] = [
  { type: 'diplomatik', icon: 'flag' },
  { type: 'tevkifat', icon: 'half' },
];

/** Who pays no VAT, or half of it, and whose card gives a discount elsewhere. One of them at most. */
@Component({
  selector: 'app-special-discount',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, ArrowKeysDirective, LineIconComponent, TextFieldComponent, TranslatePipe],
  template: `
    @for (each of exemptions; track each.type) {
      @let isChosen = draft().exemption() === each.type;
      <button
        type="button"
        class="choice"
        [attr.aria-pressed]="isChosen"
        (click)="draft().toggleExemption(each.type)"
      >
        <app-line-icon [name]="each.icon" />
        <span class="words">
          <b>{{ 'ORDERS_V2.DISCOUNT.' + each.type.toUpperCase() | translate }}</b>
          <span>{{ 'ORDERS_V2.DISCOUNT.' + each.type.toUpperCase() + '_DESC' | translate }}</span>
        </span>
        <b class="figures">−{{ draft().exempted()[each.type] | appCurrency }}</b>
        <app-line-icon name="check" [class.invisible]="!isChosen" />
      </button>
      @if (isChosen && !draft().value()) {
        <button type="button" class="btn btn-quiet self-start" (click)="addRate.emit()">
          <app-line-icon name="plus" />
          {{ 'ORDERS_V2.DISCOUNT.ADD_RATE' | translate }}
        </button>
      }
    }
    @if (draft().subject.redeem) {
      <button
        type="button"
        class="choice"
        [attr.aria-pressed]="draft().isCode()"
        (click)="draft().toggleCode()"
      >
        <app-line-icon name="qr" />
        <span class="words">
          <b>{{ 'ORDERS_V2.DISCOUNT.REZTORAN' | translate }}</b>
          <span>{{ 'ORDERS_V2.DISCOUNT.REZTORAN_DESC' | translate }}</span>
        </span>
        <app-line-icon name="check" [class.invisible]="!draft().isCode()" />
      </button>
    }
    @if (draft().isCode()) {
      <div class="card">
        <p id="reztoran-level" class="field-label">{{ 'ORDERS_V2.DISCOUNT.REZTORAN_LEVEL' | translate }}</p>
        <div class="levels" role="group" aria-labelledby="reztoran-level" appArrowKeys>
          @for (level of draft().levels(); track level._id) {
            <button
              type="button"
              class="chip"
              [attr.aria-pressed]="draft().level() === level._id"
              (click)="draft().level.set(level._id)"
            >
              {{ level.name }}
              @if (level.percent) {
                <span class="figures">%{{ level.percent }}</span>
              }
            </button>
          } @empty {
            <p>{{ 'ORDERS_V2.DISCOUNT.REZTORAN_NO_REASONS' | translate }}</p>
          }
        </div>
        <div class="code">
          <app-text-field
            [label]="'ORDERS_V2.DISCOUNT.REZTORAN_CODE' | translate"
            [placeholder]="'ORDERS_V2.DISCOUNT.REZTORAN_CODE_PLACEHOLDER' | translate"
            [isInvalid]="!!scanError()"
            [(value)]="draft().code"
          />
          <button
            type="button"
            class="btn btn-icon"
            [disabled]="isScanning() || !reader.isAvailable"
            [attr.aria-label]="'ORDERS_V2.DISCOUNT.QR_SCAN' | translate"
            [title]="reader.unavailableReason || ('ORDERS_V2.DISCOUNT.QR_SCAN' | translate)"
            (click)="scan()"
          >
            @if (isScanning()) {
              <span class="spinner"></span>
            } @else {
              <app-line-icon name="qr" />
            }
          </button>
        </div>
        @if (scanError(); as error) {
          <p class="field-error" role="alert">{{ error }}</p>
        } @else if (reader.unavailableReason) {
          <p class="text-muted">{{ reader.unavailableReason }}</p>
        }
        <p class="text-muted">{{ 'ORDERS_V2.DISCOUNT.REZTORAN_NOTE' | translate }}</p>
      </div>
    }
  `,
  styleUrls: ['./choices.css', './special-discount.component.css'],
})
export class SpecialDiscountComponent {
  /**
   * For the text that the class itself puts together; the template translates through the pipe.
   */
  private readonly translations = inject(Translations);

  /**
   * Shared with the parent. The text field is bound both ways to its code, and a level is set on
   * it directly, so changes are there at once without an output.
   */
  readonly draft = input.required<DiscountDraft>();
  /** The guest gets a discount as well. */
  readonly addRate = output<void>();

  protected readonly exemptions = EXEMPTIONS;
  /**
   * Where it is not available the scan button is disabled, and its reason stands below the field
   * unless an error of a scan does. The code can still be typed.
   */
  protected readonly reader = inject(CardReaderService);
  /**
   * Disables the button while a scan runs, so that a second one cannot be started from here.
   */
  protected readonly isScanning = signal(false);
  /**
   * Empty means no error. Any other text also marks the code field as invalid, and stays until the
   * next scan begins.
   */
  protected readonly scanError = signal('');

  /** What the guest shows takes the place of what was typed. */
  protected async scan(): Promise<void> {
    this.isScanning.set(true);
    // Otherwise the message of the last attempt would stand there during the new one.
    this.scanError.set('');
    try {
      // The draft is looked up before the wait, so the result goes to the one that was there when
      // the scan began. If the reader fails, nothing is set and the typed code stays.
      this.draft().code.set(await this.reader.scanQr());
    } catch (error) {
      // The cast only satisfies the compiler. An error without a message leads to the general
      // words below.
      const { message } = error as Error;
      // Somebody who cancels knows it, so that shows no error; an empty message is replaced, as it
      // would count as no error at all.
      if (message !== SCAN_CANCELLED)
        this.scanError.set(message || this.translations.text('ORDERS_V2.DISCOUNT_MODAL_HC.QR_READ_FAILED'));
    } finally {
      // Runs after success, failure and cancelling alike; without it the spinner would stay and
      // the button remain disabled.
      this.isScanning.set(false);
    }
  }
}
