/*
 * Shows the guest of the open desk as a button with her short name and stamps, and fetches her
 * when the check names somebody this till does not know yet. DeskLoyalty holds the state: its
 * strangerId starts the loading, and the customer that load sets there makes the chip appear.
 * Pressing is merely passed on to the parent.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  output,
  untracked,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { DeskLoyalty } from './desk-loyalty';
import { shortName } from './loyalty-customer';

/** Who sits at the open desk, with her stamps; nothing where nobody is known. */
@Component({
  selector: 'app-loyalty-chip',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    @if (loyalty.customer(); as customer) {
      <button type="button" (click)="pressed.emit()">
        <app-line-icon class="size-5" name="person" />
        <span class="sr-only">{{ 'ORDERS_V2.LOYALTY.TITLE' | translate }}</span>
        <span class="name">{{ name() }}</span>
        @if (customer.punch_active && customer.punch_count) {
          <span class="figures">· {{ customer.stamp }}/{{ customer.punch_count }}</span>
        }
      </button>
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    button {
      display: flex;
      flex-shrink: 0;
      align-items: center;
      gap: 0.375rem;
      min-width: 0;
      max-width: 12rem;
      min-height: 2.75rem;
      padding-inline: 0.75rem;
      border-radius: calc(var(--radius-field) * 0.75);
      background: var(--color-primary-tint);
      color: var(--color-primary-text);
      font-weight: 600;

      &:active {
        scale: 0.98;
      }
    }

    .name {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    /* A phone has more use for the search beside it. */
    @media (width < 48rem) {
      button {
        max-width: 7.5rem;
        padding-inline: 0.5rem;
      }

      .figures {
        display: none;
      }
    }
  `,
})
export class LoyaltyChipComponent {
  protected readonly loyalty = inject(DeskLoyalty);

  readonly pressed = output<void>();

  /**
   * Null while nobody is known; the template reads it just inside the block that has a customer.
   */
  protected readonly name = computed(() => {
    const customer = this.loyalty.customer();
    return customer && shortName(customer);
  });

  constructor() {
    // Runs again when strangerId changes. A successful load turns it to '' and the next run ends
    // at once; after a failure the id stays the same, so there is no second attempt until it
    // changes.
    effect(() => {
      if (!this.loyalty.strangerId()) return;
      // Without an answer the chip is missing, and nothing else.
      untracked(() => this.loyalty.load({ silent: true }).catch(() => undefined));
    });
  }
}
