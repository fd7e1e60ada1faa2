/*
 * Turns each edit of a slide into a pair of functions for the form, one that makes the change and
 * one that takes it back. Both work on whatever list they are given, not on the list seen here, so
 * they can be run again or after changes from elsewhere. move() and write() return the slide as
 * changed, and the caller needs that copy to find it again.
 */
import { Injectable, computed, inject } from '@angular/core';
import { TextParams, Translations } from '../../../core/languages/translations';
import { DisplayForm } from '../display-form';
import { DisplayPreview } from '../display-preview';
import { Slide, copiesOf, moved, withCopies, withTexts } from './slide-list';

/** Longest texts, in characters. */
export const longest = { title: 80, subtitle: 160 } as const;

/** What is done with the slides: each step is saved at once, can be taken back, and shows in the preview. */
@Injectable()
export class SlideEditor {
  private readonly form = inject(DisplayForm);
  private readonly preview = inject(DisplayPreview);
  private readonly translations = inject(Translations);

  readonly slides = computed(() => this.form.expected().items);

  add(type: Slide['type'], url: string, texts = { title: '', subtitle: '' }): void {
    const { items, enabled } = this.form.expected();
    // At the end, however long the list is by then.
    const slide: Slide = { type, url, order: Infinity, ...texts };
    // The target is a number of copies, not "one more": with one copy present the change asks for
    // two and the undo for one, so a repeat adds nothing.
    const copies = copiesOf(items, slide);
    // The first slide also switches the display of slides on, and the undo restores the earlier
    // setting. Later additions leave it alone.
    const isFirst = !items.length;
    const key = type === 'video' ? 'CHANGE_ADDED_VIDEO' : 'CHANGE_ADDED_IMAGE';
    this.form.change(
      (now) => ({ items: withCopies(now.items, slide, copies + 1), ...(isFirst && { enabled: true }) }),
      this.text(key),
      (now) => ({ items: withCopies(now.items, slide, copies), ...(isFirst && { enabled }) }),
    );
    this.preview.showSlide(this.slides().length - 1);
  }

  remove(slide: Slide): void {
    // The undo puts the slide back at its old order, since withCopies inserts there.
    const copies = copiesOf(this.slides(), slide);
    const v = slide.title || this.text(slide.type === 'video' ? 'TYPE_VIDEO' : 'TYPE_IMAGE');
    this.form.change(
      ({ items }) => ({ items: withCopies(items, slide, copies - 1) }),
      this.text('CHANGE_REMOVED', { v }),
      ({ items }) => ({ items: withCopies(items, slide, copies) }),
    );
    this.preview.index.set(0);
  }

  /** Gives the slide as it is then. */
  move(slide: Slide, order: number): Slide {
    // The undo has to look for the slide at its new place, then send it to the old one.
    const there = { ...slide, order };
    this.form.change(
      ({ items }) => ({ items: moved(items, slide, order) }),
      this.text('CHANGE_ORDER', { n: order + 1 }),
      ({ items }) => ({ items: moved(items, there, slide.order) }),
    );
    this.preview.showSlide(order);
    return there;
  }

  /** Gives the slide as it is then. */
  write(slide: Slide, field: keyof typeof longest, value: string): Slide {
    const text = value.trim().slice(0, longest[field]);
    // Typing only spaces around the stored text ends here, without a change to save or undo.
    if (text === slide[field]) return slide;
    // The undo searches with the new text, because a slide that has shifted is matched by its
    // texts first.
    const written = { ...slide, [field]: text };
    this.form.change(
      ({ items }) => ({ items: withTexts(items, slide, { [field]: text }) }),
      this.text('CHANGE_TEXT'),
      ({ items }) => ({ items: withTexts(items, written, { [field]: slide[field] }) }),
    );
    return written;
  }

  private text(key: string, params?: TextParams): string {
    return this.translations.text('SETTINGS.CUSTOMER_DISPLAY.' + key, params);
  }
}
