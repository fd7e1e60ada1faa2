import { DestroyRef, effect, inject } from '@angular/core';
import { CheckTotals } from '../../basket/check-totals';
import { BasketItem } from '../../basket/basket-item';
import { DisplayBasketItem } from '../../checks/display-basket';
import { countOf, isDivider, isItemIkram } from '../../checks/line-flags';
import { getItemLineTotal, getItemLineTotalOriginal } from '../../checks/line-totals';
import { readableNotesOf } from '../../checks/readable-note';
import { Checkout } from '../../checkout/checkout';
import { getProductImageUrl } from '../../core/menus/product-image';
import { textOf } from '../../core/records/server-record';
import { roundMoney } from '../../core/formats/round-money';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { DisplayLine, DisplayOrder, DisplayTotals } from '../../customer-display/customer-display-state';
import { CustomerDisplayService } from '../../customer-display/customer-display.service';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { DeskNotes } from '../notes/desk-notes';
import { BasketView } from '../panel/basket-view';

/** Browsers draw no frames for a window that is covered, perhaps by the display itself. */
const NO_FRAME_MS = 50;

/** Shows the guest what the open desk has had, as long as the screen that calls it lives. */
export function showOrderToGuest(): void {
  const display = inject(CustomerDisplayService);
  const tables = inject(TableService);
  const view = inject(BasketView);
  const notes = inject(DeskNotes);
  const totals = inject(CheckTotals);
  const settings = inject(RestSettingsService);
  const checkout = inject(Checkout);
  const leaving = inject(DeskLeavingService);

  const readOrder = (): DisplayOrder | null => {
    const desk = tables.selectedTable();
    // What was paid before is off the list, as it is out of the subtotal.
    const rows = view.displayBasketItems().filter((row) => !row.is_paid);
    if (!desk || !rows.length) return null;
    const hidesPictures = settings.shouldHideOrderScreenProductImages();
    return {
      desk: { name: desk.name, checkNo: textOf(desk.adisyon['order_code']) },
      items: rows.filter((row) => !isDivider(row)).map((row) => displayLine(row, hidesPictures)),
      notes: notes.activeDeskAdisyonNotes().map(({ title, text }) => ({ title, text })),
      totals: displayTotals({
        subtotal: totals.basketTotal(),
        kdv: totals.kdvTotal(),
        discount: roundMoney(totals.discountAmount() + totals.totalDiplomatikDiscount()),
        paid: roundMoney(totals.sessionPaidTotal() + totals.platformPaidPart()),
        net: totals.remainingTotal(),
      }),
    };
  };

  let withdraw = () => {};
  let shownVisit = 0;
  effect(() => {
    // What changes while the desk is paid and left is no news for the guest. A desk may be opened in the middle of it.
    if (leaving.leaving()) return withdraw();
    if (checkout.isPaying() && shownVisit === tables.visit()) return;
    shownVisit = tables.visit();
    const order = readOrder();
    withdraw();
    withdraw = afterThisFrame(() => display.showOrder(order));
  });
  inject(DestroyRef).onDestroy(() => {
    withdraw();
    display.forgetGuest();
  });
}

/** A row of the basket in the words of the guest. */
export function displayLine(row: DisplayBasketItem<BasketItem>, hidesPictures: boolean): DisplayLine {
  return {
    name: row.name,
    count: countOf(row),
    unitPrice: row.price,
    // A price that was raised counts as it is.
    lineTotal: isItemIkram(row) ? 0 : Math.max(getItemLineTotalOriginal(row), getItemLineTotal(row)),
    note: readableNotesOf(row),
    imageUrl: hidesPictures ? '' : getProductImageUrl(row['imageURL']),
  };
}

/** Paid lines are off the subtotal already: a guest would look in vain for what her payment has changed. */
export function displayTotals(totals: DisplayTotals): DisplayTotals {
  const { subtotal, discount, paid, net } = totals;
  return { ...totals, subtotal: paid > 0 ? roundMoney(net + paid + discount) : subtotal };
}

/** The till's own screen comes first. */
function afterThisFrame(work: () => void): () => void {
  let timer = setTimeout(work, NO_FRAME_MS);
  const frame = requestAnimationFrame(() => {
    clearTimeout(timer);
    timer = setTimeout(work);
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
