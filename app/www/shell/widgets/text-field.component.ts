import { ChangeDetectionStrategy, Component, computed, input, model, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';
import { LineIconName } from '../drawings/line-icons';

let count = 0;

/**
 * A labelled input that says below it what is wrong; a password can be shown. Some password managers fill a field
 * with a change event alone, so both events count.
 */
@Component({
  selector: 'app-text-field',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    <label class="field-label" [for]="id">
      {{ label() }}
      <ng-content select="[labelNote]" />
    </label>
    <div class="box" [class.with-icon]="icon()">
      @if (icon(); as icon) {
        <app-line-icon class="icon" [name]="icon" />
      }
      <input
        #field
        class="input"
        [id]="id"
        [type]="isShown() || isMail() ? 'text' : type()"
        [attr.inputmode]="isMail() ? 'email' : null"
        [value]="value()"
        [placeholder]="placeholder()"
        [attr.autocomplete]="autocomplete()"
        [attr.maxlength]="maxLength()"
        [attr.data-autofocus]="isFirst() || null"
        [class.font-mono]="isCode()"
        [attr.autocapitalize]="type() === 'text' && !isCode() ? null : 'none'"
        [attr.spellcheck]="type() === 'text' && !isCode() ? null : 'false'"
        [attr.aria-invalid]="isInvalid() || !!error()"
        [attr.aria-describedby]="error() ? id + '-error' : null"
        (input)="value.set(field.value)"
        (change)="value.set(isMail() ? field.value.trim() : field.value)"
      />
      @if (type() === 'password') {
        <button
          type="button"
          class="btn btn-quiet btn-icon eye"
          [attr.aria-label]="(isShown() ? 'AUTH.HIDE_PASSWORD' : 'AUTH.SHOW_PASSWORD') | translate"
          (click)="isShown.set(!isShown())"
        >
          <app-line-icon [name]="isShown() ? 'eye-off' : 'eye'" />
        </button>
      }
    </div>
    @if (error(); as error) {
      <p class="field-error" role="alert" [id]="id + '-error'">{{ error | translate }}</p>
    }
  `,
  styleUrl: './text-field.component.css',
  host: { class: 'field' },
})
export class TextFieldComponent {
  readonly label = input.required<string>();
  readonly value = model('');
  readonly type = input<'text' | 'email' | 'tel' | 'password'>('text');
  readonly icon = input<LineIconName | ''>('');
  readonly placeholder = input('');
  readonly autocomplete = input('off');
  readonly maxLength = input<number | null>(null);
  /** Every letter counts as it is typed: keyboards correct nothing. */
  readonly isCode = input(false);
  /** Takes the focus when its window opens. */
  readonly isFirst = input(false);
  /** The key of what is wrong with the text. */
  readonly error = input<string | undefined>('');
  /** For fields whose message stands elsewhere. */
  readonly isInvalid = input(false);

  protected readonly id = `text-field-${++count}`;
  protected readonly isShown = signal(false);
  /** Browsers' own e-mail fields keep a leading blank to themselves, and scramble what is typed behind it. */
  protected readonly isMail = computed(() => this.type() === 'email');
}
