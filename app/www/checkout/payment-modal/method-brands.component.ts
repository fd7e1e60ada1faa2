/*
 * Lists the methods of the tile that was picked last and marks the one the draft holds. Picking
 * only replaces the draft's method and leaves the step as it is, so the person can still change to
 * another one here.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { PaymentMethodsService } from '../methods/payment-methods.service';
import { AmountDraft } from './amount-draft';

/** The methods of one tile, such as the brands of meal cards. */
@Component({
  selector: 'app-method-brands',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    <h3>{{ 'ORDERS_V2.PAYMENT_MODAL.WHICH_ONE' | translate }}</h3>
    @for (method of draft.tile()?.methods; track method.index) {
      <button
        type="button"
        class="choice"
        [attr.aria-pressed]="draft.method() === method"
        (click)="draft.pickMethod(method)"
      >
        {{ methods.getDisplayLabel(method) }}
      </button>
    }
  `,
  styleUrl: './choices.css',
  styles: `
    h3 {
      grid-column: 1 / -1;
      font-size: 1.125rem;
      font-weight: 600;
    }

    .choice {
      min-height: 4.5rem;
      padding: 0.75rem 2.75rem 0.75rem 1rem;
    }
  `,
  hostDirectives: [ArrowKeysDirective],
})
export class MethodBrandsComponent {
  /**
   * While no tile is set, the list stays empty and only the heading shows. The pressed state
   * compares objects, so the draft must hold the very method object that the tile lists, not a
   * copy.
   */
  protected readonly draft = inject(AmountDraft);
  protected readonly methods = inject(PaymentMethodsService);
}
