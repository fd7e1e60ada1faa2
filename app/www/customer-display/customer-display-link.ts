import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { Subject, merge } from 'rxjs';
import { isWindowAlive, showLife, thisWindow } from '../core/session/window-life';
import { DeviceRecord } from '../core/storage/device-record';
import { keepOnDevice, readFromDevice } from '../core/storage/device-storage';
import { RepeatedTask } from '../core/time/repeated-task';
import {
  CustomerDisplayLoyaltyReply,
  CustomerDisplayState,
  GUEST_REPEATED_MS,
  IDLE_DISPLAY,
  withoutGuest,
} from './customer-display-state';
import { BrowserDisplay } from './link/browser-display';
import { DisplayRelay } from './link/display-relay';
import {
  CustomerDisplayPrefs,
  CustomerDisplayTarget,
  readCustomerDisplayPrefs,
  screenOf,
} from './link/display-target';
import { detectCustomerDisplayPlatform, screenDriver } from './link/screen-drivers';
import { SecondScreen } from './link/second-screen';

const PREFS = 'customer_display_device';
/** The window of this browser whose guest is shown. */
const SHOWN_BY = 'customer_display_window';

/** The way from this till to its guest's display: whether there is one, which, and whether it is there. */
@Injectable({ providedIn: 'root' })
export class CustomerDisplayLink {
  private readonly relay = inject(DisplayRelay);
  private readonly browser = new BrowserDisplay();
  readonly platform = detectCustomerDisplayPlatform();
  readonly posDeviceId = this.relay.posDeviceId;
  private readonly isInBrowser = this.platform === 'web';
  private readonly secondScreen = new SecondScreen(screenDriver(this.platform));
  private readonly wired = this.isInBrowser ? this.browser : this.secondScreen;

  private readonly stored = new DeviceRecord<CustomerDisplayPrefs>(PREFS, 'customer display');
  readonly prefs = computed(() => readCustomerDisplayPrefs(this.stored.value()));
  readonly target = computed<CustomerDisplayTarget>(() => this.prefs().target ?? { kind: 'wired' });

  readonly screens = this.wired.screens;
  readonly selectableScreens = computed(() => this.screens().filter(({ primary }) => !primary));
  readonly browserScreensSupported = this.browser.knowsScreens;
  readonly screensAllowed = this.browser.screensAllowed;
  readonly browserWindowOpen = this.browser.isOpen;

  /** The second screen of a phone is there for guests; elsewhere somebody has to say so. */
  readonly enabled = computed(() => {
    const isPhone = this.platform === 'android' || this.platform === 'ios';
    return this.prefs().enabled ?? (isPhone && this.selectableScreens().length > 0);
  });
  private readonly isStarted = signal(false);
  private readonly isOn = computed(() => this.isStarted() && this.enabled());
  private readonly isWireless = computed(() => this.target().kind === 'wireless');
  readonly isShowing = computed(() => this.isOn() && (this.isWireless() || this.wired.isOpen()));
  /** The second screens of the desktop application and of phones send nothing back. */
  readonly canTakeCustomerInput = computed(() => this.isShowing() && (this.isWireless() || this.isInBrowser));

  private readonly typedBeside = new Subject<CustomerDisplayLoyaltyReply>();
  readonly loyaltyReplies = merge(this.typedBeside, this.relay.replies);

  private latest: CustomerDisplayState = IDLE_DISPLAY;

  constructor() {
    // Another window of this browser may choose as well.
    effect(() => {
      const target = this.isOn() && this.target();
      if (target) untracked(() => void this.connect());
    });
  }

  /** Again with every session: what the last one could not tell its displays is told by this one. */
  async start(): Promise<void> {
    if (!this.isStarted()) this.listen();
    this.isStarted.set(true);
    await this.refreshScreens();
    await this.connect();
  }

  show(state: CustomerDisplayState): void {
    this.latest = state;
    void this.deliver({ isNews: true });
  }

  /** `loyaltyReplies` has them from now on, wherever the guest types. */
  listenToGuest(): void {
    if (this.isWireless()) this.relay.listen();
  }

