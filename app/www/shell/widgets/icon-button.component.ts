import { ChangeDetectionStrategy, Component, booleanAttribute, input, output } from '@angular/core';
import { LineIconComponent } from '../drawings/line-icon.component';
import { LineIconName } from '../drawings/line-icons';

/** A quiet button that is an icon alone. */
@Component({
  selector: 'app-icon-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent],
  template: `
    <button
      type="button"
      class="btn btn-quiet btn-icon"
      [attr.aria-label]="label()"
      [title]="label()"
      [disabled]="disabled()"
      (click)="pressed.emit()"
    >
      <app-line-icon [name]="icon()" />
    </button>
  `,
  host: { class: 'contents' },
})
export class IconButtonComponent {
  readonly icon = input.required<LineIconName>();
  /** What it does, for screen readers and beside a resting mouse. */
  readonly label = input.required<string>();
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly pressed = output<void>();
}
