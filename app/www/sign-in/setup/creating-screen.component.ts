/*
 * Shows four tasks being ticked off while BusinessCreation works. It starts nothing itself: the
 * count of finished tasks comes from createdTasks, and the list and the spoken status line both
 * derive from it. The name and the number of units come from the entries that the wizard has
 * filled.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { SetupDrawingComponent } from '../drawings/setup-drawing.component';
import { ScreenHeadingComponent } from '../frame/screen-heading.component';
import { SignInFrameComponent } from '../frame/sign-in-frame.component';
import { BusinessCreation } from './business-creation';
import { SetupEntries } from './setup-entries';

/** Ticks off what is done while the business comes into being. */
@Component({
  selector: 'app-creating-screen',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ScreenHeadingComponent, SetupDrawingComponent, SignInFrameComponent, TranslatePipe],
  template: `
    <app-sign-in-frame>
      <app-setup-drawing
        bandDrawing
        kind="store"
        shutter="rising"
        sign="open"
        [name]="entries.name()"
        [openLabel]="'ONBOARDING.SIGN_OPEN' | translate"
      />
      <app-screen-heading [title]="'ONBOARDING.CREATING.TITLE' | translate: { name: entries.name().trim() }">
        {{ 'ONBOARDING.CREATING.SUBTITLE' | translate }}
      </app-screen-heading>
      <p class="sr-only" role="status">{{ running() | translate: { units: entries.unitText() } }}</p>
      <ul class="mt-8 flex flex-col gap-5 text-lg">
        @for (task of tasks(); track task.key) {
          <li class="flex items-center gap-4" [class]="task.state">
            <svg viewBox="0 0 24 24" aria-hidden="true">
              <circle cx="12" cy="12" r="9.5" />
              <path pathLength="1" d="M7.5 12.4l3 3 6-6.4" />
            </svg>
            {{ task.key | translate: { units: entries.unitText() } }}
          </li>
        }
      </ul>
    </app-sign-in-frame>
  `,
  styleUrl: './creating-screen.component.css',
  host: { class: 'contents' },
})
export class CreatingScreenComponent {
  protected readonly entries = inject(SetupEntries);
  private readonly creation = inject(BusinessCreation);

  /**
   * The task at the index of the count is the running one: with 2 done, T1 and T2 are done, T3
   * runs and T4 waits. The timer stops at 2 and the count then jumps to 4, so T3 stays running
   * until the server has answered, and T4 goes straight from waiting to done.
   */
  protected readonly tasks = computed(() => {
    const done = this.creation.createdTasks();
    return ['T1', 'T2', 'T3', 'T4'].map((task, i) => ({
      key: `ONBOARDING.CREATING.${task}`,
      state: i < done ? 'done' : i === done ? 'running' : 'waiting',
    }));
  });
  /**
   * Screen readers hear this one task through the status line instead of the whole list. With all
   * four done no task is running, and the key is empty.
   */
  protected readonly running = computed(
    () => this.tasks().find(({ state }) => state === 'running')?.key ?? '',
  );
}
