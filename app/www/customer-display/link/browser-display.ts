import { signal } from '@angular/core';
import { CustomerDisplayLoyaltyReply, CustomerDisplayState, IDLE_DISPLAY } from '../customer-display-state';
import { DisplayMessage, TillMessage, openDisplayChannel } from './display-channel';
import { CustomerDisplayScreen } from './display-target';
import { WiredDisplay } from './wired-display';

/** Not every browser tells which monitors there are. */
interface ScreenDetails {
  screens: readonly DetailedScreen[];
  currentScreen: DetailedScreen;
}

interface DetailedScreen {
  label: string;
  width: number;
  height: number;
  availLeft: number;
  availTop: number;
  availWidth: number;
  availHeight: number;
}

type ScreenBrowser = { getScreenDetails?(): Promise<ScreenDetails> };

/** A second window of the till's browser. People open it, since browsers open none by themselves. */
export class BrowserDisplay implements WiredDisplay {
  private readonly list = signal<readonly CustomerDisplayScreen[]>([]);
  private readonly allowed = signal(false);
  private readonly opened = signal(false);
  private channel: BroadcastChannel | null = null;

  readonly screens = this.list.asReadonly();
  readonly isOpen = this.opened.asReadonly();
  /** The person has let these pages know the monitors. */
  readonly screensAllowed = this.allowed.asReadonly();
  readonly knowsScreens = !!(globalThis as ScreenBrowser).getScreenDetails;

  /** `ready`: a window waits for something to show. `free`: another window of the till has left with its guest. */
  listen(on: { ready(): void; free(): void; reply(reply: CustomerDisplayLoyaltyReply): void }): void {
    this.channel ??= openDisplayChannel();
    if (!this.channel) return;
    this.channel.onmessage = ({ data }: MessageEvent<DisplayMessage | TillMessage>) => {
      if (data.type === 'free') on.free();
      if (data.type === 'loyalty_reply') on.reply(data.reply);
      if (data.type === 'closed') {
        this.opened.set(false);
        // There may be others.
        this.tell({ type: 'who' });
      }
      if (data.type === 'ready') {
        this.opened.set(true);
        on.ready();
      }
    };
    this.tell({ type: 'who' });
  }

  async readScreens(): Promise<void> {
    if (this.knowsScreens && (await mayKnowScreens())) await this.requestScreens();
  }

  /** The browser may ask the person. */
  async requestScreens(): Promise<boolean> {
    try {
      const details = await (globalThis as ScreenBrowser).getScreenDetails?.();
      if (!details) return false;
      this.list.set(details.screens.map((screen, id) => readScreen(screen, id, details)));
      this.allowed.set(true);
      return true;
    } catch {
      this.list.set([]);
      return false;
    }
  }

  /** Nothing happens by itself: `openWindow` follows a tap. */
  open(): Promise<void> {
    return Promise.resolve();
  }

  /** Has to follow a tap. */
  openWindow(screen?: CustomerDisplayScreen): void {
    const place = { ...(screen?.box ?? { width: 1280, height: 720 }) };
    // A window that knows its opener would draw on the till's own time: each product would come later.
    const features = [
      'popup',
      'noopener',
      ...Object.entries(place).map(([name, value]) => `${name}=${value}`),
    ];
    const address = new URL('customer-display?window=1', document.baseURI);
    window.open(address, '_blank', features.join());
    // A window that is open stays on its monitor, so it gives way. The new one does not listen yet.
    this.tell({ type: 'close' });
  }

  show(state: CustomerDisplayState): void {
    this.tell({ type: 'state', state });
  }

  /** This window of the till closes. Another one may have a guest as well. */
  leave(house: CustomerDisplayState): void {
    this.show(house);
    this.tell({ type: 'free' });
  }

  close(): void {
    // A window that a person has opened stays, but shows nobody's order.
    this.show(IDLE_DISPLAY);
    this.tell({ type: 'close' });
    this.opened.set(false);
  }

  private tell(message: TillMessage): void {
    this.channel?.postMessage(message);
  }
}

async function mayKnowScreens(): Promise<boolean> {
  try {
    const name = 'window-management' as PermissionName;
    return (await navigator.permissions.query({ name })).state === 'granted';
  } catch {
    return false;
  }
}

function readScreen(
  screen: DetailedScreen,
  id: number,
  { currentScreen }: ScreenDetails,
): CustomerDisplayScreen {
  const { label, width, height, availLeft, availTop, availWidth, availHeight } = screen;
  return {
    id,
    name: label.trim() || `Monitor ${id + 1}`,
    width,
    height,
    primary: screen === currentScreen,
    box: { left: availLeft, top: availTop, width: availWidth, height: availHeight },
  };
}
