import { ChangeDetectionStrategy, Component, booleanAttribute, input } from '@angular/core';

/** A band of texts that runs on without a seam: when the first copy has left, the second stands where it stood. */
@Component({
  selector: 'app-ticker',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="band">
      @for (copy of [0, 1]; track copy) {
        <div class="copy">
          @for (part of parts(); track $index) {
            <span>{{ part }}</span>
            <svg viewBox="0 0 24 24">
              <path d="M12 0c1 7.5 4.5 11 12 12-7.5 1-11 4.5-12 12-1-7.5-4.5-11-12-12 7.5-1 11-4.5 12-12z" />
            </svg>
          }
        </div>
      }
    </div>
  `,
  styleUrl: './ticker.component.css',
  host: { '[class.is-animated]': 'animated()', 'aria-hidden': 'true' },
})
export class TickerComponent {
  readonly parts = input.required<readonly string[]>();
  readonly animated = input(false, { transform: booleanAttribute });
}

/** A greeting and the house, often enough to fill a band. */
export function tickerParts(text: string, restName: string): string[] {
  const parts = [text, restName.trim()].filter(Boolean);
  return [...parts, ...parts, ...parts, ...parts];
}
