import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

/**
 * Stands for a delivery platform: the first letter of its name on its colour. While something runs out, a ring around it
 * shows how much is left. Its size is the host's font size, times 2.5.
 */
@Component({
  selector: 'app-platform-logo',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <span class="plate">{{ letter() }}</span>
    @if (left() !== null) {
      <svg viewBox="0 0 40 40">
        <circle cx="20" cy="20" r="18.5" />
        <circle class="left" pathLength="1" cx="20" cy="20" r="18.5" transform="rotate(-90 20 20)" />
      </svg>
    }
  `,
  styleUrl: './platform-logo.component.css',
  host: { 'aria-hidden': 'true', '[style.--brand]': 'color() || null', '[style.--left]': 'left()' },
})
export class PlatformLogoComponent {
  readonly name = input.required<string>();
  readonly color = input('');
  /** From 1, all of it, to 0; null without a ring. */
  readonly left = input<number | null>(null);

  protected readonly letter = computed(() => this.name().trim().charAt(0).toLocaleUpperCase('tr'));
}
