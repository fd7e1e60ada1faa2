/*
 * Keeps one number in the two-way `value` and moves it by one for each click. Each button is
 * disabled once the number reaches its bound, which is what keeps clicks within `least` and
 * `most`. Both buttons carry the held-button directive, under which a long press counts on.
 */
import { ChangeDetectionStrategy, Component, booleanAttribute, computed, input, model } from '@angular/core';
import { LineIconComponent } from '../drawings/line-icon.component';
import { HeldButtonDirective } from '../gestures/held-button.directive';

/** A number with a button for one less and one for one more. What stands inside takes the number's place. */
@Component({
  selector: 'app-stepper',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [HeldButtonDirective, LineIconComponent],
  template: `
    <button
      appHeldButton
      type="button"
      class="btn btn-icon"
      [class]="shape()"
      [attr.aria-label]="less()"
      [disabled]="value() <= least()"
      (click)="value.set(value() - 1)"
    >
      <app-line-icon name="minus" />
    </button>
    <ng-content>
      <span class="figures w-12 text-center text-2xl font-semibold">{{ value() }}</span>
    </ng-content>
    <button
      appHeldButton
      type="button"
      class="btn btn-icon"
      [class]="shape()"
      [attr.aria-label]="more()"
      [disabled]="value() >= most()"
      (click)="value.set(value() + 1)"
    >
      <app-line-icon name="plus" />
    </button>
  `,
  host: { class: 'flex items-center justify-between gap-2' },
})
export class StepperComponent {
  /**
   * The bounds guard the buttons only; a number the parent sets is not clamped. With `least` 0, a
   * value of 1 goes to 0 and the minus button is then disabled.
   */
  readonly value = model.required<number>();
  readonly least = input(0);
  readonly most = input(Infinity);
  /** What the buttons are called. */
  readonly less = input.required<string>();
  readonly more = input.required<string>();
  readonly round = input(false, { transform: booleanAttribute });
  /** For a row among others. */
  readonly small = input(false, { transform: booleanAttribute });

  protected readonly shape = computed(() => {
    // `small` wins over `round`: with both set, only the classes in the template remain.
    if (this.small()) return '';
    return this.round() ? 'btn-large size-16 rounded-full' : 'btn-large w-14';
  });
}
