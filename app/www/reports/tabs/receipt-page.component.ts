/*
 * Draws one batch of receipt rows while it is near the visible part of the list, and an empty box
 * of the same height otherwise. An observer measures the batch as it leaves and switches `isNear`,
 * so the scroll position holds while the rows are gone.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { ReportReceipt } from '../report-receipt';
import { ReceiptRowComponent } from './receipt-row.component';

/** Some rows of a list of thousands. Far from the screen they leave nothing but their height behind. */
@Component({
  selector: 'app-receipt-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ReceiptRowComponent],
  template: `
    @if (isNear()) {
      @for (row of rows(); track row.gelir_id; let i = $index) {
        <app-receipt-row
          [class.owed]="row.cari"
          [receipt]="row"
          [position]="before() + i + 1"
          (opened)="opened.emit(row.gelir_id)"
        />
      }
    }
  `,
  host: { class: 'block', '[style.height.px]': 'isNear() ? null : height' },
})
export class ReceiptPageComponent {
  readonly rows = input.required<readonly ReportReceipt[]>();
  /** How many rows stand above. */
  readonly before = input.required<number>();
  readonly opened = output<string>();

  /**
   * Starts as true because the height is known only once the rows have been drawn.
   */
  protected readonly isNear = signal(true);
  protected height = 0;

  constructor() {
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const watcher = new IntersectionObserver(
        (changes) => {
          // Several changes may arrive in one call; only the last tells where the page stands now.
          const { isIntersecting, boundingClientRect } = changes.at(-1)!;
          // Stored before `isNear` changes: `height` is no signal, so the redraw that `isNear`
          // causes has to find it ready.
          if (!isIntersecting) this.height = boundingClientRect.height;
          this.isNear.set(isIntersecting);
        },
        { root: page.parentElement, rootMargin: '150% 0px' },
      );
      // Starts after the first render, when the page has a parent to serve as root. With a parent
      // 600 pixels high, the margin keeps rows for 900 pixels above and below it.
      watcher.observe(page);
      destroyed.onDestroy(() => watcher.disconnect());
    });
  }
}
