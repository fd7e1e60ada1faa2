/*
 * Holds the loyalty guest of the open desk in one signal, `known`, and changes her through the
 * programme's server. The check says by its `luser_id` who sits there; the full record comes from
 * load or attach and is dropped when the check comes to name somebody else. The calls that write
 * to `known` note the state before they wait and compare it afterwards, so a late answer does not
 * land on another table's guest. Attach and detach also ask for the table again. Gifts take
 * another way: they become basket lines, and the basket itself tells which rewards are already
 * used.
 */
import { Injectable, computed, inject, linkedSignal } from '@angular/core';
import { BasketService } from '../../basket/basket.service';
import { CheckDiscount } from '../../basket/check-discount';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { isWelcomeDiscountReason } from '../../checks/discount';
import { GIFT_PRICE } from '../../checks/line-totals';
import { formatAppNumber } from '../../core/formats/app-number';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { MenuService } from '../../core/menus/menu.service';
import { textOf } from '../../core/records/server-record';
import { askAgain } from '../../core/requests/retries';
import { NoAnswer, Refusal, silently } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { TableService } from '../../tables/desks/table.service';
import { LoyaltyApiService, loyaltyErrorCode } from './loyalty-api.service';
import { LoyaltyCustomer, LoyaltyGift, LoyaltyPrize, WelcomeGift } from './loyalty-customer';

const ALERTS = 'ORDERS_V2.LOYALTY.ALERTS.';
/**
 * Codes of the programme that have their own words. They are appended to ALERTS as they come, so
 * INVALID_PHONE is looked up as ORDERS_V2.LOYALTY.ALERTS.INVALID_PHONE, and a code added here
 * needs a text under that key.
 */
const REFUSALS = ['INVALID_PHONE', 'LOYALTY_DISABLED'];

