import {
  ChangeDetectionStrategy,
  Component,
  booleanAttribute,
  computed,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { getCurrentLocale } from '../../core/languages/current-locale';
import { TranslatePipe } from '../../core/languages/translations';
import { runningTime } from '../../core/time/running-time';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { AutoScrollDirective } from './auto-scroll.directive';
import { TicketGridComponent } from './ticket-grid.component';
import { BoardTicket } from './tickets';

const ORDER_SCREEN_SIZE_SCALE: Readonly<Record<string, number>> = {
  normal: 0.85,
  buyuk: 1.15,
  cok_buyuk: 1.5,
};

const CLOCK_MS = 15_000;

/**
 * The pickup board as guests see it from across the room. It takes the size of its place: everything is measured in parts of
 * the board's width, so a small preview looks like a television.
 */
@Component({
  selector: 'app-order-screen-board',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AutoScrollDirective, LineIconComponent, TicketGridComponent, TranslatePipe],
  templateUrl: './order-screen-board.component.html',
  styleUrl: './order-screen-board.component.css',
  host: {
    '[attr.data-theme]': 'theme() || null',
    '[class.still]': 'still()',
    '[style.--size]': 'scale()',
  },
})
export class OrderScreenBoardComponent {
  /** '' follows the theme around it. */
  readonly theme = input('');
  readonly size = input('buyuk');
  readonly preparingCols = input(2);
  readonly readyCols = input(2);
  readonly preparing = input<readonly BoardTicket[]>([]);
  /** The latest first. */
  readonly ready = input<readonly BoardTicket[]>([]);
  readonly restName = input('');
  readonly logoUrl = input('');
  readonly customerNote = input(true);
  readonly offline = input(false);
  readonly showBack = input(false, { transform: booleanAttribute });
  /** A preview, in which nothing moves. */
  readonly still = input(false, { transform: booleanAttribute });
  readonly back = output<void>();

  protected readonly scale = computed(
    () => ORDER_SCREEN_SIZE_SCALE[this.size()] ?? ORDER_SCREEN_SIZE_SCALE['buyuk'],
  );
  protected readonly restReady = computed(() => this.ready().slice(1));
  protected readonly initial = computed(
    () => [...this.restName().trim()][0]?.toLocaleUpperCase(getCurrentLocale()) ?? 'K',
  );
  /** A logo that cannot be loaded gives way to the initial. */
  protected readonly logo = linkedSignal(() => this.logoUrl());

  private readonly now = runningTime(CLOCK_MS, { isWanted: () => !this.still() });
  private readonly formats = computed(() => ({
    clock: new Intl.DateTimeFormat(getCurrentLocale(), { hour: '2-digit', minute: '2-digit' }),
    date: new Intl.DateTimeFormat(getCurrentLocale(), { weekday: 'long', day: 'numeric', month: 'long' }),
  }));
  protected readonly clock = computed(() => this.formats().clock.format(this.now()));
  protected readonly date = computed(() => this.formats().date.format(this.now()));
}
