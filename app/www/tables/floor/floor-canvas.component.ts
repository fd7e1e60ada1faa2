import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { sameRecord } from '../../core/records/same-record';
import { LongPressDirective, Point } from '../../shell/gestures/long-press.directive';
import { FloorBox, FloorPoint, FloorSize, boundsOf, boxCorners } from './boxes';
import { FloorDesk } from './drawn-table';
import { EditedTableComponent } from './edited-table.component';
import { FloorMotion } from './floor-motion';
import { FloorObjectComponent } from './floor-object.component';
import { FloorPlan, FloorPlanTable } from './floor-plan';
import { FloorDrag, FloorPress, followPointers, hasLeft } from './floor-press';
import { DEFAULT_FLOOR_VIEW_PREFS, FloorPlanSettings } from './floor-settings';
import { FloorTableComponent } from './floor-table.component';
import { fillScreenPlan, fitView, shouldRotatePlan, viewScale } from './floor-view';
import { gridOutline } from './object-outlines';
import { ZoomControlComponent } from './zoom-control.component';

const BUTTON_ZOOM = 1.4;
/** So much of a corner is covered by the zoom control. */
const ZOOM_PX = 64;
const GLIDE_MS = 200;
/** The wheel has come to rest when it was still for so long. */
const WHEEL_REST_MS = 150;

/** A table was tapped, or asked for more: then `at` says where. */
export interface FloorTableEvent {
  tableId: string;
  deskId: string;
  desk: FloorDesk;
  at?: Point;
}

/**
 * Draws a plan into whatever place it gets, and lets the person look closer. "live" is the room to work in, its tables in
 * the colours of their desks. "edit" is the room to be changed: what a press does there is up to the host, and
 * what belongs over the drawing goes inside, in the units of the plan:
 *
 *   <app-floor-canvas #canvas mode="edit" [plan]="draft()" [press]="begin">
 *     <svg:rect class="marquee" … />
 *     <div floorTools [style.left.px]="canvas.toFrame(corner).x">…</div>
 *   </app-floor-canvas>
 */
@Component({
  selector: 'app-floor-canvas',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    EditedTableComponent,
    FloorObjectComponent,
    FloorTableComponent,
    LongPressDirective,
    TranslatePipe,
    ZoomControlComponent,
  ],
  templateUrl: './floor-canvas.component.html',
  styleUrl: './floor-canvas.component.css',
  host: { '[class.edit]': "mode() === 'edit'", '(contextmenu)': '$event.preventDefault()' },
})
export class FloorCanvasComponent {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly drawing = viewChild.required<ElementRef<SVGElement>>('drawing');

  readonly plan = input.required<FloorPlan>();
  readonly mode = input<'live' | 'edit'>('live');
  /** By id. A live table whose desk is missing is not drawn. */
  readonly desks = input<ReadonlyMap<string, FloorDesk>>(new Map());

  // Live.
  readonly settings = input<FloorPlanSettings>(DEFAULT_FLOOR_VIEW_PREFS);
  /** The desk whose menu is open. */
  readonly highlightDeskId = input<string | null>(null);
  /** The time by which the guests' stay is counted. */
  readonly now = input(Date.now());
  readonly allowRotate = input(true);
  readonly tableTap = output<FloorTableEvent>();
  readonly tableLongPress = output<FloorTableEvent>();

  // Edit.
  readonly selectedKeys = input<readonly string[]>([]);
  /** The tables that stand too close to another one. */
  readonly crowdedIds = input<ReadonlySet<string> | null>(null);
  readonly press = input<(press: FloorPress) => FloorDrag | null>(() => null);

  private readonly frame = signal<FloorSize>({ width: 0, height: 0 });
  /** Of the canvas, in pixels. */
  readonly size = this.frame.asReadonly();
  protected readonly isLive = computed(() => this.mode() === 'live');
  protected readonly isTurned = computed(
    () => this.isLive() && shouldRotatePlan(this.plan(), this.frame(), this.allowRotate()),
  );
  /** The plan as it is drawn: live, it may be pulled apart to fill the screen. */
  protected readonly room = computed(() =>
    this.isLive() && this.settings().fill_screen
      ? fillScreenPlan(this.plan(), this.frame(), this.isTurned())
      : this.plan(),
  );
  private readonly fit = computed(() => fitView(this.room(), this.frame(), this.isTurned()), {
    equal: sameRecord,
  });
  protected readonly motion = new FloorMotion(this.element, this.frame, this.fit);

