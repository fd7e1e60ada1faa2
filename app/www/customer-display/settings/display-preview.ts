import { Injectable, signal } from '@angular/core';
import { CustomerDisplayMode } from '../view/display-slide';

/** What the miniature at the top of the page shows. */
@Injectable()
export class DisplayPreview {
  readonly mode = signal<CustomerDisplayMode>('welcome');
  /** The place of the slide; it may lie behind the last one. */
  readonly index = signal(0);

  showSlide(index: number): void {
    this.mode.set('welcome');
    this.index.set(index);
  }
}
