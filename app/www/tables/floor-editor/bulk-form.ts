/*
 * Holds the values for adding many tables and passes them on when asked.
 */
import { Injectable, inject, signal } from '@angular/core';
import { TABLE_SHAPES, isTableShape } from '../floor/floor-catalogue';
import { BulkTables, FloorAdding } from './floor-adding';

/** What was typed about many tables stays for the next ones, as long as somebody draws. */
@Injectable()
export class BulkForm {
  /**
   * Must stand before the typed values, whose first prefix is asked from it.
   */
  private readonly adding = inject(FloorAdding);
  private readonly typed = signal<BulkTables>({
    shape: 'square',
    count: 8,
    seats: TABLE_SHAPES.square.seats,
    prefix: this.adding.defaultNamePrefix('square'),
  });

  readonly values = this.typed.asReadonly();

  set(values: Partial<BulkTables>): void {
    this.typed.update((before) => ({ ...before, ...values }));
  }

  /**
   * Another shape brings its own number of seats and replaces a typed one; an unknown shape
   * changes nothing.
   */
  setBulkShape(shape: string): void {
    if (isTableShape(shape)) this.set({ shape, seats: TABLE_SHAPES[shape].seats });
  }

  bulkAdd(): boolean {
    return this.adding.bulkAdd(this.typed());
  }
}