  /** Pixels for one unit of the plan, as it is drawn. */
  readonly scale = computed(() => viewScale(this.motion.drawn(), this.frame().width || 1));
  /** It is being moved or zoomed. */
  readonly isMoving = computed(() => this.motion.shift() !== null);

  protected readonly isReady = computed(() => this.frame().width > 0);
  protected readonly isNarrow = computed(() => this.frame().width < 460);
  protected readonly isGliding = signal(false);
  protected readonly viewBox = computed(() => {
    const { x, y, w, h } = this.motion.drawn();
    return `${x} ${y} ${w} ${h}`;
  });
  protected readonly roomTurn = computed(() =>
    this.isTurned() ? `translate(${this.room().height} 0) rotate(90)` : null,
  );
  /** In the order of the desks, which is that of the keyboard. */
  protected readonly liveTables = computed(() => {
    const places = new Map([...this.desks().keys()].map((id, place) => [id, place]));
    const placeOf = ({ desk_id }: FloorPlanTable) => places.get(desk_id) ?? -1;
    return this.room()
      .tables.filter((table) => placeOf(table) >= 0)
      .sort((a, b) => placeOf(a) - placeOf(b));
  });
  /**
   * The corner in which the zoom control hides no table. Where each has one, there is none until somebody looks closer. A
   * plan that is drawn keeps it at the lower right.
   */
  protected readonly zoomPlace = computed(() => {
    const { width, height } = this.frame();
    const places = [
      { right: true, bottom: true },
      { right: false, bottom: true },
      { right: true, bottom: false },
      { right: false, bottom: false },
    ];
    if (!this.isLive()) return places[0];
    const fit = this.fit();
    const scale = viewScale(fit, width);
    const tables = this.liveTables().map((table) => {
      const corners = boxCorners(table).map((corner) => this.toView(corner));
      return boundsOf(corners.map(({ x, y }) => ({ x: (x - fit.x) * scale, y: (y - fit.y) * scale })))!;
    });
    return places.find(({ right, bottom }) =>
      tables.every(
        ({ x, y, w, h }) =>
          (right ? x + w < width - ZOOM_PX : x > ZOOM_PX) ||
          (bottom ? y + h < height - ZOOM_PX : y > ZOOM_PX),
      ),
    );
  });
  protected readonly grid = computed(() => gridOutline(this.room(), this.scale() >= 0.5 ? 10 : 50));

  private resting: ReturnType<typeof setTimeout> | undefined;
  private isPinched = false;

