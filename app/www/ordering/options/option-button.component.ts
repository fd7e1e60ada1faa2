import { ChangeDetectionStrategy, Component, booleanAttribute, input, output } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';

/** One thing to choose. A round mark stands for one of several, a square one for as many as one likes. */
@Component({
  selector: 'app-option-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, LineIconComponent, TranslatePipe],
  template: `
    <button
      type="button"
      [attr.role]="single() ? 'radio' : 'checkbox'"
      [attr.aria-checked]="chosen()"
      [attr.data-autofocus]="focused() || null"
      [disabled]="disabled()"
      (click)="picked.emit()"
    >
      <span class="words">
        <span class="name">{{ name() }}</span>
        @if (free()) {
          <span class="price">{{ 'MENU.ILAVE_FREE' | translate }}</span>
        } @else if (price()) {
          <span class="price figures"
            >{{ !whole() && price()! > 0 ? '+' : '' }}{{ price() | appCurrency }}</span
          >
        }
      </span>
      <span class="mark" [class.round]="single()"><app-line-icon name="check" /></span>
    </button>
  `,
  styleUrl: './option-button.component.css',
})
export class OptionButtonComponent {
  readonly name = input.required<string>();
  readonly price = input<number | undefined>(0);
  /** The price is what the product costs with it, not what it adds. */
  readonly whole = input(false, { transform: booleanAttribute });
  readonly free = input(false, { transform: booleanAttribute });
  readonly chosen = input(false, { transform: booleanAttribute });
  readonly single = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  /** Gets the keyboard's focus when the window opens. */
  readonly focused = input(false, { transform: booleanAttribute });
  readonly picked = output<void>();
}
