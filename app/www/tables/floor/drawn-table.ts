import { Directive, Signal, computed, input } from '@angular/core';
import { LiveDesk } from '../saloons/live-desks';
import { boxCenter } from './boxes';
import { floorColorVar } from './floor-colors';
import { FloorPlanTable } from './floor-plan';
import { sizeTier } from './floor-view';
import { TableLabel } from './table-label';
import { benchesOutline, isOval, labelRoom, seatsOutline, tableOutline } from './table-outline';

/** A desk as a plan shows it: one that this till follows, or one that stays as it is. */
export type FloorDesk = Pick<LiveDesk, '_id' | 'now'>;

/** What all tables of a plan have in common. Each is a component of its own, so that a change redraws this one only. */
@Directive()
export abstract class DrawnTable {
  readonly table = input.required<FloorPlanTable>();
  /** Pixels for one unit of the plan. */
  readonly scale = input.required<number>();
  /** The room lies on its side. */
  readonly isTurned = input(false);

  /** For its colours. */
  protected abstract readonly look: Signal<string>;
  /** For screen readers, and beside a resting mouse. */
  protected abstract readonly name: Signal<string>;
  /** What stands on it. */
  protected abstract readonly label: Signal<TableLabel>;
  /** A line around it that says that something needs attention. */
  protected abstract readonly ring: Signal<string | null>;
  /** What is being done with its desk at the moment. */
  protected readonly phase: Signal<'opening' | 'closing' | 'closed' | undefined> = computed(() => undefined);

  /** How far around its middle a small table can be hit; null for one that is large enough. */
  protected readonly reach: Signal<number | null> = computed(() => null);

  protected readonly center = computed(() => boxCenter(this.table()));
  protected readonly turn = computed(
    () => `rotate(${this.table().rot} ${this.center().x} ${this.center().y})`,
  );
  protected readonly seats = computed(() => seatsOutline(this.table()));
  protected readonly benches = computed(() => benchesOutline(this.table()));
  protected readonly top = computed(() => tableOutline(this.table(), this.table().shape));
  protected readonly ringOutline = computed(() => tableOutline(this.table(), this.table().shape, 1.5));
  /** Around the table with its chairs. */
  protected readonly halo = computed(() =>
    tableOutline(this.table(), this.table().shape, this.seats() ? 24 : 9),
  );
  protected readonly accent = computed(() => {
    const { color, shape } = this.table();
    return color && { outline: tableOutline(this.table(), shape, -4), color: floorColorVar(color) };
  });
  /** As the text runs on the screen, in pixels. */
  protected readonly size = computed(() => {
    const { rot, shape } = this.table();
    const { w, h } = labelRoom(this.table(), shape);
    const isUpright = Math.round((rot + (this.isTurned() ? 90 : 0)) / 90) % 2 === 0;
    const [width, height] = (isUpright ? [w, h] : [h, w]).map((side) => side * this.scale());
    return { width, height, isOval: isOval(shape) };
  });
  /** How much it can say. */
  protected readonly tier = computed(() => sizeTier(Math.min(this.table().w, this.table().h) * this.scale()));
  /** Puts the text, which is measured in pixels, upright into the middle of the table. */
  protected readonly labelPlace = computed(() => {
    const { x, y } = this.center();
    return `translate(${x} ${y}) scale(${1 / this.scale()})${this.isTurned() ? ' rotate(-90)' : ''}`;
  });
}
