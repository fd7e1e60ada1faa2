/*
 * Draws a small picture of a slide, with a play badge over videos and an icon for an image that
 * cannot be shown. The address comes from the slide, and a loading error blanks it until the
 * address changes.
 */
import { ChangeDetectionStrategy, Component, computed, input, linkedSignal } from '@angular/core';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { thumbnailOf } from './slide-facts';
import { Slide } from './slide-list';

/** A slide beside its name. */
@Component({
  selector: 'app-slide-thumbnail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent],
  template: `
    @if (src(); as src) {
      <img
        class="absolute inset-0 size-full object-cover"
        alt=""
        loading="lazy"
        [src]="src"
        (error)="isBroken.set(true)"
      />
    }
    @if (slide().type === 'video') {
      <span class="relative grid size-8 place-items-center rounded-full bg-black/60 text-white">
        <app-line-icon name="play" class="size-5" />
      </span>
    } @else if (!src()) {
      <app-line-icon name="image" />
    }
  `,
  host: {
    class:
      'bg-base-300 text-muted relative grid aspect-video w-24 shrink-0 place-items-center overflow-hidden rounded-lg',
  },
})
export class SlideThumbnailComponent {
  readonly slide = input.required<Slide>();

  private readonly address = computed(() => thumbnailOf(this.slide()));
  /**
   * Returns to false when the address changes, so a new picture gets its own try. Editing only the
   * title keeps the address equal and does not retry a broken one.
   */
  protected readonly isBroken = linkedSignal({ source: this.address, computation: () => false });
  protected readonly src = computed(() => (this.isBroken() ? '' : this.address()));
}
