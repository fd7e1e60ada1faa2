import { Injectable, computed, signal } from '@angular/core';
import { Desk, readDesk } from '../../checks/desk';
import { sameRecord } from '../../core/records/same-record';
import { FloorPoint } from '../floor/boxes';
import type { FloorCanvasComponent } from '../floor/floor-canvas.component';
import { FloorDesk } from '../floor/drawn-table';
import { FloorDraft, FloorElement, draftOf, elementsOf, keyOf, stepWithin, withChanged } from './floor-draft';

/** So many steps can be taken back. */
const EDITOR_HISTORY_LIMIT = 50;

/** The plan that is being drawn, what is selected on it, and the way back. */
@Injectable()
export class FloorDrawing {
  private readonly now = signal(draftOf(null));
  private readonly saved = signal(this.now());
  private readonly undone = signal<readonly FloorDraft[]>([]);
  private readonly done = signal<readonly FloorDraft[]>([]);
  private readonly selection = signal<readonly string[]>([], { equal: sameRecord });
  /** What the running drag has begun with. */
  private readonly dragged = signal<FloorDraft | null>(null);
  /** What a key that is still held has moved. */
  private nudged: FloorDraft | null = null;

  readonly draft = this.now.asReadonly();
  readonly isDirty = computed(() => !sameRecord(this.now(), this.saved()));
  readonly canUndo = computed(() => this.done().length > 0);
  readonly canRedo = computed(() => this.undone().length > 0);
  readonly isDragging = computed(() => !!this.dragged());
  /** While the plan is being saved, nothing can be changed that the saved one would then replace. */
  readonly isHeld = signal(false);
  /** Whether things find the grid by themselves. */
  readonly snap = signal(true);
  /** Null while the plan is only looked at, as another device shows it: there, things stand elsewhere. */
  readonly canvas = signal<FloorCanvasComponent | null>(null);

  readonly selectedKeys = this.selection.asReadonly();
  readonly selected = computed(() => {
    const keys = new Set(this.selection());
    return elementsOf(this.now()).filter((element) => keys.has(keyOf(element)));
  });

  /** The desks of the saloon as the server knows them. */
  readonly roomDesks = signal<readonly Desk[]>([]);
  /** What the tables of all other rooms are called. */
  readonly namesElsewhere = signal<readonly string[]>([]);
  private readonly newDesks = computed(() => this.now().newDesks);
  private readonly deletedDesks = computed(() => this.now().deletedDesks);
  /** Those that a table can stand for: what was made for a moment has no place on the plan. */
  readonly desksById = computed<ReadonlyMap<string, FloorDesk>>(() => {
    const gone = this.deletedDesks();
    const made = Object.entries(this.newDesks()).map(([_id, name]) => readDesk({ _id, name }) as Desk);
    const saved = this.roomDesks().filter(({ _id, temp }) => !temp && !gone.includes(_id));
    const desks = [...saved, ...made];
    return new Map(desks.map((desk) => [desk._id, { _id: desk._id, now: signal(desk) }]));
  });
  readonly unplacedDesks = computed(() => {
    const drawn = new Set(this.now().tables.map(({ desk_id }) => desk_id));
    return this.roomDesks().filter(({ _id }) => !drawn.has(_id) && this.desksById().has(_id));
  });

  /** A saved plan, from which one goes on. */
  restart(draft: FloorDraft): void {
    this.now.set(draft);
    this.saved.set(draft);
    this.done.set([]);
    this.undone.set([]);
    this.selection.set([]);
    this.dragged.set(null);
  }

  select(keys: readonly string[]): void {
    this.selection.set(keys);
  }

  selectAll(): void {
    this.select(elementsOf(this.now()).map(keyOf));
  }

  /** Adds an element to the selection, or takes it out. */
  toggle(key: string): void {
    const keys = this.selection();
    this.select(keys.includes(key) ? keys.filter((each) => each !== key) : [...keys, key]);
  }

  /** Changes the plan in one step, which one undo takes back whole. */
  mutate(change: (draft: FloorDraft) => FloorDraft): void {
    if (this.isHeld() || this.isDragging()) return;
    const before = this.now();
    this.now.set(change(before));
    this.pushHistory(before);
  }

  updateSelection(change: <Element extends FloorElement>(element: Element) => Element): void {
    if (this.selection().length) this.mutate((draft) => withChanged(draft, this.selection(), change));
  }

  /** Moves the selection. A key that is held goes on with its first step. */
  nudge(by: FloorPoint, isHeldKey = false): void {
    const boxes = this.selected();
    if (!boxes.length) return;
    const { x, y } = stepWithin(boxes, by, this.now());
    const goesOn = isHeldKey && this.nudged === this.now();
    const steps = this.done();
    this.updateSelection((element) => ({ ...element, x: element.x + x, y: element.y + y }));
    if (goesOn) this.done.set(steps);
    this.nudged = this.now();
  }

  /** Follows a drag, which is one step however far it goes. */
  drag(change: (draft: FloorDraft) => FloorDraft): void {
    if (this.isHeld()) return;
    if (!this.dragged()) this.dragged.set(this.now());
    this.now.update(change);
  }

  drop(): void {
    const before = this.dragged();
    this.dragged.set(null);
    if (before) this.pushHistory(before);
  }

  undo(): void {
    this.travel(this.done, this.undone);
  }

  redo(): void {
    this.travel(this.undone, this.done);
  }

  /** What has changed nothing is no step. */
  private pushHistory(before: FloorDraft): void {
    if (sameRecord(before, this.now())) return;
    this.done.update((steps) => [...steps, before].slice(-EDITOR_HISTORY_LIMIT));
    this.undone.set([]);
  }

  private travel(from: typeof this.done, to: typeof this.done): void {
    const draft = from().at(-1);
    if (!draft || this.isHeld() || this.isDragging()) return;
    from.update((steps) => steps.slice(0, -1));
    to.update((steps) => [...steps, this.now()]);
    this.now.set(draft);
    const keys = new Set(elementsOf(draft).map(keyOf));
    this.selection.update((selected) => selected.filter((key) => keys.has(key)));
  }
}
