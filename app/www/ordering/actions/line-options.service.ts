import { Injectable, inject } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { Desk } from '../../checks/desk';
import {
  mergeAlternatesWithSelection,
  portionOf,
  resolveSelectedAlternate,
} from '../../checks/options/alternates';
import {
  deselectedIlaveler,
  getSelectedIlavelerForEdit,
  groupCheckedIlaveler,
  mergeIlavelerWithSelection,
} from '../../checks/options/ilaveler';
import { resolveComplexItemBasePrice } from '../../checks/options/option-prices';
import { isSameChoice } from '../../checks/options/option-records';
import { getSelectedSorgusForEdit, mergeSorgusWithSelection } from '../../checks/options/sorgus';
import { MenuService } from '../../core/menus/menu.service';
import { recordId } from '../../core/records/record-id';
import { ServerRecord, isSet, textOf } from '../../core/records/server-record';
import { buildExtrasChangeTicketItem } from '../../sending/item-changes';
import { PrintableOrderItem } from '../../sending/printable-item';
import { Dialogs } from '../../shell/window/dialogs.service';
import { toStructuredBasketProduct } from '../lines/structured-product';
import { ComplexItem, hasComplexOptions } from '../options/complex-item';
import { ComplexItemModalComponent } from '../options/complex-item-modal.component';
import { LineChanges } from './line-changes.service';

/** Chooses anew what was chosen with a line: its portion, extras, answers and ingredients. */
@Injectable({ providedIn: 'root' })
export class LineOptions {
  private readonly changes = inject(LineChanges);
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
    const product = this.withChoices(line);
    const edited = await this.dialogs.open(ComplexItemModalComponent, { mode: 'edit', product });
    if (!edited) return false;
    if (line.new) {
      const { is_mother_item, parent } = line;
      // What was chosen now makes the price anew: one that was typed before is gone.
      const own = { is_mother_item, parent, old_price: undefined, changed_price: undefined };
      this.changes.here(line, { ...toStructuredBasketProduct(edited), ...own });
      return false;
    }
    const questions = this.menus.findMenuProductById(recordId(line))?.['sorgus'];
    await this.save(desk, line, edited, buildExtrasChangeTicketItem(product, edited, questions));
    await this.savePortion(desk, line, edited);
    return true;
  }

  /** The product as the menu has it today, with what was chosen for the line. */
  withChoices(line: BasketItem): ServerRecord {
    const product = this.menus.findMenuProductById(recordId(line));
    const portion = portionOf(line);
    const alternates = mergeAlternatesWithSelection(product?.['alternates'], line['alternates'], portion);
    const extras = product?.['ilaveler'] ?? line['ilaveler'];
    const ilaveler = mergeIlavelerWithSelection(extras, getSelectedIlavelerForEdit(line));
    return {
      ...product,
      ...line,
      _price: resolveComplexItemBasePrice(line, product),
      alternates,
      alternate: resolveSelectedAlternate(alternates, portion),
      ilaveler: ilaveler.map((extra) => ({ ...extra, is_selected: extra.is_selected || !!extra.checked })),
      sorgus: mergeSorgusWithSelection(
        product?.['sorgus'],
        getSelectedSorgusForEdit(line, product?.['sorgus']),
      ),
      recete: line['recete'] ?? product?.['recete'],
      // What was written since the line was sent stands in its note alone.
      customer_note: !line.new && textOf(line['note']) ? '' : line['customer_note'],
    };
  }

  private async save(
    desk: Desk,
    line: BasketItem,
    edited: ComplexItem,
    news: PrintableOrderItem | null,
  ): Promise<void> {
    const note = textOf(edited['note']);
    const { price } = edited;
    await this.changes.onServer(desk, line, {
      method: 'PATCH',
      path: '/extras',
      body: {
        // From now on they count as chosen, for whoever edits the line next.
        eklenenler: groupCheckedIlaveler(edited.ilaveler.map((extra) => ({ ...extra, is_selected: true }))),
        deleteitems: deselectedIlaveler(edited.ilaveler),
        sorgus: edited.sorgus,
        sorgu_note: edited['sorgu_note'] || undefined,
        recete: edited['recete'] ?? undefined,
        note,
        price,
      },
      hasHappened: (now) => textOf(now?.['note']) === note && now?.price === price,
      ticket: news ? { change: 'change', items: () => [news] } : undefined,
    });
  }

  /** The price and the note of the line tell of its portion already; this is for whoever edits it next. */
  private async savePortion(desk: Desk, line: BasketItem, { alternate }: ComplexItem): Promise<void> {
    const before = portionOf(line);
    if (alternate ? isSameChoice(alternate, before) : !before) return;
    await this.changes.onServer(desk, line, {
      method: 'PATCH',
      path: '/alternate',
      body: { alternate: alternate ?? null },
      hasHappened: (now) => (alternate ? isSameChoice(alternate, now?.['alternate']) : !now?.['alternate']),
    });
  }
}
