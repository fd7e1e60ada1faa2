/*
 * Holds the state of the window in which the guests' screen is picked. The choice itself is kept
 * by DisplayChoice and its link; just the pairing step is remembered here. From the link's signals
 * the window derives what the wired part can offer and whether a browser window still has to be
 * opened, so both follow when permission, target or screens change. DisplayChoice has to be
 * provided further up, as this component does not provide it.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output, signal } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { deployment } from '../../../core/requests/environment';
import { customerDisplayWebUrl } from '../../../core/requests/public-web';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { PairTexts, PairWindowComponent } from '../../../shell/pairing/pair-window.component';
import { isOnline } from '../../../shell/pairing/public.service';
import { CUSTOMER_DISPLAY } from '../../../shell/pairing/screen-kind';
import { SettingsGroupComponent } from '../../../shell/settings/settings-group.component';
import { CloseButtonComponent } from '../../../shell/widgets/close-button.component';
import { IconButtonComponent } from '../../../shell/widgets/icon-button.component';
import { WindowHeaderComponent } from '../../../shell/widgets/window-header.component';
import { WindowComponent } from '../../../shell/window/window.component';
import { DisplayChoice } from './display-choice';
import { ScreenStateComponent } from './screen-state.component';

/** Chooses the screen that the guests of this till see: one that is plugged in, or one that is paired. */
@Component({
  selector: 'app-screen-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    IconButtonComponent,
    LineIconComponent,
    PairWindowComponent,
    ScreenStateComponent,
    SettingsGroupComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './screen-window.component.html',
  styles: `
    .choice {
      display: flex;
      flex: 1;
      min-width: 0;
      min-height: 4rem;
      align-items: center;
      gap: 1rem;
      padding: 0.5rem 1rem;
      text-align: left;

      &:active:not(:disabled) {
        background: var(--color-base-200);
      }

      &:disabled {
        color: var(--color-muted);
      }
    }

    .mark {
      display: grid;
      flex-shrink: 0;
      place-items: center;
      width: 1.5rem;
      height: 1.5rem;
      border: 2px solid var(--color-muted);
      border-radius: 50%;

      [aria-checked='true'] > & {
        border: 0.4375rem solid var(--color-primary);
      }
    }
  `,
})
export class ScreenWindowComponent {
  protected readonly choice = inject(DisplayChoice);
  protected readonly link = this.choice.link;

  readonly closed = output<void>();

  protected readonly isPairing = signal(false);
  /**
   * Read once, as the platform does not change while the window is open.
   */
  protected readonly isInBrowser = this.link.platform === 'web';
  /** What there is to choose from, or why there is nothing. */
  protected readonly wired = computed(() => {
    // The order matters: support comes first, then permission, and the list counts after both. An
    // unsupported browser gives 'unknown' even if permission is missing too. Outside a browser the
    // first two cases are skipped, so a desktop till without a selectable screen gives 'none'.
    if (this.isInBrowser && !this.link.browserScreensSupported) return 'unknown';
    if (this.isInBrowser && !this.link.screensAllowed()) return 'to ask';
    return this.link.selectableScreens().length ? 'list' : 'none';
  });
  protected readonly canAsk = computed(() => this.wired() === 'to ask');
  /** A browser opens a window only after a tap, so the way to it stays until there is one. */
  protected readonly canOpen = computed(() => {
    // A wireless target needs no window here, so with permission given the result is false.
    // Without permission it stays true in a browser, even when a wired target has its window open.
    const isMissing = this.link.target().kind === 'wired' && !this.link.browserWindowOpen();
    return this.isInBrowser && (isMissing || !this.link.screensAllowed());
  });
  /**
   * Names the connection for the texts: everything but iOS gets HDMI, the web included.
   */
  protected readonly via = this.link.platform === 'ios' ? 'AirPlay' : 'HDMI';

  protected readonly kind = CUSTOMER_DISPLAY;
  protected readonly address = customerDisplayWebUrl(deployment.apiUrl);
  /**
   * The constant stands below the class. That works because fields are filled when an instance is
   * created, after the whole module has run.
   */
  protected readonly texts = texts;
  protected readonly isOnline = isOnline;

  constructor() {
    // The timer in DisplayChoice does not look for plugged-in screens, so opening the window does,
    // and a cable connected since the last look can show up.
    this.choice.lookAgain();
  }
}

/**
 * These are translation keys, not words. Under `failures`, two codes have a message of their own
 * beside the general one.
 */
const texts: PairTexts = {
  title: 'SETTINGS.CUSTOMER_DISPLAY.WIRELESS_ADD',
  hint: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_QR_HINT',
  how: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_HOW',
  steps: [
    {
      icon: 'desktop',
      title: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_STEP1_TITLE',
      text: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_STEP1_DESC',
    },
    {
      icon: 'keypad',
      title: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_STEP2_TITLE',
      text: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_STEP2_DESC',
    },
  ],
  code: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_CODE',
  name: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_NAME',
  namePlaceholder: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_NAME_PH',
  defaultName: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_NAME_DEFAULT',
  confirm: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_CONFIRM',
  failures: {
    RATE_LIMITED: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_RATE',
    PAIR_CODE_INVALID: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_INVALID',
    other: 'SETTINGS.CUSTOMER_DISPLAY.PAIR_FAILED',
  },
};
