import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterNextRender,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';

export const CODE_LENGTH = 6;

/**
 * Six boxes for the digits of an e-mailed code, under one invisible input that takes them all. It has no maximum
 * length of its own, which would cut a pasted "123 456" short before the blank is taken out.
 */
@Component({
  selector: 'app-code-field',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    @for (box of boxes; track box) {
      <span
        class="box"
        aria-hidden="true"
        [class.filled]="box < code().length"
        [class.next]="focused() && box === code().length"
        >{{ code()[box] }}</span
      >
    }
    <input
      #field
      type="text"
      inputmode="numeric"
      autocomplete="one-time-code"
      [value]="code()"
      [disabled]="look() === 'ok'"
      [attr.aria-label]="'ONBOARDING.VERIFY.CODE_LABEL' | translate"
      [attr.aria-invalid]="look() === 'wrong'"
      (focus)="focused.set(true)"
      (blur)="focused.set(false)"
      (input)="onInput()"
    />
  `,
  styleUrl: './code-field.component.css',
  host: { '[attr.data-look]': 'look()' },
})
export class CodeFieldComponent {
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  readonly code = model('');
  readonly look = input<'' | 'wrong' | 'ok'>('');

  protected readonly boxes = Array.from({ length: CODE_LENGTH }, (_, i) => i);
  protected readonly focused = signal(false);

  constructor() {
    afterNextRender(() => this.focusInput());
  }

  focusInput(): void {
    this.field().nativeElement.focus();
  }

  protected onInput(): void {
    const input = this.field().nativeElement;
    const digits = input.value.replace(/[^0-9]/g, '').slice(0, CODE_LENGTH);
    input.value = digits;
    this.code.set(digits);
  }
}
