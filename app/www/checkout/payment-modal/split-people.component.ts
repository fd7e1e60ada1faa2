/*
 * Shows the people who split a check as a row of icons, with a stepper for their number and the
 * amount of one share. It keeps no state of its own: the stepper writes to the draft, and the
 * icons and limits are computed from the draft's signals.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { StepperComponent } from '../../shell/widgets/stepper.component';
import { PaymentDraft } from './payment-draft';
import { MOST_PEOPLE, leastPeople } from './shares';

/** Among how many the check is split, and who of them has paid. */
@Component({
  selector: 'app-split-people',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, LineIconComponent, StepperComponent, TranslatePipe],
  template: `
    <div class="people" aria-hidden="true" [style.--across]="across()">
      @for (hasPaid of people(); track $index) {
        <app-line-icon name="person" [class.paid]="hasPaid" />
      }
    </div>
    <app-stepper
      round
      [less]="'ORDERS_V2.PAYMENT_MODAL.FEWER' | translate"
      [more]="'ORDERS_V2.PAYMENT_MODAL.MORE' | translate"
      [least]="least()"
      [most]="MOST_PEOPLE"
      [value]="draft.people()"
      (valueChange)="draft.splitAmong($event)"
    >
      <p class="count" aria-live="polite">
        <span class="figures">{{ draft.people() }}</span>
        {{ 'ORDERS_V2.PAYMENT_MODAL.PEOPLE' | translate }}
      </p>
    </app-stepper>
    <p class="share">
      <span>{{ 'ORDERS_V2.PAYMENT_MODAL.PER_PERSON' | translate }}</span>
      <span class="figures">{{ draft.amount() | appCurrency }}</span>
    </p>
  `,
  styleUrl: './split-people.component.css',
})
export class SplitPeopleComponent {
  protected readonly draft = inject(PaymentDraft);
  /**
   * A template reaches only members of its class, not imports.
   */
  protected readonly MOST_PEOPLE = MOST_PEOPLE;

  /**
   * Rises as people pay: three shares make it 4.
   */
  protected readonly least = computed(() => leastPeople(this.draft.shares()));
  /**
   * Shares are only counted, so the paid icons come first: 4 people and 1 share give one true,
   * then three false.
   */
  protected readonly people = computed(() =>
    Array.from({ length: this.draft.people() }, (_, i) => i < this.draft.shares().length),
  );
  /**
   * Up to five stand side by side; from six on it is half, rounded up, and 10 at most: 7 gives 4,
   * 30 gives 10.
   */
  protected readonly across = computed(() => {
    const people = this.draft.people();
    return people < 6 ? people : Math.min(10, Math.ceil(people / 2));
  });
}
