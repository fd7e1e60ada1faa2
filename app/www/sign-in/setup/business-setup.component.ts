/*
 * Chooses between welcome, wizard and creating screen by the current step. The providers sit here
 * because the switch destroys one screen before it shows the next: entries, PIN, logo and the
 * running creation outlive each change of step and are shared by all three screens. They go when
 * this component goes, which also ends the waiting in BusinessCreation.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { BusinessCreation } from './business-creation';
import { CreatingScreenComponent } from './creating-screen.component';
import { SetupEntries } from './setup-entries';
import { SetupLogo } from './setup-logo';
import { SetupPin } from './setup-pin';
import { SetupSteps } from './setup-steps';
import { SetupWizardComponent } from './setup-wizard.component';
import { WelcomeScreenComponent } from './welcome-screen.component';

/** Sets up the business of an account that has none yet. */
@Component({
  selector: 'app-business-setup',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CreatingScreenComponent, SetupWizardComponent, WelcomeScreenComponent],
  providers: [SetupEntries, SetupPin, SetupLogo, BusinessCreation, SetupSteps],
  template: `
    @switch (steps.step()) {
      @case ('welcome') {
        <app-welcome-screen />
      }
      @case ('creating') {
        <app-creating-screen />
      }
      @default {
        <app-setup-wizard />
      }
    }
  `,
  host: { class: 'contents' },
})
export class BusinessSetupComponent {
  protected readonly steps = inject(SetupSteps);
}
