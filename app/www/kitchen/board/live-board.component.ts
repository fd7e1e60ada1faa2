/*
 * Turns the raw tickets into the two halves of the board and keeps them current. New tickets first
 * update `readySince`, which remembers when they became ready; `halves` then splits the tickets by
 * that map and the running clock, and the board draws the result. Whoever uses it supplies the
 * configuration and the tickets and hears of `back`, while the loss of the connection is noticed
 * here.
 */
import {
  ChangeDetectionStrategy,
  Component,
  booleanAttribute,
  computed,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { sameRecord } from '../../core/records/same-record';
import { OrderScreenConfig } from '../../core/settings/order-screen-config';
import { runningTime } from '../../core/time/running-time';
import { CustomThemesService } from '../../shell/themes/custom-themes.service';
import { channelLoss } from '../channel-loss';
import { OrderScreenBoardComponent } from './order-screen-board.component';
import { OrderScreenTicket, readyMoments, splitTickets } from './tickets';

/** The board with its clock: it calls each number that becomes ready, and tells when it may be out of date. */
@Component({
  selector: 'app-live-board',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [OrderScreenBoardComponent, TranslatePipe],
  template: `
    <h1 class="sr-only">{{ 'ORDER_SCREEN.PAIR_BRAND' | translate }}</h1>
    <app-order-screen-board
      [theme]="theme()"
      [size]="config().size"
      [preparingCols]="config().preparingLayout === 'one' ? 1 : 2"
      [readyCols]="config().readyLayout === 'one' ? 1 : 2"
      [preparing]="halves().preparing"
      [ready]="halves().ready"
      [restName]="restName()"
      [logoUrl]="logoUrl()"
      [customerNote]="config().customerNote"
      [offline]="isOffline()"
      [showBack]="showBack()"
      (back)="back.emit()"
    />
  `,
  styles: `
    :host {
      display: block;
      flex: 1;
      min-height: 0;
      padding: env(safe-area-inset-top) env(safe-area-inset-right) env(safe-area-inset-bottom)
        env(safe-area-inset-left);
      background: var(--color-base-200);
    }
  `,
  host: { '[attr.data-theme]': 'theme() || null' },
})
export class LiveBoardComponent {
  private readonly themes = inject(CustomThemesService);

  readonly config = input.required<OrderScreenConfig>();
  readonly tickets = input.required<readonly OrderScreenTicket[]>();
  readonly restName = input('');
  readonly logoUrl = input('');
  readonly showBack = input(false, { transform: booleanAttribute });
  readonly back = output<void>();

  /** A theme that the business has deleted gives way to that of the device. */
  protected readonly theme = computed(() => {
    // The setting itself stays as it is; only the theme shown falls back.
    const { theme } = this.config();
    return this.themes.knows(theme) ? theme : '';
  });
  protected readonly isOffline = channelLoss();

  /**
   * Ticks each second, so `halves` is worked out again even when no new tickets arrive.
   */
  private readonly now = runningTime(1000);
  private readonly readySince = linkedSignal<readonly OrderScreenTicket[], ReadonlyMap<string, number>>({
    source: this.tickets,
    // The former map is handed in with each new list, since starting from nothing would lose the
    // moments noted before. On the first run `before` is undefined.
    computation: (tickets, before) => readyMoments(tickets, before?.value, Date.now()),
  });
  /**
   * Worked out at each tick, but when `sameRecord` finds the result unchanged, the old object
   * stays and the board is not drawn again for nothing.
   */
  protected readonly halves = computed(() => splitTickets(this.tickets(), this.readySince(), this.now()), {
    equal: sameRecord,
  });
}
