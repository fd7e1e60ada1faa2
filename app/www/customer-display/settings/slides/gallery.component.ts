/*
 * Shows the sample pictures of one category and reports the one that is tapped; adding it is left
 * to the parent. The template tests for failure first, then for loaded categories, and otherwise
 * shows a spinner, so a failed load offers a retry instead of spinning on. Categories and the
 * selected one live in Gallery, not here. A picture without a title is announced by its category's
 * name, and one that is already a slide is dimmed and disabled.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { EmptyStateComponent } from '../../../shell/widgets/empty-state.component';
import { Gallery, SamplePicture } from './gallery';
import { SlideEditor } from './slide-editor';

/** The vendor's pictures, one category at a time. What is a slide already cannot be added again. */
@Component({
  selector: 'app-gallery',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [EmptyStateComponent, LineIconComponent, TranslatePipe],
  template: `
    @if (gallery.hasFailed()) {
      <app-empty-state kind="media" size="sm" [text]="'SETTINGS.CUSTOMER_DISPLAY.SAMPLES_FAILED' | translate">
        <button type="button" class="btn btn-large" (click)="gallery.load()">
          <app-line-icon name="refresh" />
          {{ 'SETTINGS.CUSTOMER_DISPLAY.SAMPLES_RETRY' | translate }}
        </button>
      </app-empty-state>
    } @else if (gallery.categories(); as categories) {
      <div class="-mx-4 flex gap-2 overflow-x-auto px-4 py-1">
        @for (category of categories; track category.id) {
          <button
            type="button"
            class="chip shrink-0"
            [attr.aria-pressed]="category.id === gallery.selectedId()"
            (click)="gallery.selectedId.set(category.id)"
          >
            {{ gallery.nameOf(category) }}
          </button>
        }
      </div>
      @if (gallery.selected(); as category) {
        <div class="grid grid-cols-2 gap-3">
          @for (picture of category.pictures; track $index) {
            @let isAdded = added().has(picture.url);
            @let name = gallery.textsOf(picture).title || gallery.nameOf(category);
            @let note = 'SETTINGS.CUSTOMER_DISPLAY.SAMPLE_ADDED' | translate;
            <button
              type="button"
              class="bg-base-300 rounded-field relative aspect-video overflow-hidden active:scale-98"
              [attr.aria-label]="isAdded ? name + ' — ' + note : name"
              [disabled]="isAdded"
              (click)="chosen.emit(picture)"
            >
              <img
                class="absolute inset-0 size-full object-cover"
                alt=""
                loading="lazy"
                [class.opacity-40]="isAdded"
                [src]="picture.url"
              />
              @if (isAdded) {
                <span class="tag bg-base-100 absolute top-2 left-2 gap-1">
                  <app-line-icon name="check" class="size-4" /> {{ note }}
                </span>
              }
            </button>
          }
        </div>
      }
    } @else {
      <div class="text-muted grid min-h-60 place-items-center"><span class="spinner"></span></div>
    }
  `,
  host: { class: 'flex min-w-0 flex-col gap-4' },
})
export class GalleryComponent {
  protected readonly gallery = inject(Gallery);
  private readonly editor = inject(SlideEditor);

  /**
   * Hands over the whole picture, since the parent needs its address as well as its texts.
   */
  readonly chosen = output<SamplePicture>();

  /**
   * Compares by exact address and follows the editor's slides: once a slide is deleted, its
   * picture can be chosen again. The set spares a search through all slides for each picture.
   */
  protected readonly added = computed(() => new Set(this.editor.slides().map(({ url }) => url)));

  constructor() {
    // Categories that are already there are used again without a request. An empty list counts as
    // loaded, as it is truthy; while there is none at all, opening the gallery asks anew. The call
    // is not awaited, and the template follows Gallery's signals instead.
    if (!this.gallery.categories()) void this.gallery.load();
  }
}
