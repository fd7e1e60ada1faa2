/*
 * Three phone fields side by side: one bound both ways to a signal, a large one and a disabled one
 * with fixed numbers.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { PhoneInputComponent } from '../phone-input/phone-input.component';

@Component({
  selector: 'app-phone-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PhoneInputComponent],
  template: `
    <div class="grid gap-4 tablet:grid-cols-3">
      <app-phone-input [(phoneNumber)]="number" />
      <app-phone-input size="large" phoneNumber="5321234567" />
      <app-phone-input disabled phoneNumber="5321234567" />
    </div>
  `,
})
export class PhoneSamples {
  /**
   * Starts empty, so the first field shows its unfilled state.
   */
  protected readonly number = signal('');
}