  constructor() {
    // Not in the template, which would look at every table again at each step.
    effect(() => {
      this.drawing().nativeElement.style.transform = this.motion.shift() ?? '';
    });
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = this.element;
      const before = this.frame();
      // Off the screen it has no size, and finds its place again when it comes back.
      if (!width || !height || (width === before.width && height === before.height)) return;
      this.frame.set({ width, height });
      if (width !== before.width) this.motion.showAll();
      this.motion.keepPlace();
    };
    const observer = new ResizeObserver(measure);
    afterNextRender(measure);
    observer.observe(this.element);
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
      clearTimeout(this.resting);
    });

    followPointers(this.element, {
      press: (event) => {
        this.isPinched = false;
        if (this.isLive()) return this.pan(event);
        const target = (event.target as Element).closest('[data-key]');
        const key = target?.getAttribute('data-key') ?? '';
        return this.press()({ event, key, at: this.pointAt(event) });
      },
      pinch: (one, other) => {
        this.isPinched = true;
        this.stopGliding();
        return this.motion.beginPinch(one, other);
      },
      pinched: () => this.motion.rest(),
    });
    this.element.addEventListener('focusin', ({ target }) => {
      if (target instanceof SVGElement && target.matches(':focus-visible')) this.motion.reveal(target);
    });
    this.element.addEventListener('wheel', (event) => this.followWheel(event), { passive: false });
  }

  /** The point of the plan under a pointer; null beside the drawing. */
  clientToScene(clientX: number, clientY: number): FloorPoint | null {
    const { left, right, top, bottom } = this.element.getBoundingClientRect();
    const isInside = clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
    return isInside ? this.pointAt({ clientX, clientY }) : null;
  }

  /** The same, also for a pointer that has left the drawing. */
  pointAt(pointer: Pick<MouseEvent, 'clientX' | 'clientY'>): FloorPoint {
    return this.toScene(this.motion.pointAt(pointer));
  }

  /** The point of the plan in the middle of what one sees. */
  visibleCenter(): FloorPoint {
    const { x, y, w, h } = this.motion.view();
    return this.toScene({ x: x + w / 2, y: y + h / 2 });
  }

  /** Scrolls back to the plan, unless its middle can be seen. */
  comeIntoSight(): void {
    const { left, top, width, height } = this.element.getBoundingClientRect();
    const middle = document.elementFromPoint(left + width / 2, top + height / 2);
    if (!this.element.contains(middle)) this.element.scrollIntoView({ block: 'nearest' });
  }

  /** Where a point of the plan stands in the canvas, in pixels. */
  toFrame(point: FloorPoint): FloorPoint {
    const view = this.motion.view();
    const scale = viewScale(view, this.frame().width);
    const { x, y } = this.toView(point);
    return { x: (x - view.x) * scale, y: (y - view.y) * scale };
  }

  /** What the zoom control of a plan that is drawn covers, in pixels of the canvas. */
  zoomCorner(): Omit<FloorBox, 'rot'> {
    const { width, height } = this.frame();
    return { x: width - ZOOM_PX, y: height - ZOOM_PX, w: ZOOM_PX, h: ZOOM_PX };
  }

  /** What the page shows of the canvas, in its pixels: on a phone the rest lies below. */
  sight(): Omit<FloorBox, 'rot'> {
    const { width, height } = this.frame();
    const own = this.element.getBoundingClientRect();
    let { top, bottom } = own;
    for (let around = this.element.parentElement; around; around = around.parentElement) {
      if (getComputedStyle(around).overflowY === 'visible') continue;
      const edges = around.getBoundingClientRect();
      [top, bottom] = [Math.max(top, edges.top), Math.min(bottom, edges.bottom)];
    }
    return bottom > top
      ? { x: 0, y: top - own.top, w: width, h: bottom - top }
      : { x: 0, y: 0, w: width, h: height };
  }

  /** Lets the plan follow the pointer. */
  pan(start: PointerEvent): FloorDrag {
    this.stopGliding();
    const pull = this.motion.beginPan(start);
    let isPulled = false;
    return {
      move: (event) => {
        isPulled ||= hasLeft(start, event);
        if (isPulled) pull(event);
      },
      end: () => this.motion.rest(),
    };
  }

  zoomIn(): void {
    this.glide(() => this.zoomAboutMiddle(BUTTON_ZOOM));
  }

  zoomOut(): void {
    this.glide(() => this.zoomAboutMiddle(1 / BUTTON_ZOOM));
  }

  fitAll(): void {
    this.glide(() => this.motion.showAll());
  }

  protected deskOf({ desk_id }: FloorPlanTable): FloorDesk | null {
    return this.desks().get(desk_id) ?? null;
  }

  protected tap(table: FloorPlanTable): void {
    const desk = this.deskOf(table);
    if (desk) this.tableTap.emit({ tableId: table.id, deskId: desk._id, desk });
  }

  protected askForMore(table: FloorPlanTable, at: Point): void {
    const desk = this.deskOf(table);
    if (desk && !this.isPinched) this.tableLongPress.emit({ tableId: table.id, deskId: desk._id, desk, at });
  }

  private zoomAboutMiddle(factor: number): void {
    const { x, y, w, h } = this.motion.view();
    this.motion.zoom({ x: x + w / 2, y: y + h / 2 }, factor);
  }

  private followWheel(event: WheelEvent): void {
    event.preventDefault();
    this.motion.zoom(this.motion.pointAt(event), Math.exp(-0.0025 * event.deltaY));
    this.restIn(WHEEL_REST_MS);
  }

  private glide(change: () => void): void {
    this.isGliding.set(true);
    change();
    this.restIn(GLIDE_MS);
  }

  private restIn(ms: number): void {
    clearTimeout(this.resting);
    this.resting = setTimeout(() => {
      this.stopGliding();
      this.motion.rest();
    }, ms);
  }

  /** Whoever lays a finger on the plan moves it from where it is, and lets it rest. */
  private stopGliding(): void {
    clearTimeout(this.resting);
    this.isGliding.set(false);
  }

  private toView({ x, y }: FloorPoint): FloorPoint {
    return this.isTurned() ? { x: this.room().height - y, y: x } : { x, y };
  }

  private toScene({ x, y }: FloorPoint): FloorPoint {
    return this.isTurned() ? { x: y, y: this.room().height - x } : { x, y };
  }
}
