/*
 * Chooses the texts that go with the current slide, or the house greeting where there is none. The
 * caller owns the slides, their index and their timing; what the media do goes back to it through
 * the outputs. The title is worked out first, and the words, the longest word and the key of the
 * text follow from it, so they change together. The one value that can be set in here is the logo.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { CustomerDisplayStyle } from '../../../core/settings/customer-display-style';
import { Translations } from '../../../core/languages/translations';
import { DisplaySlide, SlideReference } from '../display-slide';
import { BrandComponent, brandInitial } from '../pieces/brand.component';
import { CornerFrameComponent } from '../pieces/corner-frame.component';
import { TickerComponent, tickerParts } from '../pieces/ticker.component';
import { SlideProgressComponent } from './slide-progress.component';
import { SlideComponent } from './slide.component';

/** Between two guests: the pictures of the house, and a greeting. */
@Component({
  selector: 'app-welcome-view',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BrandComponent, CornerFrameComponent, SlideComponent, SlideProgressComponent, TickerComponent],
  templateUrl: './welcome-view.component.html',
  styleUrl: './welcome-view.component.css',
  host: {
    '[attr.data-look]': 'look()',
    '[class.is-animated]': 'animated()',
    '[class.is-bare]': 'bare()',
    '[class.is-empty]': '!slide()',
  },
})
export class WelcomeViewComponent {
  private readonly texts = inject(Translations);

  readonly look = input.required<CustomerDisplayStyle>();
  readonly animated = input.required<boolean>();
  /** Nothing but the slides. */
  readonly bare = input.required<boolean>();
  readonly restName = input.required<string>();
  readonly logoUrl = input.required<string>();
  /**
   * Null when there is no picture to show: the host is then marked empty and the title becomes the
   * greeting.
   */
  readonly slide = input.required<DisplaySlide | null>();
  readonly slides = input.required<readonly SlideReference[]>();
  readonly slideIndex = input.required<number>();
  readonly slideDurationMs = input.required<number>();
  readonly loopVideo = input.required<boolean>();

  readonly videoPlaying = output<void>();
  readonly videoEnded = output<void>();
  readonly mediaError = output<void>();
  readonly iframeLoaded = output<Event>();

  private readonly welcome = computed(() => this.texts.text('CUSTOMER_DISPLAY_PAGE.WELCOME'));
  /** The quiet look lets a picture without a title speak for itself. */
  protected readonly title = computed(
    () => this.slide()?.title.trim() || (this.look() === 'luks' && this.slide() ? '' : this.welcome()),
  );
  protected readonly subtitle = computed(() => this.slide()?.subtitle.trim() ?? '');
  /**
   * An empty title splits into one empty string, which the filter drops, so no word is left over.
   */
  protected readonly words = computed(() => this.title().split(/\s+/).filter(Boolean));
  /**
   * Counted in characters of the longest single word: a title of 3 and 9 letters gives 9, not 12.
   */
  protected readonly longest = computed(() => Math.max(...this.words().map((word) => word.length)));
  /** A list of one: the text is built anew, and enters anew, with whatever it says or belongs to. */
  protected readonly textKey = computed(() => [
    { key: [this.slide()?.key ?? '', this.title(), this.subtitle()].join('|') },
  ]);
  /**
   * Takes the greeting and not the title, so the ticker keeps its words while the slides change.
   */
  protected readonly tickerWelcome = computed(() => tickerParts(this.welcome(), this.restName()));
  protected readonly initial = computed(() => brandInitial(this.restName()));
  /**
   * Can be set from within, unlike a computed value, and returns to the input as soon as that
   * brings another address.
   */
  protected readonly logo = linkedSignal(() => this.logoUrl());
}
