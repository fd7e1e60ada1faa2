/*
 * Draws a form that confirms the closing of some branches and, where their platform opens them
 * again by itself, lets the person pick for how long. The wording and the choice of times are
 * computed from the branches passed in. Picking a time just sets a signal; the form is given
 * `close` as its save step, which hands the branches and the minutes to the shared service and
 * reports success without waiting for the platform.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { PLATFORMS } from '../../checks/platforms/platforms';
import { formatAppDate } from '../../core/formats/app-date';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { FormWindowComponent } from '../../shell/settings/form-window.component';
import { Branch, Branches, closesForAWhile } from './branches';

/** In minutes; 0 for the rest of the day. */
const CLOSE_DURATIONS = [30, 60, 120, 0];
const TEXTS = 'SETTINGS.INTEGRATION_RESTAURANTS.';

/** Asks before branches of one platform close, and for how long where the platform opens them again by itself. */
@Component({
  selector: 'app-close-branches',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormWindowComponent, TranslatePipe],
  template: `
    <app-form-window
      [title]="words().title"
      [note]="hasTimes() ? ('SETTINGS.INTEGRATION_RESTAURANTS.DURATION_NOTE' | translate) : ''"
      [confirm]="words().confirm"
      [save]="close"
      (closed)="closed.emit()"
    >
      @if (words().text; as text) {
        <p>{{ text }}</p>
      }
      @if (hasTimes()) {
        <div class="grid grid-cols-2 gap-2" role="radiogroup" [attr.aria-label]="words().title">
          @for (time of times; track time.minutes) {
            @let isChosen = time.minutes === minutes();
            <button
              type="button"
              role="radio"
              class="btn flex-col gap-0.5 py-3"
              [class.btn-tint]="isChosen"
              [attr.aria-checked]="isChosen"
              [attr.data-autofocus]="isChosen || null"
              (click)="minutes.set(time.minutes)"
            >
              {{ time.title }}
              <span class="text-sm font-normal">{{ time.until }}</span>
            </button>
          }
        </div>
      }
    </app-form-window>
  `,
})
export class CloseBranchesComponent {
  private readonly service = inject(Branches);
  private readonly translations = inject(Translations);

  /** One, or all open ones of a platform. */
  readonly branches = input.required<readonly Branch[]>();
  readonly closed = output<void>();

  /**
   * Starts at 0, so the rest of the day is the choice marked at first. Where no times are offered
   * it stays 0, and the service then sends a plain CLOSED.
   */
  protected readonly minutes = signal(0);
  /**
   * The first branch speaks for all, so the list must hold one platform and at least one branch;
   * an empty one would throw here.
   */
  private readonly platform = computed(() => this.branches()[0].rest.platform);
  protected readonly hasTimes = computed(() => closesForAWhile(this.platform()));
  /**
   * `title` and `text` are finished words, while `confirm` is handed on as a translation key.
   */
  protected readonly words = computed(() => {
    const [{ name }, ...others] = this.branches();
    // A single branch with times is asked about by name. Otherwise the title counts: three
    // branches leave two in `others`, so it says 3.
    if (!others.length && this.hasTimes())
      return { title: this.say('DURATION_TITLE'), text: name, confirm: `${TEXTS}ACTION_CLOSE_REST` };
    return {
      title: this.say('BULK_TITLE', { count: others.length + 1 }),
      text: this.say('BULK_DESC', { name: PLATFORMS[this.platform()].label }),
      confirm: `${TEXTS}CLOSE_ALL_SHORT`,
    };
  });
  /**
   * Worked out once, when the component is created, so the times stand still while the form is
   * open: at 14:10 they read 14:40, 15:10 and 16:10. The service counts the minutes again from the
   * moment the change starts. `say` needs `translations`, which must therefore be declared above
   * this field.
   */
  protected readonly times = CLOSE_DURATIONS.map((minutes) => ({
    minutes,
    title: this.say(`DURATION_${minutes || 'TODAY'}`),
    until: minutes
      ? this.say('UNTIL_TIME', { time: formatAppDate(Date.now() + minutes * 60_000, 'time') })
      : this.say('UNTIL_TODAY'),
  }));

  /** The platform may take its time: the branches themselves show how it goes. */
  protected readonly close = async (): Promise<boolean> => {
    // The service drops this call if another change is still running, and shows failures and the
    // way to undo in its own toasts.
    void this.service.close(this.branches(), this.minutes());
    return true;
  };

  private say(key: string, params?: Record<string, string | number>): string {
    return this.translations.text(`${TEXTS}${key}`, params);
  }
}
