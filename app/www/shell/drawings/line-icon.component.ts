import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { LineIcon, LineIconName, lineIcons } from './line-icons';

/**
 * An icon in the colour of the text around it. Its host may resize it with a class, and emphasise it through
 * the style variables `--line-icon-stroke` and `--line-icon-fill`.
 */
@Component({
  selector: 'app-line-icon',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (icon(); as icon) {
      <svg viewBox="0 0 24 24">
        @if (icon.body) {
          <path class="body" [attr.d]="icon.body" />
        }
        @if (icon.tint) {
          <path class="tint" [attr.d]="icon.tint" />
        }
        <path [attr.d]="icon.lines" />
        @if (icon.dots; as dots) {
          <path [attr.d]="dots.at" [style.stroke-width]="dots.size" />
        }
      </svg>
    }
  `,
  styleUrl: './line-icon.component.css',
  host: { class: 'line-icon', 'aria-hidden': 'true' },
})
export class LineIconComponent {
  /** An unknown name leaves the icon's space empty. */
  readonly name = input.required<LineIconName | ''>();

  protected readonly icon = computed(() => (lineIcons as Partial<Record<string, LineIcon>>)[this.name()]);
}
