/*
 * Floats a small label with the count and names of what is held in NextSale, and draws nothing
 * while that count is 0. The component has no logic beyond reading that service. Its host is 0
 * high and the label is positioned absolutely from its bottom edge, so coming and going does not
 * move what is around it; pointer events are off so that the products beneath can still be tapped.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { NextSale } from '../lines/next-sale';

/** Says that what is tapped now waits for the next customer. Taps go through it. */
@Component({
  selector: 'app-next-sale-chip',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppNumberPipe, TranslatePipe],
  template: `
    @if (next.count(); as count) {
      <p
        class="chip"
        data-next-sale-target
        role="status"
        [attr.aria-label]="'ORDERS_V2.NEXT_SALE' | translate: { count }"
      >
        <span class="badge">{{ count | appNumber }}</span>
        <span class="truncate">{{ next.names() }}</span>
      </p>
    }
  `,
  styles: `
    :host {
      position: relative;
      z-index: 1;
      display: flex;
      justify-content: center;
      height: 0;
      pointer-events: none;
    }

    .chip {
      position: absolute;
      bottom: 0.75rem;
      display: flex;
      align-items: center;
      gap: 0.625rem;
      max-width: calc(100% - 2rem);
      padding: 0.5rem 1.125rem 0.5rem 0.5rem;
      border-radius: 99px;
      background: var(--color-neutral);
      color: var(--color-neutral-content);
      box-shadow: var(--shadow-float);
      font-weight: 600;
      animation: arrive var(--motion-base) ease-out;
    }

    .badge {
      min-width: 2rem;
      height: 2rem;
      background: var(--color-base-100);
      color: var(--color-base-content);
    }

    @keyframes arrive {
      from {
        opacity: 0;
        translate: 0 1rem;
        scale: 0.85;
      }
    }
  `,
})
export class NextSaleChipComponent {
  /**
   * Both the number and the names come from here, so the label follows the service's signals by
   * itself.
   */
  protected readonly next = inject(NextSale);
}
