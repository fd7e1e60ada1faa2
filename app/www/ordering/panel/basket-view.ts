/*
 * Derives the rows to list from the basket's lines, and several unit counts from either those rows
 * or the lines themselves. Everything is computed from signals of the basket, the selected table
 * and the settings, so there is nothing to call in order. The counts share one helper that leaves
 * dividers out.
 */
import { Injectable, computed, inject, linkedSignal } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { DisplayBasketItem, displayBasket } from '../../checks/display-basket';
import { countOf, isDivider } from '../../checks/line-flags';
import { sameRecord } from '../../core/records/same-record';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { TableService } from '../../tables/desks/table.service';

type Row = DisplayBasketItem<BasketItem>;

/** The basket as it is listed, and what of it is counted on the screen. */
@Injectable({ providedIn: 'root' })
export class BasketView {
  private readonly basket = inject(BasketService);
  private readonly tables = inject(TableService);
  private readonly settings = inject(RestSettingsService);

  /**
   * False while no table is selected.
   */
  readonly isDeskMerged = computed(() => !!this.tables.selectedTable()?.adisyon.merged);

  /** A row that says the same as before stays the same object, so only changed rows are drawn. */
  readonly displayBasketItems = linkedSignal<readonly Row[], readonly Row[]>({
    source: () =>
      displayBasket(this.basket.basketItems(), {
        isDeskMerged: this.isDeskMerged(),
        sameProductMerge: this.settings.shouldMergeSameBasketProduct(),
      }),
    // On the first run there is no previous value, so the map is empty and every row is taken as
    // new. Later a row is matched by its cart_item_id, and the old object is kept only if
    // sameRecord finds the two alike.
    computation: (rows, previous) => {
      const before = new Map(previous?.value.map((row) => [row.cart_item_id, row]));
      return rows.map((row) => {
        const known = before.get(row.cart_item_id);
        return known && sameRecord(known, row) ? known : row;
      });
    },
  }).asReadonly();

  readonly displayBasketItemCount = computed(() => unitsOf(this.displayBasketItems()));
  readonly pendingOrderItemCount = computed(() => unitsOf(this.basket.unsentItems()));
  /** What the next order will take along. */
  readonly readyToSendCount = computed(() =>
    unitsOf(this.basket.unsentItems().filter((line) => !line.is_under_way)),
  );
  readonly deskItemUnitCount = computed(() => unitsOf(this.basket.basketItems()));
  /**
   * An empty list has no last row and gives false.
   */
  readonly isLastBasketItemLine = computed(() => {
    const last = this.displayBasketItems().at(-1);
    return !!last && isDivider(last);
  });
}

/**
 * Adds up counts, not lines: lines of 2 and 0.5 with a divider between them give 2.5.
 */
const unitsOf = (lines: readonly BasketItem[]): number =>
  lines.filter((line) => !isDivider(line)).reduce((units, line) => units + countOf(line), 0);
