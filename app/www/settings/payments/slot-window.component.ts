/*
 * Lists the enabled payment methods under headings and reports the one that is tapped. It saves
 * nothing itself: a tap emits the method first and the closing second, and the parent does the
 * rest. The method that the button has now is marked as pressed and gets the autofocus attribute;
 * for the others that attribute is null, which makes Angular leave it out.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { PaymentMethod } from '../../checks/payment-methods';
import { PaymentMethodsService } from '../../checkout/methods/payment-methods.service';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { CARD_GROUPS, GROUP_NAMES, grouped } from './method-list';
import { PaymentSwitches } from './payment-switches';

/** The methods that are on, to choose one for a quick button; a tap chooses and closes. */
@Component({
  selector: 'app-slot-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CloseButtonComponent, LineIconComponent, TranslatePipe, WindowComponent, WindowHeaderComponent],
  template: `
    <app-window width="27.5rem" [label]="title()" (closed)="closed.emit()">
      <app-window-header class="sticky top-0 z-1" [title]="title()">
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <p class="text-muted px-6 pt-4">{{ 'SETTINGS.PAYMENTS.SLOT_ONLY_OPEN' | translate }}</p>
      <div class="flex flex-col p-2">
        @for (option of options(); track option.group) {
          @if (option.title) {
            <h3 class="text-muted px-4 pt-4 pb-1 text-sm font-semibold">{{ option.title | translate }}</h3>
          }
          @for (method of option.methods; track method.key) {
            <button
              type="button"
              class="active:bg-base-200 aria-pressed:bg-primary-tint aria-pressed:text-primary flex min-h-14 items-center gap-4 rounded-[calc(var(--radius-box)-0.25rem)] px-4 py-2 text-left font-semibold"
              [attr.aria-pressed]="method.key === value()"
              [attr.data-autofocus]="method.key === value() || null"
              (click)="confirmed.emit(method); closed.emit()"
            >
              <span class="min-w-0 flex-1 wrap-anywhere">{{ methods.getDisplayLabel(method) }}</span>
              @if (method.key === value()) {
                <app-line-icon name="check" />
              }
            </button>
          }
        }
      </div>
    </app-window>
  `,
})
export class SlotWindowComponent {
  /**
   * Has no provider of its own, so the window works only below a component that provides
   * PaymentSwitches, as the payment settings page does.
   */
  private readonly switches = inject(PaymentSwitches);
  protected readonly methods = inject(PaymentMethodsService);

  readonly title = input.required<string>();
  /** The key of the method that the button has now. */
  readonly value = input.required<string>();
  /**
   * Emitted before closed, so a parent that forgets the open slot on closing still knows it when
   * the method arrives. It also fires for the method that is chosen already; the parent has to
   * compare.
   */
  readonly confirmed = output<PaymentMethod>();
  readonly closed = output<void>();

  /**
   * Filters before grouping, so that a group with nothing switched on gets no heading. Card groups
   * get a title to translate; the others get an empty one, which the template skips, so their
   * buttons stand without a heading. If the present method is off or no longer listed, no button
   * is marked.
   */
  protected readonly options = computed(() =>
    grouped(this.switches.listed.filter((method) => this.switches.isOn(method))).map((option) => ({
      ...option,
      title: CARD_GROUPS.includes(option.group) ? GROUP_NAMES[option.group] : '',
    })),
  );
}