  refreshScreens(): Promise<void> {
    return this.wired.readScreens();
  }

  /** The browser may ask the person; false after a no. */
  requestBrowserScreens(): Promise<boolean> {
    return this.browser.requestScreens();
  }

  setEnabled(enabled: boolean): void {
    if (!enabled) this.disconnect();
    this.stored.keep({ ...this.prefs(), enabled });
  }

  /** Whoever chooses a display wants to have one. */
  setTarget(target: CustomerDisplayTarget): void {
    this.disconnect();
    this.stored.keep({ enabled: true, target });
  }

  /** Has to follow a tap: else the browser does not let it open. */
  openBrowserWindow(): void {
    const target = this.target();
    if (target.kind === 'wireless') return;
    this.browser.openWindow(screenOf(target, this.selectableScreens()));
    this.setEnabled(true);
  }

  private listen(): void {
    const connect = () => {
      if (!this.isWireless()) void this.connect();
    };
    addEventListener('storage', (event) => this.stored.follow(event));
    addEventListener('pagehide', () => this.leave());
    // A paired display that hears no more of its till forgets the guest.
    new RepeatedTask(GUEST_REPEATED_MS, () => {
      if (this.isWireless() && this.isGuestOurs()) this.relay.send(this.latest);
    }).start();
    if (this.isInBrowser)
      this.browser.listen({
        ready: connect,
        free: () => {
          if (!this.isWireless() && hasGuest(this.latest)) void this.deliver({ isNews: true });
        },
        reply: (reply) => this.typedBeside.next(reply),
      });
    else
      this.secondScreen.onScreensChanged(async () => {
        await this.refreshScreens();
        connect();
      });
  }

  private async connect(): Promise<void> {
    if (!this.isOn()) return;
    const target = this.target();
    if (target.kind === 'wired') {
      // Who has not chosen gets the first that is free when it opens.
      const screen = target.id === undefined ? undefined : screenOf(target, this.selectableScreens());
      await this.wired.open(screen?.id ?? target.id);
    }
    await this.deliver();
  }

  /** Nobody's order stays on a display that hears no more of this till. */
  private disconnect(): void {
    if (!this.isOn()) return;
    if (this.isWireless()) this.relay.send(withoutGuest(this.latest));
    else this.wired.close();
  }

  /** The till signs out: without a session it reaches its paired displays no more. */
  async signOff(): Promise<void> {
    if (this.isOn() && this.isWireless()) await this.relay.sendLast(withoutGuest(this.latest));
  }

  /** Nor on one whose till is closed or loaded anew in the middle of an order. */
  private leave(): void {
    if (!this.isGuestOurs()) return;
    const house = withoutGuest(this.latest);
    if (this.isWireless()) void this.relay.sendLast(house);
    else if (this.isInBrowser) this.browser.leave(house);
    else this.secondScreen.show(house);
  }

  /** Of several windows of one till, the one with news of its guest takes the display; the others leave it alone. */
  private async deliver({ isNews = false } = {}): Promise<void> {
    const state = this.latest;
    if (!this.isOn()) return;
    const takes = isNews && hasGuest(state);
    if (!takes && ((await this.isTaken()) || state !== this.latest)) return;
    this.sign(hasGuest(state));
    if (this.isWireless()) this.relay.send(state);
    else this.wired.show(state);
  }

  /** The display shows the guest of this very window. */
  private isGuestOurs(): boolean {
    return this.isShowing() && readFromDevice(SHOWN_BY) === thisWindow;
  }

  private sign(isOurs: boolean): void {
    if (isOurs === (readFromDevice(SHOWN_BY) === thisWindow)) return;
    keepOnDevice(SHOWN_BY, isOurs ? thisWindow : null);
    if (isOurs) showLife();
  }

  private async isTaken(): Promise<boolean> {
    const window = readFromDevice(SHOWN_BY);
    return !!window && window !== thisWindow && (await isWindowAlive(window));
  }
}

const hasGuest = ({ active, thanks, loyalty }: CustomerDisplayState): boolean =>
  active || !!thanks || !!loyalty;
