import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  WritableSignal,
  booleanAttribute,
  computed,
  inject,
  input,
  output,
} from '@angular/core';
import { decimalMark } from '../../core/formats/app-number';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';
import { takeBackScans } from '../window/scanned-codes';
import { KeypadKey } from './keypad-text';
import { typedDigit } from './typed-digit';

/** Digits, the decimal mark and a key that deletes, on the screen and on any keyboard. It only reports the keys. */
@Component({
  selector: 'app-num-keypad',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    @for (key of keys; track key) {
      <button
        type="button"
        [disabled]="disabled()"
        [class.invisible]="key === ',' && !decimal()"
        (click)="press(key)"
      >
        {{ key === ',' ? mark() : key }}
      </button>
    }
    <button
      type="button"
      [disabled]="disabled()"
      [attr.aria-label]="'COMMON.DELETE' | translate"
      (click)="press('back')"
    >
      <app-line-icon class="size-7" name="backspace" />
    </button>
  `,
  styleUrl: './num-keypad.component.css',
  host: {
    role: 'group',
    '[attr.aria-label]': 'label()',
    '[class.tall]': 'tall()',
    '(document:keydown)': 'type($event)',
    // A tapped key keeps no focus: Enter confirms, and repeats no digit.
    '(mousedown)': '$event.preventDefault()',
  },
})
export class NumKeypadComponent {
  private readonly translations = inject(Translations);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly tall = input(false, { transform: booleanAttribute });
  readonly decimal = input(true);
  readonly disabled = input(false);
  /** All that the keys change: a scanned code is taken back from it. */
  readonly typed = input<readonly WritableSignal<unknown>[]>([]);
  readonly key = output<KeypadKey>();
  /** Enter on a keyboard. */
  readonly entered = output<void>();

  protected readonly label = computed(() => this.translations.text('COMMON.KEYPAD'));
  protected readonly mark = computed(() => {
    this.translations.language();
    return decimalMark();
  });
  protected readonly keys: KeypadKey[] = ['1', '2', '3', '4', '5', '6', '7', '8', '9', ',', '0'];

  constructor() {
    const remember = () => {
      const before = this.typed().map((each) => [each, each()] as const);
      return () => before.forEach(([each, value]) => each.set(value));
    };
    inject(DestroyRef).onDestroy(takeBackScans(remember));
  }

  protected press(key: KeypadKey): void {
    if (!this.disabled()) this.key.emit(key);
  }

  protected type(event: KeyboardEvent): void {
    const target = event.target as HTMLElement;
    // Under another window the keypad is inert.
    if (target.closest('input, textarea, select') || this.element.closest('[inert]')) return;
    const key = typedKey(event);
    if (key === ',' && !this.decimal()) return;
    if (key) this.press(key);
    else if (event.key === 'Enter' && !target.closest('button')) this.entered.emit();
    else return;
    event.preventDefault();
  }
}

function typedKey(event: KeyboardEvent): KeypadKey | null {
  // The mark of a number block is a point or a comma by the keyboard's language, and is meant as the comma.
  if (event.key === ',' || event.key === '.') return ',';
  if (event.key === 'Backspace') return 'back';
  return (typedDigit(event) as KeypadKey | undefined) ?? null;
}
