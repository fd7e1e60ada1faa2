import { TextParams } from '../../../core/languages/translations';
import { isEmbeddableMediaUrl, youtubeVideoId } from '../../media-source';
import { DisplaySlide } from '../../view/display-slide';
import { Slide } from './slide-list';

/** The picture that stands for a slide; '' for a video that has none. */
export function thumbnailOf({ type, url }: Slide): string {
  if (type === 'image') return url;
  const id = youtubeVideoId(url);
  return id && `https://img.youtube.com/vi/${id}/hqdefault.jpg`;
}

/** The preview shows videos as still pictures. */
export function previewSlide(slide: Slide): DisplaySlide {
  const { type, url, title, subtitle } = slide;
  return { key: `${type}|${url}`, kind: 'image', src: thumbnailOf(slide) || film, title, subtitle };
}

/** Stands for videos that have no picture of their own. */
const film = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 90"><path fill="#55514c" d="M0 0h160v90H0z"/>' +
    '<path fill="#fffc" d="M70 30l26 15-26 15z"/></svg>',
)}`;

/** What moves the slide on, as a key with its parameters. */
export function slideMeta({ type, url }: Slide, seconds: number): [key: string, params?: TextParams] {
  if (type === 'image') return ['SETTINGS.CUSTOMER_DISPLAY.META_IMAGE', { n: seconds }];
  if (/youtu/i.test(url)) return ['SETTINGS.CUSTOMER_DISPLAY.META_YOUTUBE'];
  if (/vimeo/i.test(url)) return ['SETTINGS.CUSTOMER_DISPLAY.META_VIMEO'];
  return ['SETTINGS.CUSTOMER_DISPLAY.META_FILE'];
}

/** What the person reads about a link before it is added; null while there is none. */
export function checkVideo(link: string): { isOk: boolean; text: string } | null {
  const url = link.trim();
  if (!url) return null;
  if (!isEmbeddableMediaUrl(url)) return { isOk: false, text: 'SETTINGS.CUSTOMER_DISPLAY.VIDEO_BAD' };
  if (/\.(mp4|webm|ogg)(\?.*)?$/i.test(url))
    return { isOk: true, text: 'SETTINGS.CUSTOMER_DISPLAY.VIDEO_OK_FILE' };
  if (/vimeo/i.test(url)) return { isOk: true, text: 'SETTINGS.CUSTOMER_DISPLAY.VIDEO_OK_VIMEO' };
  return { isOk: true, text: 'SETTINGS.CUSTOMER_DISPLAY.VIDEO_OK_YOUTUBE' };
}
