/*
 * Wraps the icon button with a fixed cross and a translated label. It only reports the tap; the
 * window around it has to do the closing.
 */
import { ChangeDetectionStrategy, Component, booleanAttribute, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { IconButtonComponent } from './icon-button.component';

/** The cross in the corner of a window. */
@Component({
  selector: 'app-close-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IconButtonComponent, TranslatePipe],
  template: `
    <app-icon-button
      icon="close"
      [label]="'COMMON.CLOSE' | translate"
      [disabled]="disabled()"
      (pressed)="closed.emit()"
    />
  `,
  host: { class: 'contents' },
})
export class CloseButtonComponent {
  /**
   * The transform lets a bare "disabled" attribute count as true.
   */
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly closed = output<void>();
}
