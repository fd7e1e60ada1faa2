/*
 * Turns the kind and state of a payment toast into what its template draws, with 'paid' as the
 * picture for any kind outside the list.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

/** The picture of a payment toast: what is waited for, and how it went. */
@Component({
  selector: 'app-payment-drawing',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [NgTemplateOutlet],
  templateUrl: './payment-drawing.component.html',
  styleUrl: './payment-drawing.component.css',
  host: { 'aria-hidden': 'true' },
})
export class PaymentDrawingComponent {
  readonly kind = input.required<string>();
  readonly state = input.required<string>();

  protected readonly drawing = computed(() =>
    ['pos', 'qr', 'waiter', 'bill'].includes(this.kind()) ? this.kind() : 'paid',
  );
  protected readonly isOver = computed(() => ['done', 'failed'].includes(this.state()));
  /**
   * Nine points, row by row, from 'M10.5 27h.01' to 'M19.5 36h.01'. Each stroke is only .01 long,
   * so it can show as no more than a dot.
   */
  protected readonly keys = [0, 1, 2].flatMap((row) =>
    [0, 1, 2].map((column) => `M${10.5 + column * 4.5} ${27 + row * 4.5}h.01`),
  );
}
