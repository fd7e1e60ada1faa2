import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { FloorBox, FloorPoint, boundsOf, boxCenter, rotatePoint } from '../floor/boxes';
import type { FloorCanvasComponent } from '../floor/floor-canvas.component';
import { FloorDrag, FloorPress, hasLeft } from '../floor/floor-press';
import { keysWithin, pulledStep, pulledToSize, turnedTo } from './element-boxes';
import { FloorElement, keyOf, withChanged } from './floor-draft';
import { FloorDrawing } from './floor-drawing';

const LONG_PRESS_MS = 500;
export const HANDLE_PX = 8;

/** What a press on the drawing becomes: a choice, a move, a turn, another size, a frame around many, or a look elsewhere. */
@Injectable()
export class CanvasPresses {
  private readonly drawing = inject(FloorDrawing);
  private readonly frame = signal<Omit<FloorBox, 'rot'> | null>(null);
  private readonly space = signal(false);

  /** Drawn around everything that is to be selected. */
  readonly marquee = this.frame.asReadonly();
  /** While the space bar is held, the plan itself is moved. */
  readonly isSpaceHeld = this.space.asReadonly();
  /** It was held to move the plan, and not to choose what has the focus. */
  private hasPanned = false;

  constructor() {
    const released = new AbortController();
    const release = () => this.space.set(false);
    addEventListener('blur', release, { signal: released.signal });
    inject(DestroyRef).onDestroy(() => released.abort());
  }

  holdSpace(): void {
    if (this.space()) return;
    this.space.set(true);
    this.hasPanned = false;
  }

  /** Whether it was a tap on the space bar and no more. */
  releaseSpace(): boolean {
    const wasHeld = this.space();
    this.space.set(false);
    return wasHeld && !this.hasPanned;
  }

  begin(press: FloorPress, canvas: FloorCanvasComponent): FloorDrag | null {
    const { event, key, at } = press;
    // What was typed into a field belongs to what is selected until now.
    if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
    if (this.drawing.isHeld()) return null;
    const handle = (event.target as Element).closest('[data-handle]')?.getAttribute('data-handle');
    const isModified = event.ctrlKey || event.metaKey;
    if (this.space() || event.button === 1 || (isModified && !key && !handle)) {
      this.hasPanned = true;
      return canvas.pan(event);
    }
    if (handle && !this.isWithinSelected(at, canvas)) return this.reshape(handle, event, canvas);
    if (handle) return this.pressOn({ ...press, key: this.drawing.selectedKeys()[0] }, canvas);
    if (!key) return this.frameMany(event, at, canvas);
    if (isModified || event.shiftKey) {
      this.drawing.toggle(key);
      return null;
    }
    return this.pressOn(press, canvas);
  }

  /** A mouse selects at once. A finger may be on its way to a zoom, or stay to add to the selection. */
  private pressOn({ event, key, at }: FloorPress, canvas: FloorCanvasComponent): FloorDrag {
    const isMouse = event.pointerType === 'mouse';
    const choose = () => {
      if (!this.drawing.selectedKeys().includes(key)) this.drawing.select([key]);
    };
    if (isMouse) choose();
    let wasLong = false;
    const toggle = () => {
      wasLong = true;
      this.drawing.toggle(key);
    };
    const longPress = isMouse ? undefined : setTimeout(toggle, LONG_PRESS_MS);
    let move: ((now: PointerEvent) => void) | null = null;
    return {
      move: (now) => {
        if (wasLong || (!move && !hasLeft(event, now))) return;
        clearTimeout(longPress);
        if (!move) choose();
        move ??= this.carry(key, at, canvas);
        move(now);
      },
      end: (released) => {
        clearTimeout(longPress);
        if (released && !move && !wasLong) choose();
        this.drawing.drop();
      },
    };
  }

  /** Carries everything that is selected along with what was pressed. */
  private carry(key: string, from: FloorPoint, canvas: FloorCanvasComponent): (now: PointerEvent) => void {
    const origins = new Map(this.drawing.selected().map((element) => [keyOf(element), element]));
    const pulled = origins.get(key);
    return (event) => {
      const to = canvas.pointAt(event);
      const by = { x: to.x - from.x, y: to.y - from.y };
      this.drawing.drag((draft) => {
        const step = pulled && pulledStep(pulled, [...origins.values()], by, draft, this.grid());
        return withChanged(draft, step ? origins.keys() : [], (element) => {
          const { x, y } = origins.get(keyOf(element)) as FloorElement;
          return { ...element, x: x + step!.x, y: y + step!.y };
        });
      });
    };
  }

  private reshape(handle: string, start: PointerEvent, canvas: FloorCanvasComponent): FloorDrag {
    const [key] = this.drawing.selectedKeys();
    // The handle stays as far from the finger as it was taken hold of.
    const { left, top, width, height } = (start.target as Element).getBoundingClientRect();
    const [dx, dy] = [left + width / 2 - start.clientX, top + height / 2 - start.clientY];
    return {
      move: ({ clientX, clientY, shiftKey }) => {
        const to = canvas.pointAt({ clientX: clientX + dx, clientY: clientY + dy });
        this.drawing.drag((draft) =>
          withChanged(draft, [key], (element) =>
            handle === 'rotate' ? turnedTo(element, to, shiftKey) : pulledToSize(element, to, this.grid()),
          ),
        );
      },
      end: () => this.drawing.drop(),
    };
  }

  private frameMany(start: PointerEvent, from: FloorPoint, canvas: FloorCanvasComponent): FloorDrag {
    const before = start.shiftKey ? this.drawing.selectedKeys() : [];
    return {
      move: (event) => {
        if (!this.frame() && !hasLeft(start, event)) return;
        const frame = boundsOf([from, canvas.pointAt(event)])!;
        this.frame.set(frame);
        this.drawing.select([...new Set([...before, ...keysWithin(this.drawing.draft(), frame)])]);
      },
      end: (released) => {
        if (released && !this.frame() && !start.shiftKey) this.drawing.select([]);
        this.frame.set(null);
      },
    };
  }

  /** The handles of a small table lie over it. In its middle, a finger means the table. */
  private isWithinSelected(at: FloorPoint, canvas: FloorCanvasComponent): boolean {
    const [{ x, y, w, h, rot }] = this.drawing.selected();
    const rim = Math.min(HANDLE_PX / canvas.scale(), w / 4, h / 4);
    const point = rotatePoint(at, boxCenter({ x, y, w, h }), -rot);
    return point.x > x + rim && point.x < x + w - rim && point.y > y + rim && point.y < y + h - rim;
  }

  private grid(): number {
    return this.drawing.snap() ? this.drawing.draft().grid : 0;
  }
}
