import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { otherPlatformDrawing, platformDrawings } from './platform-drawings';

/** The drawings of online orders and integrations, in tints of the colour of the text around them. */
@Component({
  selector: 'app-platform-art',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg [attr.viewBox]="'0 0 ' + drawing().width + ' ' + drawing().height">
      @for (shape of drawing().shapes; track shape) {
        <path [attr.class]="shape[0]" [attr.d]="shape[1]" />
      }
    </svg>
  `,
  styleUrl: './platform-art.component.css',
  host: { class: 'platform-art', 'aria-hidden': 'true' },
})
export class PlatformArtComponent {
  /** "bag", "shop" or "clock"; any other kind shows a shop to be added. */
  readonly kind = input('bag');

  protected readonly drawing = computed(() => platformDrawings[this.kind()] ?? otherPlatformDrawing);
}
