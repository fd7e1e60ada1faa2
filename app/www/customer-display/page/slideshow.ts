import { Signal, computed, effect, inject, linkedSignal } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { sameRecord } from '../../core/records/same-record';
import {
  CustomerDisplayMediaConfig,
  CustomerDisplayMediaItem,
} from '../../core/settings/customer-display-media';
import { toDisplayMediaSource } from '../media-source';
import { DisplaySlide } from '../view/display-slide';
import { heardFromPlayer } from './embedded-player';

/** A video that has not begun by then is skipped. */
const VIDEO_START_TIMEOUT_MS = 20_000;
/** A video is left then, also when it never tells its end. */
const VIDEO_MAX_MS = 30 * 60_000;
const AFTER_ERROR_MS = 1500;
/** When a slide that stands alone is tried again: displays are switched on before the network is there. */
const RETRY_MS = 30_000;
/** Some players tell their end in two messages; the second must not end the next slide. */
const SAME_END_MS = 1000;
const DEFAULT_SLIDE_MS = 6000;

/** The house's own pictures and videos, one after the other, as long as nobody is served. */
export class Slideshow {
  private readonly sanitizer = inject(DomSanitizer);

  /** The same list with every order that comes and goes. */
  private readonly items = computed(() => (this.media()?.enabled ? this.media()!.items : []), {
    equal: sameRecord,
  });
  /** A slide that stays the same stays the same object, so a video plays on. */
  readonly slides = linkedSignal<readonly CustomerDisplayMediaItem[], readonly DisplaySlide[]>({
    source: this.items,
    computation: (items, before) => {
      const known = new Map(before?.value.map((slide) => [slide.key, slide]));
      return items.flatMap((item, i) => {
        const repeats = items.slice(0, i).filter(({ url }) => url === item.url).length;
        const key = [item.type, item.url, items.length > 1 ? repeats : 'single'].join('|');
        return this.slideOf(item, key, items.length < 2, known.get(key)) ?? [];
      });
    },
  }).asReadonly();

  private readonly position = linkedSignal({
    source: computed(() =>
      this.items()
        .map(({ url }) => url)
        .join('\n'),
    ),
    computation: () => 0,
  });
  private readonly isAlone = computed(() => this.slides().length < 2);
  readonly index = computed(() => this.position() % (this.slides().length || 1));
  private readonly slide = computed<DisplaySlide | null>(() => this.slides()[this.index()] ?? null);
  /** Where no other slide takes over from a broken one, the house greets without. */
  readonly current = computed(() => (this.isAlone() && this.phase() === 'failed' ? null : this.slide()));
  readonly slideMs = computed(() => this.media()?.intervalMs ?? DEFAULT_SLIDE_MS);
  /** To be loaded before it is shown. */
  readonly nextImage = computed(() => {
    const next = this.slides()[(this.index() + 1) % this.slides().length];
    return !this.isAlone() && next.kind === 'image' ? (next.src as string) : '';
  });

  private readonly turn = computed(
    () => ({
      position: this.position(),
      key: this.slide()?.key,
      isRunning: this.isIdle() && !this.isAlone(),
      isVideo: this.slide()?.kind !== 'image',
      slideMs: this.slideMs(),
    }),
    { equal: sameRecord },
  );
  private readonly phase = linkedSignal<object, 'starting' | 'playing' | 'failed'>({
    source: this.turn,
    computation: () => 'starting',
  });

  private heardEndAt = -Infinity;

  constructor(
    private readonly media: Signal<CustomerDisplayMediaConfig | undefined>,
    private readonly isIdle: Signal<boolean>,
  ) {
    effect((onCleanup) => {
      if (!this.isAlone() || this.phase() !== 'failed') return;
      const timer = setTimeout(() => this.phase.set('starting'), RETRY_MS);
      onCleanup(() => clearTimeout(timer));
    });
    effect((onCleanup) => {
      if (!this.turn().isRunning) return;
      const timer = setTimeout(() => this.next(), this.restOfTurn());
      onCleanup(() => clearTimeout(timer));
    });
  }

  next(): void {
    if (!this.isAlone()) this.position.set((this.index() + 1) % this.slides().length);
  }

  /** Players from elsewhere tell the whole window what they do. */
  hear(message: MessageEvent<unknown>): void {
    const heard = heardFromPlayer(message);
    if (heard === 'playing') this.videoPlays();
    if (heard !== 'ended' || message.timeStamp - this.heardEndAt < SAME_END_MS) return;
    this.heardEndAt = message.timeStamp;
    this.next();
  }

  videoPlays(): void {
    this.phase.set('playing');
  }

  mediaFailed(): void {
    this.phase.set('failed');
  }

  private restOfTurn(): number {
    const phase = this.phase();
    if (phase === 'failed') return AFTER_ERROR_MS;
    if (!this.turn().isVideo) return this.turn().slideMs;
    return phase === 'playing' ? VIDEO_MAX_MS : VIDEO_START_TIMEOUT_MS;
  }

  /** Null for a video that nothing here can play. */
  private slideOf(
    { type, url, title, subtitle }: CustomerDisplayMediaItem,
    key: string,
    isSingle: boolean,
    known?: DisplaySlide,
  ): DisplaySlide | null {
    if (known) {
      const isSame = known.title === title && known.subtitle === subtitle;
      return isSame ? known : { ...known, title, subtitle };
    }
    if (type === 'image') return { key, kind: 'image', src: url, title, subtitle };
    const video = toDisplayMediaSource(url, { loop: isSingle });
    if (!video) return null;
    const { kind } = video;
    // Of an address that people type, only the number of the video is in it.
    const src = kind === 'iframe' ? this.sanitizer.bypassSecurityTrustResourceUrl(video.src) : video.src;
    return { key, kind, src, title, subtitle };
  }
}
