import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { SetupDrawingComponent } from '../../drawings/setup-drawing.component';
import { SECTOR_PRESETS } from '../sector-presets';
import { SetupEntries } from '../setup-entries';
import { StepHeadingComponent } from './step-heading.component';

@Component({
  selector: 'app-sector-step',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, SetupDrawingComponent, StepHeadingComponent, TranslatePipe],
  template: `
    <app-step-heading
      [title]="'ONBOARDING.SECTOR.TITLE' | translate"
      [subtitle]="'ONBOARDING.SECTOR.SUBTITLE' | translate"
    />
    <div class="cards">
      @for (preset of presets; track preset.key) {
        <button
          type="button"
          class="choice"
          [attr.aria-pressed]="preset.key === entries.sector()"
          (click)="entries.selectSector(preset.key)"
        >
          <app-setup-drawing class="picture" kind="sector" [sector]="preset.key" />
          <span class="text">
            <b>{{ 'ONBOARDING.SECTORS.' + preset.key + '.NAME' | translate }}</b>
            <span class="hint">{{ 'ONBOARDING.SECTORS.' + preset.key + '.HINT' | translate }}</span>
          </span>
          @if (preset.key === entries.sector()) {
            <app-line-icon class="tick size-5" name="check" />
          }
        </button>
      }
    </div>
  `,
  styleUrl: './sector-step.component.css',
})
export class SectorStepComponent {
  protected readonly entries = inject(SetupEntries);
  protected readonly presets = SECTOR_PRESETS;
}
