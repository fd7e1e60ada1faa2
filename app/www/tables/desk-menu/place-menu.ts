import { Point } from '../../shell/gestures/long-press.directive';

/** The distance that a menu keeps from the edges of its window. */
const MENU_VIEWPORT_MARGIN = 8;

interface Size {
  width: number;
  height: number;
}

/** Right of the pointer and below it; on the other side where there is no room. */
export function placeMenu(pointer: Point, menu: Size, window: Size): Point {
  return {
    x: placeAlong(pointer.x, menu.width, window.width),
    y: placeAlong(pointer.y, menu.height, window.height),
  };
}

function placeAlong(pointer: number, size: number, room: number): number {
  const last = room - MENU_VIEWPORT_MARGIN - size;
  return keepInside(pointer > last ? pointer - size : pointer, size, room);
}

export function keepInside(start: number, size: number, room: number): number {
  return Math.max(MENU_VIEWPORT_MARGIN, Math.min(start, room - MENU_VIEWPORT_MARGIN - size));
}
