import { ChangeDetectionStrategy, Component, DestroyRef, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { LanguageService } from '../../core/languages/language.service';
import { normalizeDisplayStyle } from '../../core/settings/customer-display-style';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { CustomerDisplayLoyaltyReply, IDLE_DISPLAY } from '../customer-display-state';
import { DisplayMessage, TillMessage, openDisplayChannel } from '../link/display-channel';
import { DisplayStageComponent } from './display-stage.component';
import { readDisplayState } from './read-display-state';

/** The desktop application hands every state to this function of the page. */
type DisplayWindow = Window & { __customerDisplayApply?: (state: unknown) => void };

/** The display on a second screen of the till's own device, in a window of the desktop application or of a browser. */
@Component({
  selector: 'app-customer-display',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [DisplayStageComponent],
  template: `<app-display-stage [state]="state()" (loyaltyReply)="reply($event)" />`,
  host: {
    role: 'main',
    '(document:pointerdown)': 'fillScreen()',
    '(window:storage)': 'followLanguage($event)',
  },
})
export class CustomerDisplayComponent {
  protected readonly state = signal(IDLE_DISPLAY);
  private readonly settings = inject(RestSettingsService);
  private readonly languages = inject(LanguageService);
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;
  private readonly channel = this.query.get('window') === '1' ? openDisplayChannel() : null;

  constructor() {
    const page: DisplayWindow = window;
    const apply = (page.__customerDisplayApply = (state) => this.state.set(readDisplayState(state)));
    if (this.channel) this.listen(this.channel);
    const demo = this.query.get('demo');
    if (demo !== null) void this.showSample(demo);
    inject(DestroyRef).onDestroy(() => {
      if (page.__customerDisplayApply === apply) delete page.__customerDisplayApply;
    });
  }

  /** The second screen of the desktop application has no way back to the till. */
  protected reply(reply: CustomerDisplayLoyaltyReply): void {
    this.tell({ type: 'loyalty_reply', reply });
  }

  /** Browsers allow it to a hand only, and the settings of some do not. */
  protected fillScreen(): void {
    if (this.channel && !document.fullscreenElement)
      document.documentElement.requestFullscreen?.().catch(() => undefined);
  }

  /** The till beside it has changed its language. */
  protected followLanguage({ key, newValue }: StorageEvent): void {
    if (key === 'app_lang') void this.languages.setLanguage(newValue);
  }

  private listen(channel: BroadcastChannel): void {
    channel.onmessage = ({ data }: MessageEvent<TillMessage>) => {
      if (data.type === 'state') this.state.set(readDisplayState(data.state));
      if (data.type === 'who') this.tell({ type: 'ready' });
      if (data.type === 'close') window.close();
    };
    this.tell({ type: 'ready' });
    const leave = () => this.tell({ type: 'closed' });
    addEventListener('pagehide', leave);
    inject(DestroyRef).onDestroy(() => {
      removeEventListener('pagehide', leave);
      leave();
      channel.close();
    });
  }

  /** In the looks of the house, or in those that the address names. */
  private async showSample(kind: string): Promise<void> {
    const { sampleStates } = await import('./sample-states');
    const media = this.settings.getCustomerDisplayMedia();
    const style = normalizeDisplayStyle(this.query.get('style') ?? media.style);
    const logoUrl = this.query.get('logo') ?? '';
    const sample = { ...(sampleStates[kind] ?? IDLE_DISPLAY), media, style, logoUrl };
    // The till may have been faster.
    if (this.state() === IDLE_DISPLAY) this.state.set(sample);
  }

  private tell(message: DisplayMessage): void {
    this.channel?.postMessage(message);
  }
}
