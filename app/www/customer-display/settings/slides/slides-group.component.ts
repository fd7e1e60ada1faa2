/*
 * Lists the slides of the form as buttons, followed by a button to add one. It changes nothing
 * itself: a tap emits the slide or the wish to add, and the parent decides what opens. The rows
 * are computed from the form's value, so a change there redraws the list, its count and the
 * descriptions together. Rows are tracked by position, because the same picture may stand in the
 * list twice and has no id to tell it apart.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { EmptyStateComponent } from '../../../shell/widgets/empty-state.component';
import { DisplayForm, secondsOf } from '../display-form';
import { slideMeta } from './slide-facts';
import { Slide } from './slide-list';
import { SlideThumbnailComponent } from './slide-thumbnail.component';

/** What plays while no order is open, in its order. */
@Component({
  selector: 'app-slides-group',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    EmptyStateComponent,
    LineIconComponent,
    SettingsGroupComponent,
    SlideThumbnailComponent,
    TranslatePipe,
  ],
  template: `
    <app-settings-group
      [title]="'SETTINGS.CUSTOMER_DISPLAY.GROUP_SLIDES' | translate"
      [count]="'' + rows().length"
      [note]="'SETTINGS.CUSTOMER_DISPLAY.SLIDES_NOTE' | translate"
    >
      @for (row of rows(); track $index) {
        <button
          type="button"
          class="active:bg-base-200 flex min-h-18 w-full items-center gap-4 px-4 py-2 text-left"
          aria-haspopup="dialog"
          (click)="opened.emit(row.slide)"
        >
          <app-slide-thumbnail [slide]="row.slide" />
          <span class="min-w-0 flex-1">
            <span class="block truncate font-semibold" [class.text-muted]="!row.slide.title">
              {{ row.slide.title || ('SETTINGS.CUSTOMER_DISPLAY.UNTITLED' | translate) }}
            </span>
            <span class="text-muted block text-sm leading-snug">
              {{ row.meta[0] | translate: row.meta[1] }}
            </span>
          </span>
          <app-line-icon name="forward" class="text-muted size-5" />
        </button>
      } @empty {
        <app-empty-state
          kind="media"
          size="sm"
          [title]="'SETTINGS.CUSTOMER_DISPLAY.EMPTY_SLIDES' | translate"
        />
      }
      <button
        type="button"
        class="text-primary active:bg-base-200 flex min-h-16 w-full items-center gap-4 px-4 font-semibold"
        aria-haspopup="dialog"
        (click)="adding.emit()"
      >
        <app-line-icon name="plus" />
        {{ 'SETTINGS.CUSTOMER_DISPLAY.ADD_SLIDE' | translate }}
      </button>
    </app-settings-group>
  `,
  host: { class: 'block' },
})
export class SlidesGroupComponent {
  private readonly form = inject(DisplayForm);

  /**
   * Carries the slide as the row held it at the tap, including its order, which is how the list
   * can find it later among its likes.
   */
  readonly opened = output<Slide>();
  readonly adding = output<void>();

  protected readonly rows = computed(() => {
    const media = this.form.value();
    // Only images use the seconds: at 6 seconds an image gets its key with { n: 6 }, while a video
    // gets a key alone and row.meta[1] is undefined. The seconds belong to the whole display, so
    // they are the same for each row.
    return media.items.map((slide) => ({ slide, meta: slideMeta(slide, secondsOf(media)) }));
  });
}
