/*
 * Carries the main window's size, place and mode from one run to the next in window-state.json.
 * Reading takes the record apart field by field, so a damaged one yields fewer bounds and false
 * flags instead of an error.
 */
import type { BrowserWindow, Rectangle } from 'electron';
import { join } from 'node:path';
import { readRecord, writeRecord } from '../json-file.ts';

export interface WindowState {
  /** Size, and position when the window may return to it. */
  bounds: Partial<Rectangle>;
  maximized: boolean;
  fullscreen: boolean;
}

const file = (dataFolder: string) => join(dataFolder, 'window-state.json');

/** How the main window was left. Its old place counts only while a monitor shows it. */
export function readWindowState(
  dataFolder: string,
  workAreaFor: (bounds: Rectangle) => Rectangle,
): WindowState {
  const saved = readRecord(file(dataFolder));
  const bounds = numbersOf(saved['bounds']);
  // The work area is looked up only when all four numbers are there; a partial record is returned
  // as it is.
  return {
    bounds: isWhole(bounds) && !overlap(bounds, workAreaFor(bounds)) ? sizeOf(bounds) : bounds,
    maximized: saved['maximized'] === true,
    fullscreen: saved['fullscreen'] === true,
  };
}

export function saveWindowState(
  dataFolder: string,
  window: Pick<BrowserWindow, 'getNormalBounds' | 'isMaximized' | 'isFullScreen'>,
): void {
  // This runs while the window closes, so a failed write is only logged.
  try {
    writeRecord(file(dataFolder), {
      bounds: window.getNormalBounds(),
      maximized: window.isMaximized(),
      fullscreen: window.isFullScreen(),
    });
  } catch (error) {
    console.warn('Pencere durumu yazılamadı:', error);
  }
}

function numbersOf(value: unknown): Partial<Rectangle> {
  const record = (value ?? {}) as Record<string, unknown>;
  const known = (['x', 'y', 'width', 'height'] as const).filter((key) => Number.isFinite(record[key]));
  return Object.fromEntries(known.map((key) => [key, record[key]]));
}

const isWhole = (bounds: Partial<Rectangle>): bounds is Rectangle => Object.keys(bounds).length === 4;
const sizeOf = ({ width, height }: Rectangle) => ({ width, height });

/**
 * The comparisons are strict, so touching edges do not count: a window at x 1920 is off a monitor
 * that spans 0 to 1920.
 */
const overlap = (a: Rectangle, b: Rectangle) =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
