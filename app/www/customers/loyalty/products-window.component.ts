/*
 * Lists products and lets the owner add or remove them, for two cases that share one window. The
 * `gift` input chooses the case: without it the window works on the products that bring stamps,
 * with it on the choices of that one gift. `products` brings both into one shape for the list, and
 * `add` and `remove` pass the change to the matching method of the programme. The new list comes
 * back through the programme's signals, so the window keeps no copy.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { MenuService } from '../../core/menus/menu.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { ConfirmService } from '../../shell/window/confirm.service';
import { WindowComponent } from '../../shell/window/window.component';
import { CountRowComponent } from './count-row.component';
import { LoyaltyItemPickerComponent } from './loyalty-item-picker.component';
import { LoyaltyProgramme } from './loyalty-programme';
import { LoyaltyCampaign, LoyaltyPick } from './programme';

/** The products that bring stamps or, with a `gift`, those of which a guest picks one, and the stamp that earns it. */
@Component({
  selector: 'app-products-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    CountRowComponent,
    EmptyStateComponent,
    IconButtonComponent,
    LineIconComponent,
    LoyaltyItemPickerComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './products-window.component.html',
})
export class ProductsWindowComponent {
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);
  protected readonly menus = inject(MenuService).menus;
  protected readonly programme = inject(LoyaltyProgramme);

  readonly gift = input<LoyaltyCampaign | null>(null);
  readonly closed = output<void>();

  protected readonly isPicking = signal(false);
  /**
   * The saved size, not the one being stepped, which is also the limit that `setStamp` applies.
   */
  protected readonly cardSize = computed(() => this.programme.settings()?.punch.count ?? 0);
  protected readonly title = computed(() => {
    const gift = this.gift();
    if (this.isPicking())
      return gift ? 'SETTINGS.LOYALTY.PUNCH.ADD_GIFT' : 'SETTINGS.LOYALTY.PUNCH.ADD_ITEMS';
    if (!gift) return 'SETTINGS.LOYALTY.PUNCH.ITEMS_TITLE';
    // Count 0 marks a gift that has no stamp yet, so it is titled as new.
    return gift.count ? 'SETTINGS.LOYALTY.PAGE.GIFT_TITLE' : 'SETTINGS.LOYALTY.PAGE.GIFT_NEW';
  });
  protected readonly products = computed(() => {
    // A gift entry has an id of its own beside the product's: `_id` is what gets removed,
    // `item_id` tells which product it is. For stamp products one id serves as both.
    const gifts = this.gift()?.gifts.map(({ _id, item_id, item_name }) => ({
      _id,
      item_id,
      name: item_name,
    }));
    const items = this.programme.settings()?.punch.items ?? [];
    // `??` matters here: a gift with no products gives an empty list, which must stay empty and
    // not turn into the stamp products.
    return gifts ?? items.map((item) => ({ ...item, item_id: item._id }));
  });
  /**
   * Built from product ids, so it can be compared with the menu's products and not with gift
   * entries.
   */
  protected readonly listed = computed(() => new Set(this.products().map(({ item_id }) => item_id)));
  protected readonly isAdding = computed(() => {
    const gift = this.gift();
    // These keys have to match the ones that `addGifts` and `addItems` hand to `run`, or the
    // window would not notice that adding is under way.
    return this.programme.isBusy(gift ? `gifts:${gift._id}` : 'punch-items');
  });

  protected add(pick: LoyaltyPick): void {
    const gift = this.gift();
    // The promise can be dropped, as `run` turns a failed request into a toast instead of a
    // rejection.
    void (gift ? this.programme.addGifts(gift._id, pick) : this.programme.addItems(pick));
  }

  protected remove(id: string): void {
    const gift = this.gift();
    void (gift ? this.programme.removeGift(gift._id, id) : this.programme.removeItem(id));
  }

  /**
   * Removes the whole gift with its stamp, unlike `remove`, which takes one product out of it.
   * Nothing is sent unless the question is answered with yes.
   */
  protected async removeGift({ _id }: LoyaltyCampaign): Promise<void> {
    const isSure = await this.confirm.ask({
      title: this.translations.text('SETTINGS.LOYALTY.PUNCH.REMOVE_CAMPAIGN_CONFIRM'),
      confirm: this.translations.text('COMMON.DELETE'),
      danger: true,
    });
    if (isSure) await this.programme.removeCampaign(_id);
  }
}
