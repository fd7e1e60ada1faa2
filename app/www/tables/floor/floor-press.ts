import { FloorPoint } from './boxes';

/** A finger, a pen or a mouse button went down on a plan that is being edited. */
export interface FloorPress {
  event: PointerEvent;
  /** What it has hit: "t:" and the id of a table, "o:" and the id of an object; '' for the floor. */
  key: string;
  /** On the plan. */
  at: FloorPoint;
}

/** What a press becomes, until the pointer is up. A second finger ends it, and zooms. */
export interface FloorDrag {
  move(event: PointerEvent): void;
  /** Released; without an event, it was taken away by the system or replaced by a zoom. */
  end(released?: PointerEvent): void;
}

interface Pressed {
  press(event: PointerEvent): FloorDrag | null;
  pinch(one: PointerEvent, other: PointerEvent): (one: PointerEvent, other: PointerEvent) => void;
  /** Two fingers have zoomed, and one of them is up. */
  pinched(): void;
}

/** An unsteady finger moves as far and still means a tap. */
export const DRAG_THRESHOLD_PX = 8;

/** Whether a pointer has left the place where it went down. */
export const hasLeft = (from: PointerEvent, { clientX, clientY }: PointerEvent): boolean =>
  Math.max(Math.abs(clientX - from.clientX), Math.abs(clientY - from.clientY)) > DRAG_THRESHOLD_PX;

const ENDS = ['pointerup', 'pointercancel'] as const;

/** Follows all pointers on an element. The listeners are the browser's own: most movements change nothing. */
export function followPointers(element: HTMLElement, pressed: Pressed): void {
  const down = new Map<number, { start: PointerEvent; now: PointerEvent }>();
  let drag: FloorDrag | null = null;
  let pinch: ReturnType<Pressed['pinch']> | null = null;

  const fingers = () => [...down.values()].map(({ now }) => now) as [PointerEvent, PointerEvent];
  const release = (event?: PointerEvent) => {
    drag?.end(event);
    drag = null;
  };
  const listeners: Record<string, (event: PointerEvent) => void> = {
    pointerdown(event) {
      const isOnPlan = !(event.target as Element).closest('button, a, input');
      if (event.button === 2 || !isOnPlan) return;
      // A window that has opened under the pointer may be what it leaves.
      if (!down.size) for (const type of ENDS) document.addEventListener(type, up);
      down.set(event.pointerId, { start: event, now: event });
      if (down.size === 1) drag = pressed.press(event);
      else if (down.size === 2) {
        release();
        for (const pointer of down.keys()) capture(element, pointer);
        pinch = pressed.pinch(...fingers());
      }
    },
    pointermove(event) {
      const pointer = down.get(event.pointerId);
      if (!pointer) return;
      pointer.now = event;
      // Not before: what is only tapped gets its click.
      if (hasLeft(pointer.start, event)) capture(element, event.pointerId);
      if (!pinch) drag?.move(event);
      else if (down.size > 1) pinch(...fingers());
    },
  };
  const up = (event: PointerEvent) => {
    if (!down.delete(event.pointerId)) return;
    if (!down.size) for (const type of ENDS) document.removeEventListener(type, up);
    if (!pinch) release(event.type === 'pointerup' ? event : undefined);
    else if (down.size === 1) {
      pinch = null;
      pressed.pinched();
    }
  };
  for (const [name, listener] of Object.entries(listeners))
    element.addEventListener(name, listener as EventListener);
}

function capture(element: HTMLElement, pointer: number): void {
  try {
    if (!element.hasPointerCapture(pointer)) element.setPointerCapture(pointer);
  } catch {
    // The finger is up already.
  }
}
