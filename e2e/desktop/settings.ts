import type { Display } from 'electron';

/** What a test tells the stand-in at its start, through the environment. */
export interface Settings {
  userData: string;
  version: string;
  chromium: string | undefined;
  monitors: Monitor[];
}

export type Monitor = Pick<Display, 'id' | 'label' | 'bounds' | 'scaleFactor'>;

export interface WindowReport {
  title: string;
  url: string;
  visible: boolean;
  fullscreen: boolean;
  bounds: { x: number; y: number; width: number; height: number };
}

/** What the stand-in tells the test while it runs. */
export type Report =
  | { debugging: string }
  | { windows: WindowReport[] }
  | { opened: string }
  | { printed: { printer?: string; height: number; text: string } };

/** What the test can do to the computer meanwhile. */
export type Command = { monitors: Monitor[] };
