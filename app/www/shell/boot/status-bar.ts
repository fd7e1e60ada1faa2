/*
 * Copies the page's theme to the phone's status bar, once at the start and again whenever
 * `data-theme` changes on the root element. Without the plugin nothing is watched.
 */
import { nativePlatform, nativePlugin } from '../../core/native/native-app';
import { toHexColor } from '../themes/hex-color';

interface StatusBarPlugin {
  setStyle(options: { style: 'DARK' | 'LIGHT' }): Promise<void>;
  setOverlaysWebView(options: { overlay: boolean }): Promise<void>;
  setBackgroundColor(options: { color: string }): Promise<void>;
}

/** Keeps the phone's status bar in the colours of the theme. */
export function followThemeInStatusBar(): void {
  const statusBar = nativePlugin<StatusBarPlugin>('StatusBar');
  if (!statusBar) return;
  const apply = () => applyTheme(statusBar).catch(() => undefined); // A phone without the facility goes without.
  void apply();
  new MutationObserver(apply).observe(document.documentElement, { attributeFilter: ['data-theme'] });
}

async function applyTheme(statusBar: StatusBarPlugin): Promise<void> {
  const style = getComputedStyle(document.documentElement);
  // A scheme that lists both, such as "light dark", counts as dark.
  const dark = style.colorScheme.includes('dark');
  await statusBar.setStyle({ style: dark ? 'DARK' : 'LIGHT' });
  const ios = nativePlatform() === 'ios';
  await statusBar.setOverlaysWebView({ overlay: ios });
  // On iOS the page reaches under the bar and colours it itself; elsewhere the bar needs a colour
  // of its own.
  if (ios) return;
  const plain = dark ? '#000000' : '#ffffff';
  const color = toHexColor(style.getPropertyValue('--color-base-100'), plain) ?? plain;
  await statusBar.setBackgroundColor({ color });
}
