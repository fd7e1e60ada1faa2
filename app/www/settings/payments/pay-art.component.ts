/*
 * Draws the picture that belongs to a key, as paths with a class and an outline each, in a box 120
 * units wide whose height comes from the drawing.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { otherPayDrawing, payDrawings } from './pay-drawings';

/** A small drawing in tints of the theme's main colour. */
@Component({
  selector: 'app-pay-art',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg [attr.viewBox]="'0 0 120 ' + drawing().height">
      @for (shape of drawing().shapes; track shape) {
        <path [attr.class]="shape[0]" [attr.d]="shape[1]" />
      }
    </svg>
  `,
  styleUrl: '../../shell/drawings/platform-art.component.css',
  host: { class: 'text-primary', 'aria-hidden': 'true' },
})
export class PayArtComponent {
  readonly key = input.required<string>();

  /**
   * A key without a drawing gets otherPayDrawing, so the template can count on shapes and a
   * height.
   */
  protected readonly drawing = computed(() => payDrawings[this.key()] ?? otherPayDrawing);
}
