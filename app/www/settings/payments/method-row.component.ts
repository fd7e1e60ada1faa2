/*
 * Draws one payment method as a switch row, with its label from PaymentMethodsService and its
 * state from PaymentSwitches, which also takes the change.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { PaymentMethod } from '../../checks/payment-methods';
import { PaymentMethodsService } from '../../checkout/methods/payment-methods.service';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { PaymentSwitches } from './payment-switches';

/** Switches one payment method on and off. */
@Component({
  selector: 'app-method-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SwitchRowComponent],
  template: `
    <app-switch-row
      [title]="methods.getDisplayLabel(method())"
      [text]="text()"
      [value]="switches.isOn(method())"
      [disabled]="switches.isSaving(method().key)"
      (valueChange)="switches.switch([method()], $event)"
    />
  `,
  host: { class: 'block' },
})
export class MethodRowComponent {
  protected readonly methods = inject(PaymentMethodsService);
  /**
   * The row keeps no state. It passes a list of one to the same `switch` that the group window
   * calls with many, and is disabled while its own key is being saved.
   */
  protected readonly switches = inject(PaymentSwitches);

  readonly method = input.required<PaymentMethod>();
  readonly text = input('');
}
