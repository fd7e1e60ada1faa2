import { ChangeDetectionStrategy, Component, ElementRef, input, output, viewChild } from '@angular/core';
import { FormWindowComponent } from './form-window.component';

/** Asks for a text of one line, and stays with it until it is saved. */
@Component({
  selector: 'app-saved-text-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormWindowComponent],
  template: `
    <app-form-window
      [title]="title()"
      [note]="note()"
      [confirm]="confirm()"
      [save]="submit"
      (closed)="closed.emit()"
    >
      <label class="field">
        <span class="field-label">{{ label() }}</span>
        <input
          #field
          class="input min-h-14"
          data-autofocus
          autocomplete="off"
          [type]="type()"
          [placeholder]="placeholder()"
          [value]="value()"
        />
      </label>
    </app-form-window>
  `,
})
export class SavedTextWindowComponent {
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  readonly title = input.required<string>();
  readonly label = input.required<string>();
  readonly type = input<'text' | 'email' | 'tel'>('text');
  readonly placeholder = input('');
  readonly note = input('');
  readonly value = input('');
  /** The key of the button that saves. */
  readonly confirm = input('COMMON.SAVE');
  /** Gets the trimmed text, when it is another one than before, and says whether the window has done its work. */
  readonly save = input.required<(text: string) => Promise<boolean>>();
  readonly closed = output<void>();

  protected readonly submit = async (): Promise<boolean> => {
    const text = this.field().nativeElement.value.trim();
    return (!!text && text === this.value()) || this.save()(text);
  };
}
