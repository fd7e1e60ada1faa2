/*
 * Turns the state of a till into the inputs of the view and decides which of its modes is shown. A
 * new state flows through the computed values into the template, and a slideshow supplies the
 * slides while no guest is being served. The view's events go back the other way: media events
 * move the slideshow on, and loyalty replies leave through the output. In welcome mode the next
 * image is loaded early in a nearly invisible element.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { restLogoUrl } from '../../core/settings/rest-logo';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { CustomerDisplayLoyaltyReply, CustomerDisplayState } from '../customer-display-state';
import { CustomerDisplayViewComponent } from '../view/customer-display-view.component';
import { CustomerDisplayMode } from '../view/display-slide';
import { askPlayer } from './embedded-player';
import { Slideshow } from './slideshow';

/** Fills the window with what a till says, and runs the slides between two guests. */
@Component({
  selector: 'app-display-stage',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CustomerDisplayViewComponent],
  template: `
    @let now = state();
    <app-customer-display-view
      [look]="now.style ?? now.media?.style ?? 'luks'"
      [accent]="now.colors?.accent ?? now.media?.colors?.accent ?? ''"
      [motion]="now.motion ?? now.media?.motion ?? true"
      [mode]="mode()"
      [restName]="restName()"
      [logoUrl]="now.logoUrl || ownLogoUrl()"
      [slide]="show.current()"
      [slides]="show.slides()"
      [slideIndex]="show.index()"
      [slideDurationMs]="show.slideMs()"
      [showOverlay]="now.media?.showOverlay ?? true"
      [loopVideo]="show.slides().length < 2"
      [desk]="now.desk ?? null"
      [items]="now.items ?? []"
      [notes]="now.notes ?? []"
      [totals]="now.totals ?? null"
      [currencySymbol]="now.currencySymbol ?? '₺'"
      [thanksTotal]="now.thanks?.total ?? 0"
      [thanksMethod]="now.thanks?.method ?? ''"
      [bankQrUrl]="now.bankQr?.imageUrl ?? ''"
      [bankQrAmount]="now.bankQr?.amount ?? 0"
      [loyalty]="now.loyalty ?? null"
      (loyaltyReply)="loyaltyReply.emit($event)"
      (videoPlaying)="show.videoPlays()"
      (videoEnded)="show.next()"
      (mediaError)="show.mediaFailed()"
      (iframeLoaded)="askPlayer($event)"
    />
    @if (mode() === 'welcome' && show.nextImage(); as src) {
      <img class="next" alt="" [src]="src" />
    }
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0;
      user-select: none;
    }

    .next {
      position: absolute;
      width: 1px;
      height: 1px;
      opacity: 0;
    }
  `,
  host: { '(window:message)': 'show.hear($event)' },
})
export class DisplayStageComponent {
  private readonly storage = inject(TokenStorageService);
  private readonly settings = inject(RestSettingsService);
  /**
   * Needed only for a name of last resort, when neither the state nor the settings have one.
   */
  private readonly translations = inject(Translations);
  /**
   * A template reaches only members of its class, so the imported function is held here.
   */
  protected readonly askPlayer = askPlayer;

  /**
   * What a state leaves out is filled in by the template: its own style comes first, then that of
   * its media, then 'luks'. `??` keeps a deliberate `motion: false`, while `||` lets an empty
   * `logoUrl` give way to the logo of the house.
   */
  readonly state = input.required<CustomerDisplayState>();
  readonly loyaltyReply = output<CustomerDisplayLoyaltyReply>();

  /**
   * An active state wins over thanks: with both, the guest sees 'order'. A bank QR counts only
   * with an image to show; with an amount alone the mode stays 'order'.
   */
  protected readonly mode = computed<CustomerDisplayMode>(() => {
    const { active, bankQr, thanks } = this.state();
    if (active) return bankQr?.imageUrl ? 'bank' : 'order';
    return thanks ? 'thanks' : 'welcome';
  });
  /** Before the till has said a word, the display beside it knows the house already. */
  protected readonly restName = computed(
    () =>
      this.state().restName ||
      this.settings.getRestName() ||
      this.translations.text('SETTINGS.CUSTOMER_DISPLAY.RESTAURANT_FALLBACK'),
  );
  protected readonly ownLogoUrl = computed(() => restLogoUrl(this.storage.getRest()));
  /**
   * Gets signals rather than values, so one slideshow lives as long as the stage and can follow
   * every new state. With fewer than two slides the template lets a video loop; with more, its end
   * calls `next()`, which a looping video would never reach.
   */
  protected readonly show = new Slideshow(
    computed(() => this.state().media),
    computed(() => this.mode() === 'welcome'),
  );
}
