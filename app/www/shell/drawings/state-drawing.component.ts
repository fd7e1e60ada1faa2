import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

/** Somebody outside the till is waited for: a phone or a card, how it went, and a ring that runs out meanwhile. */
@Component({
  selector: 'app-state-drawing',
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './state-drawing.component.html',
  styleUrl: './state-drawing.component.css',
  host: { 'aria-hidden': 'true', '[class]': 'state()' },
})
export class StateDrawingComponent {
  readonly subject = input<'phone' | 'card'>('phone');
  readonly state = input<'waiting' | 'done' | 'failed' | 'timeout'>('waiting');
  /** The share of the waiting time that is left. */
  readonly remaining = input(1);

  protected readonly hasRing = computed(() => ['waiting', 'done'].includes(this.state()));
  protected readonly ringOffset = computed(() => (this.state() === 'waiting' ? 1 - this.remaining() : 0));
  /** How it went, on a plate at the corner; a phone has room for a yes or no on its screen. */
  protected readonly plate = computed(() => {
    const state = this.state();
    return this.subject() === 'phone' && state !== 'timeout' ? undefined : signs[state];
  });
}

const signs: Record<string, string | undefined> = {
  done: 'm-7 .5 5 5L7-5',
  failed: 'm-5.5-5.5 11 11M5.5-5.5l-11 11',
  timeout: 'M0-8.5V0l6 4',
};
