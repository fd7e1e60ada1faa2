/*
 * Passes what is typed on to the parent through the two-way `term`; the narrowing itself is left
 * to whoever binds it.
 */
import { ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { LineIconComponent } from '../drawings/line-icon.component';

/** Narrows a list by its names. */
@Component({
  selector: 'app-search-field',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent],
  template: `
    <label class="input flex items-center gap-3 py-0">
      <app-line-icon name="search" class="text-muted" />
      <input
        #field
        type="search"
        enterkeyhint="search"
        class="placeholder:text-muted min-h-12 min-w-0 flex-1 bg-transparent outline-none"
        [placeholder]="label()"
        [attr.aria-label]="label()"
        [value]="term()"
        (input)="term.set(field.value)"
      />
    </label>
  `,
  host: { class: 'block' },
})
export class SearchFieldComponent {
  /**
   * Serves as placeholder and accessible name, as the field has no other text.
   */
  readonly label = input.required<string>();
  /**
   * Set on each input event with the text as it stands: untrimmed, in its own case and without a
   * delay.
   */
  readonly term = model.required<string>();
}
