import { ChangeDetectionStrategy, Component, input } from '@angular/core';

export type PinStatus = 'idle' | 'error' | 'success';

/** How many digits are typed, never which. */
@Component({
  selector: 'app-pin-dots',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @for (isTyped of dots(); track $index) {
      <span class="dot" [class.typed]="isTyped"></span>
    }
    <svg viewBox="0 0 24 24"><path pathLength="1" d="M5 12.5l4.5 4.5L19 7.5" /></svg>
  `,
  styleUrl: './pin-dots.component.css',
  host: { 'aria-hidden': 'true', '[attr.data-status]': 'status()' },
})
export class PinDotsComponent {
  readonly dots = input.required<readonly boolean[]>();
  readonly status = input<PinStatus>('idle');
}

/** One dot for each digit, and as many as the shortest PIN has at least. */
export function pinDots(pin: string): boolean[] {
  return Array.from({ length: Math.max(4, pin.length) }, (_, i) => i < pin.length);
}
