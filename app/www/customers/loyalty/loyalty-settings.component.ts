/*
 * Draws the loyalty page from the programme's signals and decides which window is open. The
 * constructor starts the loading, and the computed values then turn the settings into a picture of
 * the card, a line about the gifts and short lists of names. The component provides
 * `LoyaltyProgramme` itself, so the windows inside it work on the same instance, and each visit to
 * the page starts with a fresh one. One signal, `open`, holds what is open, so two windows can't
 * be open together.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppPercentPipe } from '../../core/formats/app-percent.pipe';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { MenuService } from '../../core/menus/menu.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { CountRowComponent } from './count-row.component';
import { LoyaltyProgramme } from './loyalty-programme';
import { ProductsWindowComponent } from './products-window.component';
import { LoyaltyCampaign, MOST_STAMPS } from './programme';
import { WelcomeWindowComponent } from './welcome-window.component';

/** A card in the picture has no room for more. */
const MOST_DRAWN = 20;

/** What the business gives to guests who come again: the first discount, the stamp card and its gifts. */
@Component({
  selector: 'app-loyalty-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppPercentPipe,
    CountRowComponent,
    EmptyStateComponent,
    HeroBandComponent,
    LineIconComponent,
    LinkRowComponent,
    ProductsWindowComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SwitchRowComponent,
    TranslatePipe,
    WelcomeWindowComponent,
  ],
  providers: [LoyaltyProgramme],
  templateUrl: './loyalty-settings.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class LoyaltySettingsComponent {
  private readonly translations = inject(Translations);
  protected readonly programme = inject(LoyaltyProgramme);

  protected readonly currency = inject(CurrencyStateService).currency;
  private readonly storage = inject(TokenStorageService);
  protected readonly businessName = computed(() => this.storage.getRest()?.name ?? '');
  protected readonly mostStamps = MOST_STAMPS;
  /** "welcome", "items", or the id of a gift. */
  protected readonly open = signal('');
  /**
   * Looked up by id each time, so the open gift follows each change to the settings. It is null
   * for "welcome" and "items", and becomes null when the gift is removed.
   */
  protected readonly openGift = computed(
    () => this.programme.settings()?.punch.campaigns.find(({ _id }) => _id === this.open()) ?? null,
  );
  protected readonly isCardOn = computed(
    () => this.programme.isOn() && !!this.programme.settings()?.punch.active,
  );
  /**
   * A gift without a stamp has count 0 and is dropped, since it has no place on the card yet.
   */
  private readonly giftSteps = computed(() =>
    (this.programme.settings()?.punch.campaigns ?? []).map(({ count }) => count).filter(Boolean),
  );
  protected readonly giftLine = computed(() => {
    // Gifts at 5 and 10 give "5., 10."; an empty list chooses the other text.
    const list = this.giftSteps()
      .map((step) => `${step}.`)
      .join(', ');
    const key = `SETTINGS.LOYALTY.PAGE.${list ? 'CARD_GIFTS' : 'CARD_NO_GIFTS'}`;
    return this.translations.text(key, { list });
  });
  /**
   * A size of 0 still draws one stamp. A card of 12 with gifts at 5 and 10 gets 12 stamps, two of
   * them marked; of a card of 30 only the first 20 are drawn, so a gift at 25 appears in the line
   * but not in the picture.
   */
  protected readonly stamps = computed(() =>
    Array.from({ length: Math.min(this.programme.cardSize() || 1, MOST_DRAWN) }, (_, i) => ({
      n: i + 1,
      isGift: this.giftSteps().includes(i + 1),
    })),
  );
  protected readonly itemNames = computed(() =>
    inShort(this.programme.settings()?.punch.items.map(({ name }) => name) ?? [], 3),
  );

  constructor() {
    const menus = inject(MenuService);
    // The picker says that it waits for them.
    if (!menus.getMenusValue().length) menus.fetchMenus({ silent: true, ownToast: true }).catch(() => null);
    void this.programme.load();
  }

  protected giftNames({ gifts }: LoyaltyCampaign): string {
    return inShort(
      gifts.map(({ item_name }) => item_name),
      2,
    );
  }

  protected async addGift(): Promise<void> {
    const id = await this.programme.addCampaign();
    // An empty id means there is no gift to show, and the page stays as it is.
    if (id) this.open.set(id);
  }

  protected close(): void {
    // Needs the id, so it comes before `open` is emptied. For "welcome" or "items" no draft has
    // such a key, and nothing happens.
    this.programme.leaveGift(this.open());
    this.open.set('');
  }
}

/**
 * Five names with room for three give the first three and "…"; exactly three get no ellipsis.
 */
const inShort = (names: readonly string[], most: number): string =>
  names.slice(0, most).join(', ') + (names.length > most ? '…' : '');
