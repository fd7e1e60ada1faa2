/*
 * Turns Electron's displays into plain records for the pages and tells whether a monitor other
 * than the main one is there to face the guests.
 */
import type { Display, Rectangle, Screen } from 'electron';
import type { DisplayInfo } from '../../page-bridge/desktop-api.ts';

/** The monitors as the pages list them; the one with the main window counts as the primary one. */
export function getCustomerDisplayList(
  screen: Pick<Screen, 'getAllDisplays' | 'getDisplayMatching' | 'getPrimaryDisplay'>,
  mainWindow: Rectangle | null,
): { displays: DisplayInfo[]; available: boolean } {
  const main = mainWindow ? screen.getDisplayMatching(mainWindow) : screen.getPrimaryDisplay();
  const displays = screen.getAllDisplays().map((display, index) => ({
    id: display.id,
    name: display.label?.trim() || `Monitör ${index + 1}`,
    ...resolutionOf(display),
    primary: display.id === main.id,
  }));
  return { displays, available: displays.some((display) => !display.primary) };
}

function resolutionOf({ size, scaleFactor }: Display): { width: number; height: number } {
  // Electron measures displays in device-independent pixels: 1280 x 720 at a scale of 1.5 is
  // listed as 1920 x 1080. A factor of 0 counts as 1, or the size would shrink to nothing.
  const scale = scaleFactor || 1;
  return { width: Math.round(size.width * scale), height: Math.round(size.height * scale) };
}
