/*
 * Takes one line off the check. The question about a lost meal right comes first; after it an
 * unsent line just leaves the basket. A sent one needs a reason, at times a stock choice and an
 * approval, and each of these can end the deletion before a request goes out. Then the line's keys
 * are tried in turn, and the kitchen ticket and the log draw on the lines that the server or a
 * look at the check reports.
 */
import { Injectable, inject } from '@angular/core';
import { BasketItem } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { CheckDiscount } from '../../basket/check-discount';
import { CheckTotals } from '../../basket/check-totals';
import { OrderToasts } from '../../basket/order-toasts';
import { Adisyon } from '../../checks/adisyon';
import { AdisyonItem } from '../../checks/adisyon-item';
import { Desk } from '../../checks/desk';
import { getMergedUniqueIds, isDivider } from '../../checks/line-flags';
import { getItemLineTotal } from '../../checks/line-totals';
import { normalizeIlaveCollection } from '../../checks/options/ilaveler';
import { receteOf } from '../../checks/options/option-records';
import { EventsApiService } from '../../core/events/events-api.service';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { isSet, listOf, recordOf, textOf } from '../../core/records/server-record';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { approvalItems } from '../../discounts/approval-draft';
import { ManagerApproval } from '../../discounts/manager-approval';
import { PrintableOrderItem, collectPrintableOrderItems } from '../../sending/printable-item';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs';
import { LineAdding } from '../lines/line-adding';
import { DeleteApprovals } from './delete-approvals';
import { DeleteInventoryChoiceModalComponent } from './delete-inventory-choice-modal.component';
import { LineChanges } from './line-changes';
import { LineLog } from './line-log';
import { ReasonModalComponent } from './reason-modal.component';

