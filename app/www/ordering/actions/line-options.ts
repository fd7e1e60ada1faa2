import { Injectable, inject } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { Desk } from '../../checks/desk';
import { isGift, isItemIkram, lineNoteOf } from '../../checks/line-flags';
import { LineRecord } from '../../checks/line-record';
import { isPricedAt, priceBeforeTreat, priceWithVat } from '../../checks/line-totals';
import {
  mergeAlternatesWithSelection,
  portionNameIn,
  portionOf,
  resolveSelectedAlternate,
} from '../../checks/options/alternates';
import {
  deselectedIlaveler,
  getSelectedIlavelerForEdit,
  groupCheckedIlaveler,
  mergeIlavelerWithSelection,
} from '../../checks/options/ilaveler';
import { getItemExtras, resolveComplexItemBasePrice } from '../../checks/options/option-prices';
import { isSameChoice } from '../../checks/options/option-records';
import { getSelectedSorgusForEdit, mergeSorgusWithSelection } from '../../checks/options/sorgus';
import { MenuService } from '../../core/menus/menu.service';
import { recordId } from '../../core/records/record-id';
import { amountOf, isSet, recordOf, textOf } from '../../core/records/server-record';
import { changeTicketItem } from '../../sending/item-changes';
import { PrintableOrderItem } from '../../sending/printable-item';
import { Dialogs } from '../../shell/window/dialogs';
import { LineAdding } from '../lines/line-adding';
import { toStructuredBasketProduct } from '../lines/structured-product';
import {
  ComplexItem,
  customerNoteOf,
  getAlternatePrice,
  hasComplexOptions,
  withWish,
} from '../options/complex-item';
import { ComplexItemModalComponent } from '../options/complex-item-modal.component';
import { LineAnswer, LineChanges } from './line-changes';

/** Chooses anew what was chosen with a line: its portion, extras, answers and ingredients. */
@Injectable({ providedIn: 'root' })
export class LineOptions {
  private readonly changes = inject(LineChanges);
  private readonly adding = inject(LineAdding);
  private readonly menus = inject(MenuService);
  private readonly dialogs = inject(Dialogs);

  /** What belongs to another line is chosen with that line. */
  canEdit(line: BasketItem): boolean {
    if (isSet(line['is_ilave']) || line.is_children) return false;
    const product = this.menus.findMenuProductById(recordId(line));
    return (
      isSet(line['is_mother_item']) || hasComplexOptions(line) || (!!product && hasComplexOptions(product))
    );
  }

  async edit(desk: Desk, line: BasketItem): Promise<boolean> {
    const product = this.withChoices(desk, line);
    const chosen = await this.dialogs.open(ComplexItemModalComponent, { mode: 'edit', product });
    if (!chosen) return false;
    if (line.new) {
      const { is_mother_item, parent } = line;
      const changed = toStructuredBasketProduct(chosen);
      if (amountOf(changed['price']) > line.price && !(await this.adding.mayCostMore())) return false;
      this.changes.here(line, { ...changed, is_mother_item, parent });
      return false;
    }
    const before = this.withChoices(desk, this.changes.asItIsNow(line));
    // What somebody has written meanwhile, such as an allergy, stays unless it was rewritten here.
    const isRewritten = customerNoteOf(chosen) !== customerNoteOf(product);
    const edited = isRewritten ? chosen : withWish(chosen, customerNoteOf(before));
    const questions = this.menus.findMenuProductById(recordId(line))?.['sorgus'];
    const { item } = await this.save(desk, line, edited, changeTicketItem(before, edited, questions));
    const [portion, kept] = [edited.alternate ?? null, item['alternate']];
    if (portion ? !isSameChoice(portion, kept) : kept) await this.savePortion(desk, line, portion);
    return true;
  }

