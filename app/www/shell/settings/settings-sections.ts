import { ElementRef, Injectable, computed, effect, inject, signal } from '@angular/core';
import { MotionPreferenceService } from '../../core/motion/motion-preference.service';

export interface Section {
  readonly title: () => string;
  readonly element: HTMLElement;
}

/** A section is being read while it crosses this part of the page: below the search field, in the upper half. */
const READING = '-120px 0px -55% 0px';

/** The titled groups of one settings page, from top to bottom: the one being read, and the way to each. */
@Injectable()
export class SettingsSections {
  private readonly page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly motion = inject(MotionPreferenceService);

  private readonly all = signal<readonly Section[]>([]);
  readonly list = computed(() =>
    this.all()
      .filter(({ title }) => title())
      .toSorted((a, b) => (isBefore(a.element, b.element) ? -1 : 1)),
  );
  private readonly reached = signal<Section | null>(null);
  readonly current = computed(() => {
    const [reached, list] = [this.reached(), this.list()];
    return reached && list.includes(reached) ? reached : list.at(0);
  });
  /** On the way to a chosen section, those that pass by don't count; the last ones never reach the top. */
  private isOnTheWay = false;

  constructor() {
    effect((onCleanup) => {
      const list = this.list();
      if (!('IntersectionObserver' in globalThis)) return;
      const crossing = new Set<Element>();
      const observer = new IntersectionObserver(
        (changes) => {
          for (const { target, isIntersecting } of changes)
            crossing[isIntersecting ? 'add' : 'delete'](target);
          const first = list.find(({ element }) => crossing.has(element));
          if (first && !this.isOnTheWay) this.reached.set(first);
        },
        { root: this.page, rootMargin: READING },
      );
      for (const { element } of list) observer.observe(element);
      onCleanup(() => observer.disconnect());
    });
  }

  /** Gives the way to take it off the list again. */
  add(section: Section): () => void {
    this.all.update((all) => [...all, section]);
    return () => this.all.update((all) => all.filter((each) => each !== section));
  }

  goTo(section: Section): void {
    this.reached.set(section);
    this.isOnTheWay = true;
    section.element.scrollIntoView({ behavior: this.motion.level() === 'full' ? 'smooth' : 'auto' });
  }

  /** The page rests, or the person scrolls it. */
  arrive(): void {
    this.isOnTheWay = false;
  }
}

const isBefore = (one: Node, other: Node): boolean =>
  !!(one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING);
