/*
 * Draws a picture, an optional title and text, and then whatever the parent puts between the tags.
 * The picture is looked up by name in a table of shapes, and each shape gives the class, path data
 * and transform of one path element. An empty title or text leaves its paragraph out.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { cardsDrawing, emptyDrawings } from './empty-state-drawings';

/** Stands where a list is empty or a search found nothing; its content are the buttons that lead on. */
@Component({
  selector: 'app-empty-state',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <svg viewBox="0 0 160 120" aria-hidden="true">
      <ellipse class="shadow" cx="80" cy="110" rx="56" ry="5" />
      @for (shape of drawing(); track shape) {
        <path [attr.class]="shape[0]" [attr.d]="shape[1]" [attr.transform]="shape[2]" />
      }
    </svg>
    @if (title()) {
      <p class="title">{{ title() }}</p>
    }
    @if (text()) {
      <p class="text">{{ text() }}</p>
    }
    <div class="actions"><ng-content /></div>
  `,
  styleUrl: './empty-state.component.css',
  host: { class: 'empty-state', role: 'status', '[class.empty-state--sm]': "size() === 'sm'" },
})
export class EmptyStateComponent {
  readonly kind = input('box');
  readonly title = input('');
  readonly text = input('');
  readonly size = input<'md' | 'sm'>('md');

  /**
   * A kind that is missing from the table falls back to the cards drawing, so a misspelt name
   * still shows a picture.
   */
  protected readonly drawing = computed(() => emptyDrawings[this.kind()] ?? cardsDrawing);
}
