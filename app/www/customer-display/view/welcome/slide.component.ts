import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { CustomerDisplayStyle } from '../../../core/settings/customer-display-style';
import { DisplaySlide } from '../display-slide';

/** A picture, a video, or the page of a player, over the whole of its place. */
@Component({
  selector: 'app-slide',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @switch (slide().kind) {
      @case ('iframe') {
        <iframe
          title=""
          [src]="slide().src"
          allow="autoplay; encrypted-media; picture-in-picture"
          referrerpolicy="strict-origin-when-cross-origin"
          tabindex="-1"
          (load)="iframeLoaded.emit($event)"
        ></iframe>
      }
      @case ('file') {
        <video
          autoplay
          playsinline
          preload="auto"
          [muted]="true"
          [src]="slide().src"
          [loop]="loopVideo()"
          (loadeddata)="onVideoReady($event)"
          (playing)="videoPlaying.emit()"
          (ended)="videoEnded.emit()"
          (error)="mediaError.emit()"
        ></video>
      }
      @default {
        @if (slide().src) {
          <img alt="" [src]="slide().src" (error)="mediaError.emit()" />
        }
      }
    }
  `,
  styleUrl: './slide.component.css',
  host: { '[attr.data-look]': 'look()', '[class.is-animated]': 'animated()' },
})
export class SlideComponent {
  readonly look = input.required<CustomerDisplayStyle>();
  readonly animated = input.required<boolean>();
  readonly slide = input.required<DisplaySlide>();
  readonly loopVideo = input.required<boolean>();

  readonly videoPlaying = output<void>();
  readonly videoEnded = output<void>();
  readonly mediaError = output<void>();
  readonly iframeLoaded = output<Event>();

  /** Engines start a video by themselves only while it is silent, and some forget the attribute. */
  protected async onVideoReady(event: Event): Promise<void> {
    const video = event.target as HTMLVideoElement;
    video.muted = true;
    try {
      await video.play();
    } catch {
      // A slide that has gone in the meantime cannot play either, and nobody waits for it. One that stands alone shows its
      // first picture.
      if (video.isConnected && !this.loopVideo()) this.mediaError.emit();
    }
  }
}
