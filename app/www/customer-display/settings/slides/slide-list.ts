import { CustomerDisplayMediaItem } from '../../../core/settings/customer-display-media';

/**
 * Changes of the slides that hold for any state of the list: other tills change it too, and after a lost answer a change is
 * made again. A slide has no name of its own, and one picture may stand in the list twice.
 */
export type Slide = CustomerDisplayMediaItem;
export type Slides = readonly Slide[];

export const numbered = (slides: Slides): Slide[] => slides.map((slide, order) => ({ ...slide, order }));

/** Where the slide stands by now; -1 when it is gone. */
export function placeOf(slides: Slides, slide: Slide): number {
  const there = slides[slide.order];
  if (there && showsSame(there, slide)) return slide.order;
  const place = slides.findIndex((each) => isSame(each, slide));
  return place >= 0 ? place : slides.findIndex((each) => showsSame(each, slide));
}

export const copiesOf = (slides: Slides, slide: Slide): number =>
  slides.filter((each) => showsSame(each, slide)).length;

/** Adds the slide at its place when the list has fewer of its kind, and takes it out when it has more. */
export function withCopies(slides: Slides, slide: Slide, count: number): Slide[] {
  const copies = copiesOf(slides, slide);
  if (copies < count) return numbered(slides.toSpliced(slide.order, 0, slide));
  if (copies > count) return numbered(slides.toSpliced(placeOf(slides, slide), 1));
  return [...slides];
}

export function moved(slides: Slides, slide: Slide, to: number): Slide[] {
  const from = placeOf(slides, slide);
  const there = slides[to];
  if (from < 0 || (there && isSame(there, slide))) return [...slides];
  return numbered(slides.toSpliced(from, 1).toSpliced(to, 0, slides[from]));
}

export function withTexts(
  slides: Slides,
  slide: Slide,
  texts: Partial<Pick<Slide, 'title' | 'subtitle'>>,
): Slide[] {
  const place = placeOf(slides, slide);
  return slides.map((each, index) => (index === place ? { ...each, ...texts } : each));
}

const showsSame = (one: Slide, other: Slide): boolean => one.type === other.type && one.url === other.url;

const isSame = (one: Slide, other: Slide): boolean =>
  showsSame(one, other) && one.title === other.title && one.subtitle === other.subtitle;
