/*
 * Lists the shares collected so far, newest on top, and lets one be taken back after a question in
 * its row. The list is derived from the draft's own shares, so adding or removing one there
 * redraws it. Rows are shown in reverse while the draft counts from the oldest, so the template
 * turns each position back into the draft's index before it numbers a person or removes a share.
 * Below the list stands the surplus, if the draft reports one.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { PaymentMethodsService } from '../methods/payment-methods.service';
import { AmountDraft } from './amount-draft';
import { Share } from './shares';

/**
 * The payments that were added so far, the last one first: there a slip is noticed, also when twenty people pay. Taking
 * one back is asked about in its own row.
 */
@Component({
  selector: 'app-payment-shares',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, IconButtonComponent, TranslatePipe],
  template: `
    <h3>{{ 'ORDERS_V2.PAYMENT_MODAL.STACK_TITLE' | translate }}</h3>
    <ol>
      @for (share of newestFirst(); track share) {
        @let index = newestFirst().length - 1 - $index;
        <li>
          @if (asked() === share) {
            <p class="question">{{ 'ORDERS_V2.PAYMENT_MODAL.STACK_REMOVE_QUESTION' | translate }}</p>
            <button type="button" class="btn btn-quiet" (click)="asked.set(null)">
              {{ 'COMMON.CANCEL' | translate }}
            </button>
            <button type="button" class="btn btn-danger" (click)="draft.removeShare(index)">
              {{ 'COMMON.DELETE' | translate }}
            </button>
          } @else {
            <span class="name">
              @if (draft.isByPerson()) {
                {{ 'ORDERS_V2.PAYMENT_MODAL.PERSON_N' | translate: { n: index + 1 } }} ·
              }
              {{ labelOf(share) }}
            </span>
            <span class="figures">{{ share.amount | appCurrency }}</span>
            @if (!share.isLocked) {
              <app-icon-button
                icon="close"
                [label]="'COMMON.DELETE' | translate"
                (pressed)="asked.set(share)"
              />
            }
          }
        </li>
      }
    </ol>
    @if (draft.surplus(); as over) {
      <p class="over" role="status">
        <span>{{ 'ORDERS_V2.PAYMENT_MODAL.TOO_MUCH' | translate }}</span>
        <span class="figures">{{ over | appCurrency }}</span>
      </p>
    }
  `,
  styles: `
    :host {
      display: block;
    }

    li,
    .over {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: flex-end;
      column-gap: 0.25rem;
      min-height: 2.75rem;
    }

    .name {
      flex: 1;
      min-width: 0;
      line-height: 1.2;
    }

    .question {
      width: 100%;
    }

    .figures {
      font-weight: 600;
    }

    .btn-quiet {
      color: inherit;
    }

    :host(.large) li {
      min-height: 3.5rem;
      border-bottom: var(--border) solid var(--color-line);
      font-size: 1.125rem;
    }

    .over {
      justify-content: space-between;
      padding-inline: 0.75rem;
      border-radius: calc(var(--radius-field) * 0.5);
      background: var(--color-warning);
      color: var(--color-warning-content);
      font-weight: 600;
    }
  `,
})
export class PaymentSharesComponent {
  /**
   * The payment window provides this token as its own `PaymentDraft`, so a share removed here is
   * gone from the payment as well.
   */
  protected readonly draft = inject(AmountDraft);
  private readonly methods = inject(PaymentMethodsService);
  private readonly translations = inject(Translations);

  /**
   * `toReversed` makes a copy. An in-place `reverse` would turn the draft's own array and with it
   * the order in which the payments are handed over. Of three shares the top row has `$index` 0
   * and so index 3 - 1 - 0 = 2 in the draft.
   */
  protected readonly newestFirst = computed(() => this.draft.shares().toReversed());
  /**
   * Holds the share itself and not its position, so the question stays with its row when another
   * share is added on top. There is one question at a time: asking about another row takes it away
   * from the first. After a removal the old share matches no row, so nothing has to be reset.
   */
  protected readonly asked = signal<Share | null>(null);

  /**
   * The lock is looked at first: a locked share is named as a balance, whatever its method number
   * says. Such a row has no delete button either. For the others the number is the index into
   * `PAYMENT_METHODS`.
   */
  protected labelOf({ method, isLocked }: Share): string {
    if (isLocked) return this.translations.text('ORDERS_PAVO.KAMPO_YENI.BAKIYE_SATIRI');
    return this.methods.getDisplayLabel(PAYMENT_METHODS[method]);
  }
}
