import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { stayAwake } from '../../core/native/stay-awake';
import { sameRecord } from '../../core/records/same-record';
import { recordOf } from '../../core/records/server-record';
import { PairedScreen } from '../../shell/pairing/paired-screen';
import { PairingPanelComponent } from '../../shell/pairing/pairing-panel.component';
import { CUSTOMER_DISPLAY } from '../../shell/pairing/screen-kind';
import {
  CUSTOMER_DISPLAY_THANKS_MS,
  CustomerDisplayLoyaltyReply,
  CustomerDisplayState,
  IDLE_DISPLAY,
  withoutGuest,
} from '../customer-display-state';
import { DisplayStageComponent } from './display-stage.component';
import { readDisplayState } from './read-display-state';

const READ_EVERY_MS = 30_000;
/** Some of its words may get lost on the way. */
const TILL_LOST_MS = 90_000;

/** The display on a device of its own, such as a tablet on the counter: the server carries between it and its till. */
@Component({
  selector: 'app-paired-display',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [DisplayStageComponent, PairingPanelComponent, TranslatePipe],
  template: `
    @if (screen.isPaired()) {
      <app-display-stage [state]="state()" (loyaltyReply)="reply($event)" />
    } @else {
      <app-pairing-panel
        [brand]="'CUSTOMER_DISPLAY_PAGE.PAIR_BRAND' | translate"
        [steps]="['CUSTOMER_DISPLAY_PAGE.PAIR_NOTE' | translate]"
        [code]="screen.code()"
        [warning]="warning()"
      />
    }
  `,
  host: { role: 'main', class: 'flex min-h-0 flex-1 flex-col' },
})
export class PairedDisplayComponent {
  private readonly translations = inject(Translations);

  private readonly told = signal(IDLE_DISPLAY);
  private readonly thanks = computed(() => this.told().thanks, { equal: sameRecord });
  /** A till that is switched off after its last guest does not say that the thanks are over. */
  private readonly areThanksOver = linkedSignal({ source: this.thanks, computation: () => false });
  private readonly at = computed(() => this.told().at);
  /** A till that has crashed takes back nobody's order: then only the house is left. */
  private readonly isTillLost = linkedSignal({ source: this.at, computation: () => false });
  protected readonly state = computed<CustomerDisplayState>(() => {
    if (this.isTillLost()) return withoutGuest(this.told());
    return this.areThanksOver() ? { ...this.told(), thanks: undefined } : this.told();
  });
  private heardAt = 0;
  protected readonly screen = new PairedScreen(
    CUSTOMER_DISPLAY,
    (content, askedAt) => this.show(content, askedAt),
    READ_EVERY_MS,
  );

  protected readonly warning = computed(() => {
    const isWarned = this.screen.isOffline() ? 'PAIR_OFFLINE' : this.screen.wasRemoved() && 'PAIR_REMOVED';
    return isWarned ? this.translations.text(`CUSTOMER_DISPLAY_PAGE.${isWarned}`) : '';
  });

  constructor() {
    stayAwake();
    effect((onCleanup) => {
      if (!this.thanks()) return;
      const timer = setTimeout(() => this.areThanksOver.set(true), CUSTOMER_DISPLAY_THANKS_MS);
      onCleanup(() => clearTimeout(timer));
    });
    effect((onCleanup) => {
      if (!this.at()) return;
      const timer = setTimeout(() => this.isTillLost.set(true), TILL_LOST_MS);
      onCleanup(() => clearTimeout(timer));
    });
    const pushes = inject(PrimarySocketService).fromEvent('customer_display_state');
    pushes.pipe(takeUntilDestroyed()).subscribe((push) => {
      const state = recordOf(recordOf(push)?.['state']);
      if (!state || !this.screen.isPaired()) return;
      this.heardAt = performance.now();
      this.told.set(readDisplayState(state));
    });
  }

  protected reply(reply: CustomerDisplayLoyaltyReply): void {
    this.screen.tell('customer_display_reply', { reply });
  }

  /** Null when the till has removed this display. */
  private show(content: unknown, askedAt: number): void {
    if (!content) return this.told.set(IDLE_DISPLAY);
    const state = recordOf(recordOf(content)?.['state']);
    // What was pushed after the question left is newer than its answer.
    if (state && askedAt > this.heardAt) this.told.set(readDisplayState(state));
  }
}