/** The guest of the open desk, as the business's loyalty programme knows her. */
@Injectable({ providedIn: 'root' })
export class DeskLoyalty {
  private readonly api = inject(LoyaltyApiService);
  private readonly tables = inject(TableService);
  private readonly basket = inject(BasketService);
  private readonly discount = inject(CheckDiscount);
  private readonly menus = inject(MenuService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  readonly isEnabled = inject(RestSettingsService).isLoyaltyEnabled;

  /** Whom the check names. */
  private readonly named = computed(
    () => {
      const desk = this.isEnabled() ? this.tables.selectedTable() : null;
      // The check goes before the desk. Since `??` passes over null and undefined alone, an empty
      // id on the check stands and the desk's is not asked.
      const id = textOf(desk?.adisyon['luser_id'] ?? desk?.['luser_id'] ?? '');
      // A new visit makes a new value even for the same guest. When a refreshed table brings the
      // same visit and id, the comparison below keeps the old object, and load relies on that when
      // it compares with `===`.
      return { visit: this.tables.visit(), id };
    },
    { equal: (a, b) => a.visit === b.visit && a.id === b.id },
  );
  /**
   * Attach may set guest 'c' here while the check still names ''. When the refreshed check names
   * 'c', the ids agree and the record stays. Should it name 'd', the record falls to null and
   * strangerId becomes 'd', which is the sign to load her.
   */
  private readonly known = linkedSignal<{ id: string }, LoyaltyCustomer | null>({
    source: this.named,
    computation: ({ id }, before) => (before?.value?._id === id ? before.value : null),
  });
  readonly customer = this.known.asReadonly();
  /** The id of a guest whom another till has brought here; '' for none. */
  readonly strangerId = computed(() => (this.known() ? '' : this.named().id));
  /** The staff have the guest's number. */
  readonly hasTel = computed(() => {
    const desk = this.tables.selectedTable();
    return this.isEnabled() && !!textOf(desk?.adisyon['luser_tel'] ?? desk?.['luser_tel'] ?? '');
  });

  /** The gift to a new guest goes with her. */
  readonly hasWelcomeGift = computed(() => {
    const customer = this.known();
    return (
      !!customer && (!!customer.welcome_pending || isWelcomeDiscountReason(this.discount.state().reason))
    );
  });
  /** The rewards whose gift waits in the basket. */
  readonly prizesInBasket = computed(
    () => new Set(this.basket.unsentItems().map((line) => textOf(line['prize_id']))),
  );

  /** Fails when nobody answers. What comes too late is about somebody else. */
  async load(options?: { silent: boolean }): Promise<void> {
    const desk = this.tables.getSelectedTable();
    // Both are compared by identity after the wait: another table changes the first, a guest
    // attached or renamed meanwhile changes the second, and either discards the answer. With no
    // desk open the guest becomes null; when the call fails, the one known before stays.
    const before = [this.named(), this.known()];
    const customer = desk && (await this.api.getDeskCustomer(desk._id, options));
    if (before[0] === this.named() && before[1] === this.known()) this.known.set(customer);
  }

  /** Fails when nobody answers. */
  getPrizes(desk: Desk): Promise<LoyaltyPrize[]> {
    return this.api.getDeskPrizes(desk._id);
  }

  /** False when the guest is not at the desk; the person knows why. */
  async attach(desk: Desk, tel: string, typed?: { isHidden: boolean }): Promise<boolean> {
    // Taken before the first wait, as both may change during it. If 'a' sat here and the call gets
    // no answer, finding 'a' again proves nothing and counts as a failure, while finding 'b' means
    // that the attaching went through.
    const [before, visit] = [this.known()?._id, this.tables.visit()];
    const customer = await this.api.attachDeskCustomer(desk._id, tel, typed).catch(async (error: unknown) => {
      // Without an answer she may be there all the same.
      const now = error instanceof NoAnswer && (await this.api.getDeskCustomer(desk._id).catch(() => null));
      if (now && now._id !== before) return now;
      this.toasts.error(ALERTS + reasonOf(error));
      return null;
    });
    if (!customer) return false;
    this.takeOver(desk, visit, customer);
    this.greet(customer);
    return true;
  }

  /**
   * Catches its own failures and shows them as a toast, so callers need not handle any.
   */
  async rename(desk: Desk, firstName: string, lastName: string): Promise<void> {
    const before = this.known();
    try {
      const renamed = await askAgain(() => this.api.updateDeskCustomerName(desk._id, firstName, lastName));
      // The answer holds just the names, so they are laid over the record from before, and
      // whatever it lacks comes from what was typed: 'Ece' with no last name gives 'Ece' after the
      // trim. A guest who has taken her place meanwhile keeps her own names.
      if (before && before === this.known())
        this.known.set({
          ...before,
          first_name: renamed?.first_name ?? firstName,
          last_name: renamed?.last_name ?? lastName,
          name: renamed?.name ?? `${firstName} ${lastName}`.trim(),
        });
      this.toasts.success(`${ALERTS}NAME_SAVED`);
    } catch {
      this.toasts.error(`${ALERTS}NAME_FAILED`);
    }
  }

  /**
   * True when nobody is left at the desk, even if the answer to the removal itself was lost.
   */
  async detach(desk: Desk): Promise<boolean> {
    const visit = this.tables.visit();
    const isGone = await this.api
      .detachDeskCustomer(desk._id)
      .then(() => true)
      .catch(async (error: unknown) => {
        // Three outcomes must stay apart: null is the server's word that nobody sits there,
        // undefined means that this question failed too, and false that the removal was refused or
        // failed otherwise. Were the inner catch to give null, a dead line would pass for a
        // removal.
        const now =
          error instanceof NoAnswer && (await this.api.getDeskCustomer(desk._id).catch(() => undefined));
        return now === null;
      });
    if (isGone) {
      this.takeOver(desk, visit, null);
      this.toasts.success(`${ALERTS}REMOVED`);
    } else this.toasts.error(`${ALERTS}REMOVE_FAILED`);
    return isGone;
  }

  /** The next guests at a table that was left without an order are others. */
  async forgetOnAbandon(desk: Desk): Promise<void> {
    // Either sign is enough: after an attach the guest may be known here before the check names
    // her. A failure is logged and goes no further, so leaving the table is not held up by it.
    if (!this.named().id && !this.known()) return;
    await this.api
      .detachDeskCustomer(desk._id)
      .catch((error: unknown) => console.error('A guest stays on a table that was left:', desk.name, error));
  }

  isOnMenu(gift: LoyaltyGift): boolean {
    return !!this.menus.findMenuProductById(gift.item_id);
  }

  /** The gift is a line like any other, and goes with the next order. */
  addGift(prize: LoyaltyPrize, gift: LoyaltyGift): void {
    const product = this.menus.findMenuProductById(gift.item_id);
    if (!product) return this.toasts.error(`${ALERTS}GIFT_NOT_IN_MENU`);
    // The product is cloned so that changes to the line do not reach the menu. `prize_id` is what
    // prizesInBasket collects, and so marks the reward as taken while the line is unsent.
    this.basket.addToBasket({
      ...structuredClone(product),
      parent: undefined,
      ilaveler: [],
      sorgus: [],
      price: GIFT_PRICE,
      price_orj: GIFT_PRICE,
      prize_id: prize._id,
      punch_gift: true,
    });
    this.toasts.success(`${ALERTS}GIFT_ADDED`);
  }

  /** The programme may have given her a discount, or taken it back. */
  private takeOver(desk: Desk, visit: number, customer: LoyaltyCustomer | null): void {
    // Whoever sits at a table that was opened meanwhile is somebody else.
    if (visit === this.tables.visit()) this.known.set(customer);
    // Asked for whatever the visit, and a failure is ignored. On an attach the guest is set before
    // the table names her, so strangerId stays '' and the chip does not load her a second time.
    this.tables.getTable(desk._id, silently).catch(() => undefined);
  }

  private greet({ is_new, welcome }: LoyaltyCustomer): void {
    const title = ALERTS + (is_new ? 'NEW_CUSTOMER' : 'ATTACHED');
    if (!welcome) return this.toasts.success(title);
    const description = this.translations.text(ALERTS + giftWords(welcome), {
      amount: welcome.isPercent ? formatAppNumber(welcome.amount) : this.currency.format(welcome.amount),
    });
    // A discount that was there already is the one case for a warning; a gift that still waits is
    // told as a success.
    const kind = welcome.reason === 'DISCOUNT_EXISTS' ? 'warning' : 'success';
    this.toasts[kind](title, undefined, { description });
  }
}

/**
 * Picks the end of the alert's key. A known code goes before the status, so a 404 with
 * LOYALTY_DISABLED still names that reason; anything but a Refusal, a missing answer included, is
 * FAILED.
 */
function reasonOf(error: unknown): string {
  if (!(error instanceof Refusal)) return 'FAILED';
  const code = loyaltyErrorCode(error);
  if (REFUSALS.includes(code)) return code;
  return (error.cause as { status?: number } | undefined)?.status === 404 ? 'DESK_NOT_FOUND' : 'FAILED';
}

/**
 * The reason is asked first, as a skipped gift would otherwise read as pending. An applied 10
 * percent gives WELCOME_PERCENT, an applied sum WELCOME_PRICE.
 */
function giftWords({ applied, isPercent, reason }: WelcomeGift): string {
  if (reason === 'DISCOUNT_EXISTS') return 'WELCOME_SKIPPED';
  if (!applied) return 'WELCOME_PENDING';
  return isPercent ? 'WELCOME_PERCENT' : 'WELCOME_PRICE';
}
