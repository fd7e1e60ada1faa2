import { Signal, WritableSignal, computed, linkedSignal } from '@angular/core';
import { sameRecord } from '../../core/records/same-record';
import { FloorPoint, FloorSize } from './boxes';
import { FloorView, MOST_ZOOM, clampView, viewScale, zoomView } from './floor-view';

type Client = Pick<MouseEvent, 'clientX' | 'clientY'>;

/**
 * Where one looks on a plan. While that moves, the drawing is only pushed and stretched as it is, which the slowest till
 * does sixty times a second. It is drawn anew, sharp and with its texts in their size, once it rests.
 */
export class FloorMotion {
  private readonly target: WritableSignal<FloorView | null>;
  private readonly rested: WritableSignal<FloorView | null>;

  constructor(
    private readonly element: HTMLElement,
    private readonly frame: Signal<FloorSize>,
    private readonly fit: Signal<FloorView>,
  ) {
    this.target = viewWithin(fit);
    this.rested = viewWithin(fit);
  }

  /** What one sees. */
  readonly view = computed(() => this.target() ?? this.fit());
  /** What is drawn. */
  readonly drawn = computed(() => this.rested() ?? this.fit());
  readonly isWhole = computed(() => !this.target());
  readonly isClosest = computed(() => this.view().w <= this.fit().w / MOST_ZOOM + 0.5);
  readonly percent = computed(() => Math.round((this.fit().w / this.view().w) * 100));
  /** Brings what is drawn to where one sees it, as a CSS transform; null at rest. */
  readonly shift = computed(() => {
    if (sameRecord(this.target(), this.rested())) return null;
    const [view, drawn] = [this.view(), this.drawn()];
    const scale = viewScale(view, this.frame().width);
    const [x, y] = [(drawn.x - view.x) * scale, (drawn.y - view.y) * scale];
    return `translate(${x}px, ${y}px) scale(${drawn.w / view.w})`;
  });

  /** The place in the view under a pointer. The element may itself be shown smaller than it is. */
  pointAt({ clientX, clientY }: Client, view = this.view()): FloorPoint {
    const { left, top, width, height } = this.element.getBoundingClientRect();
    return {
      x: view.x + (view.w * (clientX - left)) / (width || 1),
      y: view.y + (view.h * (clientY - top)) / (height || 1),
    };
  }

  zoom(anchor: FloorPoint, factor: number): void {
    this.target.set(zoomView(this.view(), this.fit(), anchor, factor));
  }

  showAll(): void {
    this.target.set(null);
  }

  rest(): void {
    this.rested.set(this.target());
  }

  /** The keyboard has come to something: brings it into the middle, unless it is in sight. */
  reveal(thing: Element): void {
    const from = this.target();
    const [box, frame] = [thing.getBoundingClientRect(), this.element.getBoundingClientRect()];
    const isInSight =
      box.left >= frame.left &&
      box.right <= frame.right &&
      box.top >= frame.top &&
      box.bottom <= frame.bottom;
    if (!from || isInSight) return;
    const { x, y } = this.pointAt({
      clientX: (box.left + box.right) / 2,
      clientY: (box.top + box.bottom) / 2,
    });
    this.target.set(clampView({ ...from, x: x - from.w / 2, y: y - from.h / 2 }, this.fit()));
    this.rest();
  }

  /** The frame has grown higher or lower, for another row beside it: nobody wants to look elsewhere for that. */
  keepPlace(): void {
    const { width, height } = this.frame();
    const view = this.target();
    if (view) this.target.set(clampView({ ...view, h: (view.w * height) / width }, this.fit()));
    this.rest();
  }

  /** The room follows the pointer. A room that is shown whole stays where it is. */
  beginPan(start: Client): (now: Client) => void {
    const from = this.target();
    return (now) => {
      if (from) this.target.set(this.pulled(from, start, now));
    };
  }

  /** The room follows two fingers. */
  beginPinch(one: Client, other: Client): (one: Client, other: Client) => void {
    const from = this.view();
    const [middle, distance] = [middleOf(one, other), distanceOf(one, other) || 1];
    const anchor = this.pointAt(middle);
    return (one, other) => {
      const view = zoomView(from, this.fit(), anchor, distanceOf(one, other) / distance);
      this.target.set(view && this.pulled(view, middle, middleOf(one, other)));
    };
  }

  private pulled(view: FloorView, from: Client, to: Client): FloorView {
    const [start, end] = [this.pointAt(from, view), this.pointAt(to, view)];
    return clampView({ ...view, x: view.x + start.x - end.x, y: view.y + start.y - end.y }, this.fit());
  }
}

/** Null is the whole room. Whoever looks at a part of it stays there when somebody changes the room. */
const viewWithin = (fit: Signal<FloorView>): WritableSignal<FloorView | null> =>
  linkedSignal<FloorView, FloorView | null>({
    source: fit,
    computation: (fit, before) =>
      before?.value && before.value.w < fit.w ? clampView(before.value, fit) : null,
  });

const middleOf = (one: Client, other: Client): Client => ({
  clientX: (one.clientX + other.clientX) / 2,
  clientY: (one.clientY + other.clientY) / 2,
});

const distanceOf = (one: Client, other: Client): number =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);
