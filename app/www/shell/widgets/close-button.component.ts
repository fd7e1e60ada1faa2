import { ChangeDetectionStrategy, Component, booleanAttribute, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';

/** The cross in the corner of a window. */
@Component({
  selector: 'app-close-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    <button
      type="button"
      class="btn btn-quiet btn-icon"
      [attr.aria-label]="'COMMON.CLOSE' | translate"
      [disabled]="disabled()"
      (click)="closed.emit()"
    >
      <app-line-icon name="close" />
    </button>
  `,
  host: { class: 'contents' },
})
export class CloseButtonComponent {
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly closed = output<void>();
}
