import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { CustomerDisplayStyle } from '../../core/settings/customer-display-style';
import {
  CUSTOMER_DISPLAY_THANKS_MS,
  CustomerDisplayLoyaltyPrompt,
  CustomerDisplayLoyaltyReply,
  DisplayDesk,
  DisplayLine,
  DisplayNote,
  DisplayTotals,
} from '../customer-display-state';
import { CustomerDisplayMode, DisplaySlide, SlideReference } from './display-slide';

/** What the guest sees at this moment. It draws what it is given, and tells what happens on the glass. */
@Component({
  selector: 'app-customer-display-view',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: ``,
})
export class CustomerDisplayViewComponent {
  readonly look = input<CustomerDisplayStyle>('luks');
  /** '' for the look's own. */
  readonly accent = input('');
  readonly motion = input(true);
  /** A miniature on the settings page. */
  readonly preview = input(false);
  readonly mode = input<CustomerDisplayMode>('welcome');
  readonly restName = input('');
  readonly logoUrl = input('');

  readonly slide = input<DisplaySlide | null>(null);
  readonly slides = input<readonly SlideReference[]>([]);
  readonly slideIndex = input(0);
  readonly slideDurationMs = input(6000);
  readonly showOverlay = input(true);
  readonly loopVideo = input(false);

  readonly desk = input<DisplayDesk | null>(null);
  readonly items = input<readonly DisplayLine[]>([]);
  readonly notes = input<readonly DisplayNote[]>([]);
  readonly totals = input<DisplayTotals | null>(null);
  readonly currencySymbol = input('₺');

  readonly thanksTotal = input(0);
  readonly thanksMethod = input('');
  readonly thanksMs = input(CUSTOMER_DISPLAY_THANKS_MS);
  readonly bankQrUrl = input('');
  readonly bankQrAmount = input(0);
  readonly loyalty = input<CustomerDisplayLoyaltyPrompt | null>(null);

  readonly loyaltyReply = output<CustomerDisplayLoyaltyReply>();
  readonly videoPlaying = output<void>();
  readonly videoEnded = output<void>();
  readonly mediaError = output<void>();
  /** Through the event the player's window can be reached. */
  readonly iframeLoaded = output<Event>();
}
