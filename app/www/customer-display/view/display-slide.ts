import { SafeResourceUrl } from '@angular/platform-browser';

/** The screen to draw; anything else would be "welcome". */
export type CustomerDisplayMode = 'welcome' | 'order' | 'bank' | 'thanks';

/** Enough for the row that shows how far the slides are. */
export interface SlideReference {
  /** Stays while the same picture or video is meant, so a video plays on. */
  key: string;
  kind: 'image' | 'file' | 'iframe';
}

export interface DisplaySlide extends SlideReference {
  /** Of a player's page: marked as safe to embed. */
  src: string | SafeResourceUrl;
  title: string;
  subtitle: string;
}
