import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { runningTime } from '../../core/time/running-time';
import { BrandMarkComponent } from '../frames/navigation/brand-mark.component';
import { LineIconComponent } from '../drawings/line-icon.component';
import { PairCode } from './public.service';

/** Fills a screen that waits to be linked: its code, to be read from across the room, and what to do with it. */
@Component({
  selector: 'app-pairing-panel',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BrandMarkComponent, LineIconComponent, TranslatePipe],
  template: `
    <p class="brand"><app-brand-mark /> {{ brand() }}</p>
    <div class="middle">
      @if (title()) {
        <h1>{{ title() }}</h1>
      }
      <p
        class="code"
        role="img"
        [attr.aria-label]="code()?.code ?? ('ORDER_SCREEN.PAIR_LOADING' | translate)"
      >
        @for (part of parts(); track $index) {
          <span>
            @for (sign of part; track $index) {
              <b [class.missing]="!code()">{{ sign }}</b>
            }
          </span>
        }
      </p>
      <ol [class.single]="steps().length < 2">
        @for (step of steps(); track step) {
          <li>{{ step }}</li>
        }
      </ol>
    </div>
    <div class="foot" role="status">
      @if (warning(); as warning) {
        <p class="warning"><app-line-icon name="info" /> {{ warning }}</p>
      }
      <p>
        {{
          code()
            ? ('ORDER_SCREEN.PAIR_EXPIRES' | translate: { n: minutes() })
            : ('ORDER_SCREEN.PAIR_LOADING' | translate)
        }}
      </p>
    </div>
  `,
  styleUrl: './pairing-panel.component.css',
  host: { 'data-theme': 'kontrast-koyu' },
})
export class PairingPanelComponent {
  readonly brand = input.required<string>();
  readonly title = input('');
  /** What the staff does, in order. */
  readonly steps = input.required<readonly string[]>();
  readonly code = input.required<PairCode | null>();
  /** What stands in the way. */
  readonly warning = input('');

  /** Six digits are easier to carry to the till as two times three. */
  protected readonly parts = computed(() => {
    const code = this.code()?.code ?? '······';
    return code.length === 6 ? [code.slice(0, 3), code.slice(3)] : [code];
  });
  protected readonly minutes = computed(() => {
    // A new code comes between two ticks, and would last a minute longer by the last one.
    const now = Math.max(this.now(), Date.now());
    return Math.max(1, Math.ceil(((this.code()?.expiresAt ?? 0) - now) / 60_000));
  });
  private readonly now = runningTime(1000);
}
