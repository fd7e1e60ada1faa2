import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { HeroPatternComponent } from '../drawings/hero-pattern.component';

/**
 * How things are, at the top of a page: one large line between two small ones. Buttons follow them; what is marked `start`
 * stands before them, what is marked `aside` at their end.
 */
@Component({
  selector: 'app-hero-band',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [HeroPatternComponent],
  template: `
    <app-hero-pattern [kind]="kind()" />
    <ng-content select="[start]" />
    <div class="words">
      <p>{{ label() }}</p>
      <p class="headline">{{ headline() }}</p>
      <p>{{ text() }}</p>
    </div>
    <div class="actions"><ng-content /></div>
    <ng-content select="[aside]" />
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 1rem 1.5rem;
      padding: 1rem 1.5rem;
      overflow: hidden;
      border-radius: var(--radius-box);
      background: var(--band);
      color: var(--band-content);
    }

    app-hero-pattern {
      --color-primary-content: var(--band-content);
    }

    .words {
      position: relative;
      z-index: 1;
      flex: 1 1 var(--words, 16rem);
      min-width: 0;
      line-height: 1.35;
    }

    .headline {
      font-size: 1.625rem;
      font-weight: 700;
      line-height: 1.2;
      text-wrap: balance;
    }

    .actions {
      --color-base-100: color-mix(in oklab, var(--band-content) 18%, var(--band));
      --color-base-content: var(--band-content);
      --color-line: transparent;
      position: relative;
      z-index: 1;
      display: flex;
      flex-wrap: wrap;
      gap: 0.5rem;
    }

    .actions:empty {
      display: none;
    }
  `,
})
export class HeroBandComponent {
  /** Of the drawings behind it. */
  readonly kind = input('business');
  readonly label = input('');
  readonly headline = input.required<string>();
  readonly text = input('');
}
