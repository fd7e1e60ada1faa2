/*
 * Draws one state of the customer screen from its inputs and reports replies and media events
 * through its outputs. The look, the current screen and the accent colours go onto the host as
 * attributes and inline style, where a loyalty prompt takes precedence over the mode. The computed
 * values settle what depends on several inputs at once: whether anything moves, whether slides
 * stand alone, and which badge suits the background. No order, timer or slide position is kept
 * here, so the owner has to set the inputs anew for each change.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { MotionPreferenceService } from '../../core/motion/motion-preference.service';
import { CustomerDisplayStyle, displayAccentVars } from '../../core/settings/customer-display-style';
import { BrandMarkComponent } from '../../shell/frames/navigation/brand-mark.component';
import {
  CUSTOMER_DISPLAY_THANKS_MS,
  CustomerDisplayLoyaltyPrompt,
  CustomerDisplayLoyaltyReply,
  DisplayDesk,
  DisplayLine,
  DisplayNote,
  DisplayTotals,
} from '../customer-display-state';
import { BankViewComponent } from './bank/bank-view.component';
import { CustomerDisplayMode, DisplaySlide, SlideReference } from './display-slide';
import { CustomerDisplayLoyaltyComponent } from './loyalty/customer-display-loyalty.component';
import { OrderViewComponent } from './order/order-view.component';
import { ThanksViewComponent } from './thanks/thanks-view.component';
import { WelcomeViewComponent } from './welcome/welcome-view.component';

/** What the guest sees at this moment. It draws what it is given, and tells what happens on the glass. */
@Component({
  selector: 'app-customer-display-view',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BankViewComponent,
    BrandMarkComponent,
    CustomerDisplayLoyaltyComponent,
    OrderViewComponent,
    ThanksViewComponent,
    WelcomeViewComponent,
  ],
  templateUrl: './customer-display-view.component.html',
  styleUrls: ['./typefaces.css', './customer-display-view.component.css'],
  host: {
    '[attr.data-look]': 'look()',
    '[attr.data-screen]': "loyalty() ? 'loyalty' : mode()",
    '[class.is-preview]': 'preview()',
    '[style]': 'hostVars()',
  },
})
export class CustomerDisplayViewComponent {
  readonly look = input<CustomerDisplayStyle>('luks');
  /** '' for the look's own. */
  readonly accent = input('');
  readonly motion = input(true);
  /** A miniature on the settings page. */
  readonly preview = input(false);
  /**
   * The check for bare slides names the order, bank and thanks screens, so a mode outside the
   * type, such as 'menu', is treated there like 'welcome'.
   */
  readonly mode = input<CustomerDisplayMode>('welcome');
  readonly restName = input('');
  readonly logoUrl = input('');

  readonly slide = input<DisplaySlide | null>(null);
  readonly slides = input<readonly SlideReference[]>([]);
  readonly slideIndex = input(0);
  readonly slideDurationMs = input(6000);
  /**
   * Turning this off has an effect on the bare state only when there is a slide and the mode is
   * not order, bank or thanks.
   */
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
  /**
   * Null means that nothing is asked. While a prompt is set, the host reports the screen 'loyalty'
   * whatever the mode says.
   */
  readonly loyalty = input<CustomerDisplayLoyaltyPrompt | null>(null);

  readonly loyaltyReply = output<CustomerDisplayLoyaltyReply>();
  readonly videoPlaying = output<void>();
  readonly videoEnded = output<void>();
  readonly mediaError = output<void>();
  /** Through the event the player's window can be reached. */
  readonly iframeLoaded = output<Event>();

  private readonly motionLevel = inject(MotionPreferenceService).level;
  /**
   * Both must agree: the input can switch motion off, but true does not override a preference
   * below 'full'.
   */
  protected readonly animated = computed(() => this.motion() && this.motionLevel() === 'full');
  protected readonly hostVars = computed(() => displayAccentVars(this.look(), this.accent()));
  /** Slides alone, without a word of the house. */
  protected readonly bare = computed(
    () => !['order', 'bank', 'thanks'].includes(this.mode()) && !this.showOverlay() && this.slide() !== null,
  );
  /** The badge stands on something dark. */
  protected readonly poweredLight = computed(() => {
    // This look counts as dark on each of its screens, so the remaining cases concern the other
    // looks.
    if (this.look() === 'luks') return true;
    const loyalty = this.loyalty();
    // Bare slides count only without a prompt, since a prompt is then the screen that is shown.
    if (!loyalty && this.bare()) return true;
    // With a prompt the mode is left out of account: a question during 'thanks' is not on the
    // accent, while a result during 'welcome' is.
    const isOnAccent = loyalty ? loyalty.kind === 'result' : ['bank', 'thanks'].includes(this.mode());
    // The ink is compared as text, so displayAccentVars has to write white exactly as '#ffffff'.
    // With that ink, 'canli' in mode 'bank' gives true; with another ink it gives false.
    return this.look() === 'canli' && isOnAccent && this.hostVars()['--a-ink'] === '#ffffff';
  });
}