  /** The product as the menu has it today, with what was chosen for the line. */
  withChoices({ adisyon }: Desk, saved: BasketItem): LineRecord {
    const line: BasketItem = { ...saved, price: priceWithVat(saved, adisyon) };
    const product = this.menus.findMenuProductById(recordId(line));
    const kept = portionOf(line);
    const alternates = mergeAlternatesWithSelection(product?.['alternates'], line['alternates'], kept);
    const portion = resolveSelectedAlternate(alternates, kept);
    const extras = product?.['ilaveler'] ?? line['ilaveler'];
    const ilaveler = mergeIlavelerWithSelection(extras, getSelectedIlavelerForEdit(line));
    const choices = {
      ...product,
      ...line,
      _price: resolveComplexItemBasePrice(line, product),
      alternates,
      selected_alternate: undefined,
      ilaveler: ilaveler.map((extra) => ({ ...extra, is_selected: extra.is_selected || !!extra.checked })),
      sorgus: mergeSorgusWithSelection(
        product?.['sorgus'],
        getSelectedSorgusForEdit(line, product?.['sorgus']),
      ),
      recete: line['recete'] ?? product?.['recete'],
      // What was written since the line was sent stands in its note alone.
      customer_note: !line.new && textOf(line['note']) ? '' : line['customer_note'],
    };
    return { ...choices, alternate: isSoldAs(portion, choices) ? portion : undefined };
  }

  private save(
    desk: Desk,
    line: BasketItem,
    edited: ComplexItem,
    news: PrintableOrderItem | null,
  ): Promise<LineAnswer> {
    const { price, alternate } = edited;
    return this.changes.onServer(desk, line, {
      method: 'PATCH',
      path: '/extras',
      body: {
        // From now on they count as chosen, for whoever edits the line next.
        eklenenler: groupCheckedIlaveler(edited.ilaveler.map((extra) => ({ ...extra, is_selected: true }))),
        deleteitems: deselectedIlaveler(edited.ilaveler),
        sorgus: edited.sorgus,
        recete: edited['recete'] ?? undefined,
        // Also where nothing is left: what is missing here stays on the check as it was.
        sorgu_note: textOf(edited['sorgu_note']),
        note: textOf(edited['note']),
        customer_note: textOf(edited['customer_note']),
        alternate: alternate ?? null,
        selected_alternate: alternate ?? null,
        price,
        old_price: edited.old_price,
        changed_price: edited['changed_price'],
      },
      hasHappened: (now, check) =>
        !!now && lineNoteOf(now) === lineNoteOf(edited) && isPricedAt(now, price, check),
      ticket: news ? { word: 'change', items: () => [news] } : undefined,
    });
  }

  /** For a server that has not taken the portion along with the rest. Without it, price and note still tell of it. */
  private async savePortion(desk: Desk, line: BasketItem, alternate: unknown): Promise<void> {
    const isKept = (now?: LineRecord) =>
      alternate ? isSameChoice(alternate, now?.['alternate']) : !now?.['alternate'];
    const change = { method: 'PATCH', path: '/alternate', body: { alternate }, hasHappened: isKept } as const;
    await this.changes.onServer(desk, line, change).catch(() => undefined);
  }
}

/**
 * A server may have kept a portion that was given up. The note names the one that holds; where it names none, the price of the
 * line is nearer to that of its portion, or to that without one.
 */
function isSoldAs(portion: unknown, line: BasketItem & { _price: number }): boolean {
  const record = recordOf(portion);
  if (line.new || !record || portionNameIn(textOf(line.note))) return true;
  const isChanged = isItemIkram(line) || isSet(line.changed_price);
  const sold = isChanged ? priceBeforeTreat(line) : line.price;
  const price = isGift(line) ? sold + line._price : sold;
  const options = getItemExtras(line).reduce((sum, option) => sum + option.price, 0);
  const farFrom = (base: number) => Math.abs(price - options - base);
  return farFrom(getAlternatePrice(line, record)) <= farFrom(line._price);
}
