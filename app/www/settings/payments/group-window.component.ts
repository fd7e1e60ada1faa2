/*
 * Shows the payment methods of one group in a window, with a switch for each and one on top for
 * the whole group. The top switch and the count beside it are worked out from what PaymentSwitches
 * says of each method, and changes go back there at once. The window, its close button and the OK
 * button all just emit `closed`, so closing neither saves nor undoes anything.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { MethodGroup, GROUP_NAMES } from './method-list';
import { MethodRowComponent } from './method-row.component';
import { PaymentSwitches } from './payment-switches';

/** The payment methods of one group, each with its switch, and one for all. */
@Component({
  selector: 'app-group-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    MethodRowComponent,
    SwitchRowComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    @let title = name() | translate;
    <app-window [label]="title" (closed)="closed.emit()">
      <app-window-header class="sticky top-0 z-1" [title]="title">
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <div class="divide-line divide-y">
        <app-switch-row
          class="bg-base-200"
          [title]="'SETTINGS.PAYMENTS.ALL' | translate"
          [text]="
            'SETTINGS.PAYMENTS.GROUP_OPEN' | translate: { on: onCount(), total: group().methods.length }
          "
          [value]="isAllOn()"
          (valueChange)="switches.switch(group().methods, $event)"
        />
        @for (method of group().methods; track method.key) {
          <app-method-row [method]="method" />
        }
      </div>
      <div class="bg-base-100 border-line sticky bottom-0 border-t p-4">
        <button type="button" class="btn btn-large btn-primary w-full" (click)="closed.emit()">
          {{ 'COMMON.OK' | translate }}
        </button>
      </div>
    </app-window>
  `,
})
export class GroupWindowComponent {
  /**
   * Neither this component nor the method rows provide their own, so they share one instance and
   * the count follows a switch in a row.
   */
  protected readonly switches = inject(PaymentSwitches);

  readonly group = input.required<MethodGroup>();
  readonly closed = output<void>();

  protected readonly name = computed(() => GROUP_NAMES[this.group().group]);
  protected readonly onCount = computed(
    () => this.group().methods.filter((method) => this.switches.isOn(method)).length,
  );
  /**
   * With 3 of 5 methods on, this is false and the top switch stands off. Turning it on hands over
   * all five, also those that are on already. A group without methods would count as all on, 0 of
   * 0, but `grouped` makes no such group.
   */
  protected readonly isAllOn = computed(() => this.onCount() === this.group().methods.length);
}