/** Takes a line off the check. Of what was sent people want to know why, and whoever cooks it has to hear of it. */
@Injectable({ providedIn: 'root' })
export class LineDeletion {
  private readonly changes = inject(LineChanges);
  private readonly log = inject(LineLog);
  private readonly adding = inject(LineAdding);
  private readonly basket = inject(BasketService);
  private readonly totals = inject(CheckTotals);
  private readonly discount = inject(CheckDiscount);
  private readonly approval = inject(ManagerApproval);
  private readonly approvals = inject(DeleteApprovals);
  private readonly events = inject(EventsApiService);
  private readonly settings = inject(RestSettingsService);
  private readonly dialogs = inject(Dialogs);
  private readonly confirm = inject(ConfirmService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  /**
   * Returns `true` only once the removal is settled on the server; the caller then announces it
   * and reads the desk again. `false` stands for a declined question and also for an unsent line,
   * whose removal is told right here.
   */
  async delete(desk: Desk, line: BasketItem): Promise<boolean> {
    if (!(await this.isSureAboutMealRight(line))) return false;
    if (line.new) {
      await this.adding.requestRemoveFromBasket(line);
      // The call having ended does not prove that the line is gone, so success is told only after
      // a look into the basket.
      const isThere = this.basket.basketItems().some((one) => one.cart_item_id === line.cart_item_id);
      if (!isThere) this.toasts.success('ORDERS_V2.ALERTS.ITEM_DELETED');
      return false;
    }
    // A divider carries a fixed reason and needs neither this dialog nor the approval below.
    const reason = isDivider(line)
      ? 'Cizgi'
      : await this.dialogs.open(ReasonModalComponent, { kind: 'delete', line });
    if (!reason) return false;
    // When nobody is asked, the choice is `zayi` and `envanter` in the body stays undefined; only
    // the answer `envanter` sends true.
    const asksForStock = this.settings.shouldAskInventoryOnDelete() && hasRecipe(line);
    const stock = asksForStock
      ? await this.dialogs.open(DeleteInventoryChoiceModalComponent, { name: line.name })
      : 'zayi';
    if (!stock) return false;
    const draft = { type: 'iptal', items: approvalItems([line]), reason } as const;
    if (!isDivider(line) && !(await this.approval.ask(draft))) return false;

    const body = {
      reason,
      user: { name: this.events.resolveUserName() },
      envanter: stock === 'envanter' || undefined,
    };
    // What was just sent may have come after the desk was read.
    const known = [...this.basket.basketItems().filter((one) => !one.new), ...desk.adisyon.items];
    // The check's lines from the latest look, for when the server's own answer brings none. Before
    // the first look it is empty, so the ticket written down ahead of the request counts every
    // line that belongs to this one as gone.
    let seen: readonly unknown[] = [];
    const { items } = await this.changes.byKeys(desk, line, async (key) => {
      const approval_references = await this.approvals.get(desk, key);
      // `now` is missing once the check has no line with this id that is neither canceled nor
      // deleted.
      const hasHappened = (now: object | undefined, { items }: Adisyon) => {
        seen = items;
        return !now;
      };
      return this.changes.send(desk, line, key, {
        method: 'DELETE',
        body: { ...body, approval_references },
        hasHappened,
        ticket: {
          word: 'cancel',
          reason,
          items: ({ items }) => goneWith(line, known, items.length ? items : seen),
        },
      });
    });
    // When only a look has shown the deletion, the answer has no lines, and the log gets those
    // read before it.
    const lines = items.length ? items : desk.adisyon.items;
    this.log.track('desk.delete_item', desk, lines, { item: line, reason, add_inve: true });
    return true;
  }

  /** A meal right that is worth more than what is left on the check is lost. */
  private async isSureAboutMealRight(line: BasketItem): Promise<boolean> {
    const { discountAmount, basketTotal } = this.totals.totals();
    // With a discount of 35 and a total of 50, deleting a line of 20 leaves 30, less than 34.991,
    // so the person is asked. A line of 15 leaves 35 and passes. The 0.009 absorbs small rounding
    // differences.
    const left = basketTotal - getItemLineTotal(line);
    if (!this.discount.hasKampoDiscount() || left >= discountAmount - 0.009) return true;
    const tutar = this.currency.format(discountAmount);
    return this.confirm.ask({
      title: this.translations.text('ORDERS_PAVO.KAMPO_YENI.SILME_UYARI', { tutar }),
      confirm: this.translations.text('ORDERS_V2.ACTIONS.DELETE'),
      danger: true,
    });
  }
}

/** The line, and what came with it and has gone with it. `left` is the check as the server has it now. */
function goneWith(
  line: BasketItem,
  known: readonly (BasketItem | AdisyonItem)[],
  left: readonly unknown[],
): PrintableOrderItem[] {
  const isLeft = ({ unique_id }: { unique_id: string }) =>
    left.some((one) => recordOf(one)?.['unique_id'] === unique_id && !isSet(recordOf(one)?.['canceled']));
  // Like lines stand in one row, and the server may have taken only one of them: the check has each by itself, too.
  const gone = known.filter((item) => !item.canceled && !getMergedUniqueIds(item).length && !isLeft(item));
  const merged = getMergedUniqueIds(line);
  // If a row merges a and b and only b is left, `own` is a, and the ticket names a with its
  // children. If no single line is found, the row itself is used.
  const own = gone.filter((item) => merged.includes(item.unique_id));
  // An empty id must not count as a mother, or lines whose parent reads as empty text would pass
  // for its children.
  const mothers = (own.length ? own : [line]).map(({ unique_id }) => unique_id).filter(Boolean);
  const children = gone.filter((item) => mothers.includes(textOf(item['parent'])));
  return collectPrintableOrderItems([...(own.length ? own : [line]), ...children]);
}

/** Its ingredients were taken off the shelf. */
function hasRecipe(line: BasketItem): boolean {
  // One record in any of these three places is enough; otherwise an added extra with a `recete_id`
  // counts.
  const rows = [...listOf(line['recete']), ...receteOf(line), ...listOf(line['recetes'])];
  return (
    rows.some(recordOf) ||
    normalizeIlaveCollection(line['eklenenler']).some(({ recete_id }) => isSet(recete_id))
  );
}
