/*
 * Checks when dialogs turn into sheets, from the window's width in rem and the shorter side of the
 * screen. The service is created in a large window and then resized, so the answer has to come
 * through its resize listener.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { LayoutService } from './layout.service';

// 48rem are 768 pixels with letters of 16, and 960 with letters of 20, so 900 is then too narrow.
// The phone is wide enough at 844, but its short side of 390 is below 600. Without a screen size
// the window's own 580 counts.
it.each([
  ['a window beside another one on a desktop screen', [1024, 700], [1920, 1080], 16, false],
  ['the same window made narrow', [767, 700], [1920, 1080], 16, true],
  ['the same window with large letters', [900, 700], [1920, 1080], 20, true],
  ['a phone held sideways', [844, 390], [844, 390], 16, true],
  ['a screen that tells no size', [900, 580], [0, 0], 16, true],
])(
  'dialogs become sheets by the room there is: %s',
  (_, [width, height], [screenWidth, screenHeight], letters, sheet) => {
    vi.stubGlobal('innerWidth', 1600);
    vi.stubGlobal('innerHeight', 900);
    vi.stubGlobal('matchMedia', (query: string) => ({
      get matches() {
        // Worked out at each reading, because the service keeps the query object it got at the
        // start.
        return innerWidth >= letters * Number(/\d+/.exec(query));
      },
      addEventListener: () => undefined,
    }));
    const layout = TestBed.inject(LayoutService);

    vi.stubGlobal('screen', { width: screenWidth, height: screenHeight });
    vi.stubGlobal('innerWidth', width);
    vi.stubGlobal('innerHeight', height);
    window.dispatchEvent(new Event('resize'));
    expect(layout.isSheet()).toBe(sheet);
    vi.unstubAllGlobals();
  },
);
