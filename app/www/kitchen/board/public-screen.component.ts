/*
 * Shows the live board once the screen is paired and the pairing panel until then. Content that
 * PairedScreen hands over goes through show, which passes the theme on and turns the raw record
 * into the four inputs of the board. The socket event's own data is not used: it only makes the
 * paired screen refresh.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { stayAwake } from '../../core/native/stay-awake';
import { recordOf, textOf } from '../../core/records/server-record';
import { normalizeOrderScreenConfig } from '../../core/settings/order-screen-config';
import { restLogoUrl } from '../../core/settings/rest-logo';
import { PairedScreen } from '../../shell/pairing/paired-screen';
import { PairingPanelComponent } from '../../shell/pairing/pairing-panel.component';
import { PICKUP_BOARD } from '../../shell/pairing/screen-kind';
import { CustomTheme } from '../../shell/themes/custom-theme';
import { CustomThemesService } from '../../shell/themes/custom-themes.service';
import { LiveBoardComponent } from './live-board.component';
import { readTickets } from './tickets';

/** The pickup board on a television that nobody signs in to: the server says what it shows. */
@Component({
  selector: 'app-public-screen',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LiveBoardComponent, PairingPanelComponent, TranslatePipe],
  template: `
    @if (screen.isPaired()) {
      <app-live-board
        [config]="board().config"
        [tickets]="board().tickets"
        [restName]="board().restName"
        [logoUrl]="board().logoUrl"
      />
    } @else {
      <app-pairing-panel
        [brand]="'ORDER_SCREEN.PAIR_BRAND' | translate"
        [title]="'ORDER_SCREEN.PAIR_TITLE' | translate"
        [steps]="steps()"
        [code]="screen.code()"
        [warning]="warning()"
      />
    }
  `,
  host: { role: 'main', class: 'flex min-h-0 flex-1 flex-col' },
})
export class PublicScreenComponent {
  private readonly themes = inject(CustomThemesService);
  private readonly translations = inject(Translations);

  /**
   * Read from null so that the template has a whole object to bind before the first content comes.
   */
  protected readonly board = signal(readBoard(null));
  /**
   * Stands below themes and board because show uses both: fields are set in their order, so even a
   * callback during construction would find them.
   */
  protected readonly screen = new PairedScreen(PICKUP_BOARD, (content) => this.show(content));

  protected readonly steps = computed(() =>
    ['PAIR_STEP1', 'PAIR_STEP2', 'PAIR_STEP3'].map((step) => this.translations.text(`ORDER_SCREEN.${step}`)),
  );
  /**
   * Being offline goes before having been removed: when both are true, only the offline text
   * shows. With neither, the warning is empty.
   */
  protected readonly warning = computed(() => {
    if (this.screen.isOffline()) return this.translations.text('ORDER_SCREEN.OFFLINE');
    return this.screen.wasRemoved() ? this.translations.text('ORDER_SCREEN.PAIR_REMOVED') : '';
  });

  constructor() {
    stayAwake();
    const changes = inject(PrimarySocketService).fromEvent('order_screen_update');
    // Without an argument, takeUntilDestroyed works only where services are injected, so the
    // subscription belongs in the constructor.
    changes.pipe(takeUntilDestroyed()).subscribe(() => this.screen.refresh());
  }

  private show(content: unknown): void {
    // Taken from the raw content, not from the normalized config. The themes service is called for
    // content without a custom_theme too, so it also hears when there is none.
    const theme = recordOf(recordOf(recordOf(content)?.['config'])?.['custom_theme']);
    this.themes.applyScreenTheme(theme as CustomTheme | null);
    this.board.set(readBoard(content));
  }
}

/**
 * With mode 'off' the tickets that came along are dropped, while name, logo and config still get
 * through. Any other mode, even a missing one, reads them.
 */
function readBoard(content: unknown) {
  const board = recordOf(content);
  const rest = recordOf(board?.['rest']);
  return {
    restName: textOf(rest?.['name']),
    logoUrl: restLogoUrl(rest),
    config: normalizeOrderScreenConfig(board?.['config']),
    tickets: board?.['mode'] === 'off' ? [] : readTickets(board?.['tickets']),
  };
}
