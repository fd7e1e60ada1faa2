import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { KeypadComponent } from '../../pin/keypad.component';
import { PinDotsComponent } from '../../pin/pin-dots.component';
import { SetupPin } from '../setup-pin';
import { SetupSteps } from '../setup-steps';
import { StepHeadingComponent } from './step-heading.component';

@Component({
  selector: 'app-pin-step',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [KeypadComponent, PinDotsComponent, StepHeadingComponent, TranslatePipe],
  template: `
    @if (pin.pinPhase() === 1) {
      <app-step-heading
        [title]="'ONBOARDING.PIN.TITLE' | translate"
        [subtitle]="'ONBOARDING.PIN.SUBTITLE' | translate"
      />
    } @else {
      <app-step-heading
        [title]="'ONBOARDING.PIN.REPEAT_TITLE' | translate"
        [subtitle]="'ONBOARDING.PIN.REPEAT_SUBTITLE' | translate"
      />
    }
    <app-pin-dots [dots]="pin.pinDots()" [status]="pin.pinError() ? 'error' : 'idle'" />
    <p class="message my-2 text-center" role="status">
      {{ pin.pinError() ? ('ONBOARDING.PIN.MISMATCH' | translate) : '' }}
    </p>
    <app-keypad
      [clearText]="'ONBOARDING.PIN.CLEAR' | translate"
      [deleteText]="'ONBOARDING.PIN.DELETE' | translate"
      (digit)="pin.pressKey($event)"
      (deleted)="pin.deleteDigit()"
      (cleared)="pin.clearPin()"
      (entered)="goOn()"
    />
  `,
  styleUrls: ['../../frame/form.css', './pin-step.component.css'],
})
export class PinStepComponent {
  protected readonly pin = inject(SetupPin);
  private readonly steps = inject(SetupSteps);

  protected goOn(): void {
    if (this.steps.canContinue()) this.steps.next();
  }
}
