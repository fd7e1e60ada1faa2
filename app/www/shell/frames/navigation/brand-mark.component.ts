/*
 * Draws a plate, a fork, a knife and three arcs as one inline drawing in the colours of the theme.
 * The single input sets the class `calling` on the host, and the styles do the rest: an outline
 * for as long as the class stays, and three rounds of movement where motion is welcome. The host
 * is hidden from screen readers, so whoever places the mark has to say in words that something
 * waits.
 */
import { ChangeDetectionStrategy, Component, booleanAttribute, input } from '@angular/core';

/** The product's sign: a plate between a fork and a knife, calling. It is outlined while something waits for somebody. */
@Component({
  selector: 'app-brand-mark',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg viewBox="0 0 32 32">
      @for (arc of arcs; track arc) {
        <path class="arc" [attr.d]="arc" [style.--arc]="$index" />
      }
      <circle class="plate" cx="16" cy="20.8" r="5.1" />
      <path class="tool" d="M5 13v4a2.3 2.3 0 0 0 4.6 0v-4M7.3 13v13.5" />
      <path class="tool blade" d="M25.9 26.5V12.8c-2.4 1.2-3.6 4-3.6 8.2h3.6" />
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

    :host(.calling) {
      outline: 2px solid var(--color-primary);
      outline-offset: 2px;
    }

    /* Not for as long as it waits: that would take a slow till a quarter of its time. */
    @media (prefers-reduced-motion: no-preference) {
      :host(.calling) .arc {
        animation: brand-call 1.8s calc(var(--arc) * 0.18s) 3;
      }

      :host(.calling) :is(.tool, .plate) {
        transform-origin: center;
        transform-box: fill-box;
        animation: brand-rock 1.8s ease-in-out 3;
      }

      :host(.calling) .plate {
        animation-name: brand-swell;
      }
    }

    :host-context([data-motion='reduced']) * {
      animation: none !important;
    }

    @keyframes brand-call {
      0%,
      60%,
      100% {
        opacity: 1;
      }

      30% {
        opacity: 0.25;
      }
    }

    @keyframes brand-rock {
      0%,
      50%,
      100% {
        rotate: 0deg;
      }

      12% {
        rotate: -7deg;
      }

      37% {
        rotate: 7deg;
      }
    }

    @keyframes brand-swell {
      25% {
        scale: 1.12;
      }

      50% {
        scale: 1;
      }
    }
  `,
  host: { 'aria-hidden': 'true', '[class.calling]': 'calls()' },
})
export class BrandMarkComponent {
  /**
   * The bare attribute counts as true and the text "false" as false. The movement begins again
   * only when the class has gone and comes back, not while this stays true.
   */
  readonly calls = input(false, { transform: booleanAttribute });

  /**
   * From the inside out: the index becomes `--arc`, which delays the arcs by 0, 0.18 and 0.36
   * seconds, so that the call travels outwards. The loop tracks by the path itself, so no two may
   * be alike.
   */
  protected readonly arcs = [
    'M14 11.8a3 3 0 0 1 4 0',
    'M11.7 9a6.6 6.6 0 0 1 8.6 0',
    'M9.3 6.2a10.3 10.3 0 0 1 13.4 0',
  ];
}
