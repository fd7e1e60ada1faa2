/*
 * Asks for the number of units the business has, worded after the chosen sector. The stepper and
 * the quick counts both write through `entries.setCount`, and both show what `deskCount` then
 * holds, so a pressed chip and the large figure cannot drift apart. The component keeps no number
 * of its own.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { StepperComponent } from '../../../shell/widgets/stepper.component';
import { ScreenHeadingComponent } from '../../frame/screen-heading.component';
import { Unit } from '../sector-presets';
import { SetupEntries } from '../setup-entries';

/**
 * Typed by `Unit`, so a unit added there does not compile until it has a title here.
 */
const titles: Readonly<Record<Unit, string>> = {
  masa: 'ONBOARDING.LAYOUT.TITLE_masa',
  kasa: 'ONBOARDING.LAYOUT.TITLE_kasa',
  koltuk: 'ONBOARDING.LAYOUT.TITLE_koltuk',
};

@Component({
  selector: 'app-layout-step',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ScreenHeadingComponent, StepperComponent, TranslatePipe],
  template: `
    <app-screen-heading [title]="title() | translate">
      {{ 'ONBOARDING.LAYOUT.SUBTITLE' | translate }}
    </app-screen-heading>
    <app-stepper
      round
      class="mx-auto my-6 max-w-sm"
      [least]="1"
      [less]="'ONBOARDING.LAYOUT.LESS' | translate"
      [more]="'ONBOARDING.LAYOUT.MORE' | translate"
      [value]="entries.deskCount()"
      (valueChange)="entries.setCount($event)"
    >
      <p class="text-center" aria-live="polite">
        <b class="figures block text-7xl leading-none font-bold">{{ entries.deskCount() }}</b>
        <span class="text-muted text-lg">{{ unitWord() | translate: { count: entries.deskCount() } }}</span>
      </p>
    </app-stepper>
    <div class="flex flex-wrap justify-center gap-2">
      @for (count of entries.def().quickCounts; track count) {
        <button
          type="button"
          class="chip figures min-w-14 justify-center"
          [attr.aria-pressed]="count === entries.deskCount()"
          (click)="entries.setCount(count)"
        >
          {{ count }}
        </button>
      }
    </div>
  `,
})
export class LayoutStepComponent {
  protected readonly entries = inject(SetupEntries);
  protected readonly title = computed(() => titles[this.entries.def().unit]);
  /**
   * Built from the unit, for example `ONBOARDING.UNIT_WORD.kasa`. Unlike the titles, the compiler
   * does not notice a unit without such a text. The template passes the count along, so that the
   * wording can depend on it.
   */
  protected readonly unitWord = computed(() => `ONBOARDING.UNIT_WORD.${this.entries.def().unit}`);
}
