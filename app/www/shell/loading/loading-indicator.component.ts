/*
 * Merges two loading streams into one flag that decides whether a full-window cover with an
 * animated loop is in the page at all; either stream is enough to show it.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { LoadingService } from '../../core/loading/loading.service';

/** Covers the window while the server is awaited, and takes every tap meanwhile. */
@Component({
  selector: 'app-loading-indicator',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (isLoading()) {
      <div class="cover">
        <svg viewBox="0 0 100 50" aria-hidden="true">
          <path
            pathLength="100"
            d="M50 25C40 10 31 6 22 6a19 19 0 0 0 0 38c9 0 18-4 28-19S69 6 78 6a19 19 0 0 1 0 38c-9 0-18-4-28-19Z"
          />
        </svg>
      </div>
    }
  `,
  styles: `
    .cover {
      position: fixed;
      inset: 0;
      z-index: 9999;
      display: grid;
      place-items: center;
      background: rgb(0 0 0 / 0.2);
    }

    svg {
      width: 4rem;
      fill: none;
      stroke: var(--color-base-content);
      stroke-width: 8;
      stroke-linecap: round;
      stroke-dasharray: 62 38;
      filter: drop-shadow(0 4px 10px rgb(0 0 0 / 0.45));
      animation: loop 1.3s linear infinite;
    }

    @keyframes loop {
      to {
        stroke-dashoffset: -100;
      }
    }
  `,
})
export class LoadingIndicatorComponent {
  private readonly loading = inject(LoadingService);
  /**
   * The initial value keeps the signal a plain boolean until the stream first emits. toSignal also
   * ends the subscription when the component is destroyed.
   */
  private readonly normal = toSignal(this.loading.loading$, { initialValue: false });
  private readonly overlay = toSignal(this.loading.overlayLoading$, { initialValue: false });

  /**
   * The cover stays through an overlap of the two and goes once both are false. While the first is
   * true, the second is not even read.
   */
  protected readonly isLoading = computed(() => this.normal() || this.overlay());
}
