/*
 * Finds out what kind of device the till runs on and wraps its native interface in the one shape
 * that `SecondScreen` works with. Desktop and phone differ in how they take a state and report
 * success; the drivers level that out. A null driver means no second screen. Failures are not
 * caught here but passed on to `SecondScreen`, which then counts the display as closed.
 */
import { nativePlatform, nativePlugin } from '../../core/native/native-app';
import { CustomerDisplayState } from '../customer-display-state';
import { CustomerDisplayScreen } from './display-target';
import { ScreenDriver } from './second-screen';

export type CustomerDisplayPlatform = 'android' | 'ios' | 'desktop' | 'web';

export function detectCustomerDisplayPlatform(): CustomerDisplayPlatform {
  const platform = nativePlatform();
  // To `nativePlatform` the desktop application is 'web' too; only the interface it puts on the
  // window tells them apart.
  return platform === 'web' && window.desktopApi ? 'desktop' : platform;
}

/** The phone app's plugin "CustomerDisplay". */
interface PhonePlugin {
  getDisplays(): Promise<{ displays: CustomerDisplayScreen[] }>;
  showCustomerDisplay(options: { displayId?: number }): Promise<unknown>;
  hideCustomerDisplay(): Promise<unknown>;
  pushState(options: { state: CustomerDisplayState }): Promise<unknown>;
  addListener(event: 'displaysChanged', listener: () => void): unknown;
}

export function screenDriver(platform: CustomerDisplayPlatform): ScreenDriver | null {
  return platform === 'desktop' ? desktopDriver() : phoneDriver();
}

function desktopDriver(): ScreenDriver | null {
  const api = window.desktopApi?.customerDisplay;
  return api
    ? {
        listScreens: async () => (await api.getDisplays()).displays,
        // Compared with undefined, because a screen may have the id 0; without an id the native
        // side gets an empty object and chooses.
        show: async (displayId) => (await api.show(displayId === undefined ? {} : { displayId })).ok,
        push: (state) => api.push(state),
        hide: () => api.hide(),
        onScreensChanged: (changed) => void api.onDisplaysChanged(changed),
      }
    : null;
}

function phoneDriver(): ScreenDriver | null {
  const plugin = nativePlugin<PhonePlugin>('CustomerDisplay');
  if (!plugin) return null;
  const listScreens = async () => (await plugin.getDisplays()).displays;
  return {
    listScreens,
    show: async (displayId) => {
      // The plugin's answer to showing is not read, so an empty list is what yields false here.
      if (!(await listScreens()).length) return false;
      await plugin.showCustomerDisplay(displayId === undefined ? {} : { displayId });
      return true;
    },
    push: (state) => plugin.pushState({ state }),
    hide: () => plugin.hideCustomerDisplay(),
    onScreensChanged: (changed) => void plugin.addListener('displaysChanged', changed),
  };
}
