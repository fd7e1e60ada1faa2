/*
 * Offers the sectors as cards, one for each entry of `SECTOR_PRESETS`. A tap stores the preset's
 * key in the shared entries, and the same key decides which card is marked as pressed and ticked.
 * Choosing does not move the wizard on, so the owner can compare and change before continuing.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { SetupDrawingComponent } from '../../drawings/setup-drawing.component';
import { ScreenHeadingComponent } from '../../frame/screen-heading.component';
import { SECTOR_PRESETS } from '../sector-presets';
import { SetupEntries } from '../setup-entries';

@Component({
  selector: 'app-sector-step',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, SetupDrawingComponent, ScreenHeadingComponent, TranslatePipe],
  template: `
    <app-screen-heading [title]="'ONBOARDING.SECTOR.TITLE' | translate">
      {{ 'ONBOARDING.SECTOR.SUBTITLE' | translate }}
    </app-screen-heading>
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
  /**
   * A field because a template reaches members of its class, not imported constants. A preset
   * added to the list gets its card by itself, but needs `NAME` and `HINT` texts under its key,
   * and `TERMS` for the review.
   */
  protected readonly presets = SECTOR_PRESETS;
}
