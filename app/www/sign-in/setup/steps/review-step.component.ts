/*
 * Sums up the choices before the business is created. Both lists are computed from the shared
 * entries, so they follow a change made on an earlier step. The PIN row has four dots whatever the
 * length of the PIN, and thus shows neither its digits nor how many there are.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { TranslatePipe, Translations } from '../../../core/languages/translations';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { LineIconName } from '../../../shell/drawings/line-icons';
import { SetupDrawingComponent } from '../../drawings/setup-drawing.component';
import { ScreenHeadingComponent } from '../../frame/screen-heading.component';
import { SetupEntries } from '../setup-entries';
import { SetupLogo } from '../setup-logo';
import { SetupStep, SetupSteps } from '../setup-steps';

interface Row {
  /**
   * The question this row leads back to. For `pin`, `SetupSteps.goTo` empties the PIN, so it has
   * to be chosen and repeated again.
   */
  step: SetupStep;
  /**
   * Empty for the sector row, which has no line icon.
   */
  icon: LineIconName | '';
  value: string;
}

interface Preset {
  icon: LineIconName;
  label: string;
  value: string;
  /**
   * Missing where the preset is not a switch, as with the layout and the terms; false means a
   * switch that is off.
   */
  on?: boolean;
}

@Component({
  selector: 'app-review-step',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, SetupDrawingComponent, ScreenHeadingComponent, TranslatePipe],
  templateUrl: './review-step.component.html',
  styleUrls: ['../../frame/form.css', './review-step.component.css'],
})
export class ReviewStepComponent {
  private readonly translations = inject(Translations);
  protected readonly entries = inject(SetupEntries);
  protected readonly logo = inject(SetupLogo);
  protected readonly steps = inject(SetupSteps);

  /** What the owner has chosen, each with the way back to it. */
  protected readonly rows = computed<Row[]>(() => [
    { step: 'sector', icon: '', value: this.sectorText('NAME') },
    { step: 'info', icon: 'door', value: this.entries.name().trim() },
    { step: 'layout', icon: 'table', value: this.entries.unitText() },
    {
      step: 'pin',
      icon: 'lock',
      value: `${this.entries.firstName || this.translations.text('ONBOARDING.MANAGER')} · ••••`,
    },
  ]);

  /** What the business starts with. */
  protected readonly presets = computed<Preset[]>(() => {
    // Both come from the preset of the chosen sector, not from an answer of the owner.
    const { askGuests, kitchenTicket } = this.entries.def();
    return [
      { icon: 'table', label: 'ONBOARDING.PRESET.LAYOUT', value: this.entries.unitText() },
      { icon: 'users', label: 'ONBOARDING.PRESET.GUESTS', ...this.onOrOff(askGuests) },
      { icon: 'receipt', label: 'ONBOARDING.PRESET.KITCHEN', ...this.onOrOff(kitchenTicket) },
      { icon: 'note', label: 'ONBOARDING.PRESET.TERMS', value: this.sectorText('TERMS') },
    ];
  });

  private sectorText(text: 'NAME' | 'TERMS'): string {
    return this.translations.text(`ONBOARDING.SECTORS.${this.entries.sector()}.${text}`);
  }

  /**
   * Returns the text and the state together, so that spreading it into a row keeps the two in
   * agreement: false gives the text of `ONBOARDING.OFF` with `on: false`.
   */
  private onOrOff(on: boolean): Pick<Preset, 'value' | 'on'> {
    return { value: this.translations.text(on ? 'ONBOARDING.ON' : 'ONBOARDING.OFF'), on };
  }
}
