/*
 * Shows the keypad for the PIN, for the first entry and for its repetition alike. Keys go straight
 * to `SetupPin`, whose phase chooses the heading and whose error colours the dots and fills the
 * message; the enter key goes through `SetupSteps`, since it may leave the step. The message
 * element stays in place when empty, so that its `status` role can announce a later text.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { ScreenHeadingComponent } from '../../frame/screen-heading.component';
import { KeypadComponent } from '../../pin/keypad.component';
import { PinDotsComponent } from '../../pin/pin-dots.component';
import { SetupPin } from '../setup-pin';
import { SetupSteps } from '../setup-steps';

@Component({
  selector: 'app-pin-step',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [KeypadComponent, PinDotsComponent, ScreenHeadingComponent, TranslatePipe],
  template: `
    @if (pin.pinPhase() === 1) {
      <app-screen-heading [title]="'ONBOARDING.PIN.TITLE' | translate">
        {{ 'ONBOARDING.PIN.SUBTITLE' | translate }}
      </app-screen-heading>
    } @else {
      <app-screen-heading [title]="'ONBOARDING.PIN.REPEAT_TITLE' | translate">
        {{ 'ONBOARDING.PIN.REPEAT_SUBTITLE' | translate }}
      </app-screen-heading>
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
    // `next()` does not check the length itself, so without this guard a first entry of 123 would
    // be taken and asked for again.
    if (this.steps.canContinue()) this.steps.next();
  }
}
