import { ChangeDetectionStrategy, Component } from '@angular/core';

/** The product's sign: a plate between a fork and a knife, calling. */
@Component({
  selector: 'app-brand-mark',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg viewBox="0 0 32 32">
      <path d="M14 11.8a3 3 0 0 1 4 0M11.7 9a6.6 6.6 0 0 1 8.6 0M9.3 6.2a10.3 10.3 0 0 1 13.4 0" />
      <circle cx="16" cy="20.8" r="5.1" />
      <path d="M5 13v4a2.3 2.3 0 0 0 4.6 0v-4M7.3 13v13.5" />
      <path class="blade" d="M25.9 26.5V12.8c-2.4 1.2-3.6 4-3.6 8.2h3.6" />
    </svg>
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      width: 3.5rem;
      height: 3.5rem;
      border-radius: min(var(--radius-box), 1rem);
      background: var(--color-primary);
      color: var(--color-primary-content);
    }

    svg {
      width: 64%;
      fill: none;
      stroke: currentColor;
      stroke-width: 2.2;
      stroke-linecap: round;
      stroke-linejoin: round;
    }

    .blade {
      fill: currentColor;
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class BrandMarkComponent {}
