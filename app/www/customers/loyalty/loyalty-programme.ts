/*
 * Holds the loyalty settings as far as the server has confirmed them, and sends the owner's
 * changes there. A change goes through `run`, which allows one at a time per key, writes the
 * answer into `stored` and shows a toast. When no answer came, `run` reads the settings again to
 * learn what happened. Steppers take a longer way: the number goes into `drafts` at once,
 * `saveSoon` waits until the taps end, and then `run` sends it. `load` has to succeed first,
 * because edits to a null programme are dropped.
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { toggled } from '../../core/records/changed-copies';
import { NoAnswer, Refusal } from '../../core/requests/server-calls';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { loyaltyErrorCode } from '../../discounts/loyalty/loyalty-api.service';
import {
  DiscountType,
  LoyaltyCampaign,
  LoyaltyPick,
  LoyaltyPunch,
  LoyaltySettings,
  MOST_STAMPS,
  MOST_WELCOME,
  inOrder,
  stampOf,
  wrongStamp,
} from './programme';
import { ProgrammeApi } from './programme-api';

/** A run of taps on a stepper ends with this pause. */
const PAUSE_MS = 700;
const CARD = 'punch-count';
/**
 * The same string marks a gift's draft, its pause and its running request, so one key finds all
 * three. `as const` keeps the template type; a plain string would not pass as a `Change`.
 */
const giftKey = (id: string) => `campaign:${id}` as const;
/**
 * `compare` is a getter that returns a bound function, so it works detached from its collator. By
 * Turkish rules "ç" stands between "c" and "d", where a plain string comparison would put it after
 * "z".
 */
const { compare } = new Intl.Collator('tr');

/** What can be under way, each by itself; after the colon stands the id of what is changed. */
type Change =
  | 'loyalty-active'
  | `welcome-${'active' | 'save'}`
  | `punch-${'active' | 'count' | 'items'}`
  | 'campaign-add'
  | `${'campaign' | 'gifts' | 'gift' | 'punch-item'}:${string}`;

/** The loyalty programme while its owner changes it. Each change is saved at once and shows when the server has it. */
@Injectable()
export class LoyaltyProgramme {
  private readonly api = inject(ProgrammeApi);
  private readonly rest = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /**
   * Null until the settings have been read once. Edits put a new object here instead of changing
   * the old one, as a signal tells its readers only about a new reference.
   */
  private readonly stored = signal<LoyaltySettings | null>(null);
  private readonly failed = signal(false);
  private readonly running = signal<ReadonlySet<Change>>(new Set());
  /** What the steppers have reached, until it is saved. */
  private readonly drafts = signal<Readonly<Record<string, number>>>({});
  /**
   * A key in here means that a stepped number still waits to be sent. `saveSoon` and `leaveGift`
   * rely on that to decide whether a draft may go.
   */
  private readonly pauses = new Map<string, ReturnType<typeof setTimeout>>();

  readonly settings = this.stored.asReadonly();
  readonly hasFailed = this.failed.asReadonly();
  readonly isOn = this.rest.isLoyaltyEnabled;
  /**
   * The draft wins, so the stepper moves with the tap: with 10 stored and two taps up it shows 12
   * while the server still has 10.
   */
  readonly cardSize = computed(() => this.drafts()[CARD] ?? this.stored()?.punch.count ?? 0);
  /** The card can't end before its last gift. */
  readonly leastSize = computed(() =>
    Math.max(1, ...(this.stored()?.punch.campaigns ?? []).map(({ count }) => count)),
  );

  isBusy(key: Change): boolean {
    return this.running().has(key);
  }

  async load(): Promise<void> {
    // Cleared first, so a second try takes the failure away while it runs. Settings read earlier
    // stay in `stored` even if this try fails.
    this.failed.set(false);
    try {
      this.stored.set(await this.api.getSettings());
    } catch {
      // The page says so, and offers to try again.
      this.failed.set(true);
    }
  }

  async switchAll(loyalty: boolean): Promise<void> {
    const failed = 'SETTINGS.RESTAURANT.SAVE_FAILED';
    const save = () => this.rest.changeSettings(() => ({ loyalty }), { failed });
    await this.run('loyalty-active', save, (isSaved) => {
      // `run` counts an answer of false as done too, so the answer itself has to be looked at
      // before saying that it was saved. The new state shows through `isOn`, not through `stored`.
      if (isSaved) this.say('SAVED');
    });
  }

  async switchWelcome(active: boolean): Promise<void> {
    await this.run(
      'welcome-active',
      () => this.api.setWelcomeActive(active),
      () => {
        this.change(({ welcome }) => ({ welcome: { ...welcome, active } }));
        this.say('SAVED');
      },
      ({ welcome }) => welcome.active === active,
    );
  }

  /** Says whether it was saved. */
  async saveWelcome(amount: number, discount_type: DiscountType): Promise<boolean> {
    // `NaN`, which the window sends for text that is no whole number, fails the integer test. For
    // percent 1 to 100 pass and 101 does not; a price may go up to 100000.
    if (!Number.isInteger(amount) || amount < 1 || amount > MOST_WELCOME[discount_type]) {
      this.toasts.error(this.translations.text('SETTINGS.LOYALTY.ERRORS.INVALID_WELCOME_AMOUNT'));
      return false;
    }
    return this.run(
      'welcome-save',
      () => this.api.saveWelcome(amount, discount_type),
      () => {
        // `saved` turns true together with the amount, since the first save is what makes the
        // discount count.
        this.change(({ welcome }) => ({ welcome: { ...welcome, saved: true, amount, discount_type } }));
        this.say('SAVED');
      },
      ({ welcome }) => welcome.saved && welcome.amount === amount && welcome.discount_type === discount_type,
    );
  }

  async switchCard(active: boolean): Promise<void> {
    await this.run(
      'punch-active',
      () => this.api.setPunchActive(active),
      () => {
        this.changeCard(() => ({ active }));
        this.say('SAVED');
      },
      ({ punch }) => punch.active === active,
    );
  }

  setCardSize(value: number): void {
    // The last gift wins over the typed number. With gifts at 5 and 10, typing 3 gives 10; typing
    // 1200 gives 999.
    const size = Math.max(Math.min(stampOf(value), MOST_STAMPS), this.leastSize());
    this.draft(CARD, size);
    this.saveSoon(CARD, size, async () => {
      // Compared when the pause ends, not at the tap: going from 10 to 11 and back to 10 sends
      // nothing.
      if (size === this.stored()?.punch.count) return;
      await this.run(
        CARD,
        () => this.api.setPunchCount(size),
        (count) => {
          this.changeCard(() => ({ count }));
          this.say('SAVED');
        },
        ({ punch }) => punch.count === size,
      );
    });
  }

  /** The stamp at which a gift waits, as its stepper shows it. */
  stampOf({ _id, count }: LoyaltyCampaign): number {
    return this.drafts()[giftKey(_id)] ?? count;
  }

  /** The key of what is wrong with the stamp that the stepper shows; '' for nothing. */
  wrongStampOf({ _id }: LoyaltyCampaign): string {
    // Only a stepped number is judged, so a new gift with count 0 shows no error before it is
    // touched. Stepping to 5 while another gift waits at 5 gives the key that ends in
    // DUPLICATE_CAMPAIGN_COUNT.
    const stamp = this.drafts()[giftKey(_id)];
    const punch = this.stored()?.punch;
    const wrong = punch && stamp !== undefined && wrongStamp(punch, _id, stamp);
    return wrong ? `SETTINGS.LOYALTY.ERRORS.${wrong}` : '';
  }

  setStamp({ _id }: LoyaltyCampaign, value: number): void {
    const punch = this.stored()?.punch;
    if (!punch) return;
    const key = giftKey(_id);
    // A gift can't wait beyond the end of the card: on a card of 10, typing 12 gives 10. With a
    // card size of 0 the stamp becomes 1, and `wrongStamp` then reports that the size is needed.
    const stamp = Math.min(stampOf(value), Math.max(1, punch.count));
    this.draft(key, stamp);
    // An earlier, valid number may still be waiting. It must not be sent once the stepper has
    // moved on to a wrong one, which stays as a draft with its error.
    this.forget(key);
    if (wrongStamp(punch, _id, stamp)) return;
    // Another gift may be open by the time this is saved.
    this.saveSoon(key, stamp, async () => {
      if (stamp === this.campaign(_id)?.count) return;
      await this.run(
        key,
        () => this.api.setCampaignCount(_id, stamp),
        (count) => {
          this.changeCampaign(_id, () => ({ count }));
          this.say('SAVED');
        },
        () => this.campaign(_id)?.count === stamp,
      );
    });
  }

  /** A stamp that could not be saved is not kept for the next time. */
  leaveGift(id: string): void {
    const key = giftKey(id);
    // A draft that is waiting or being sent is left alone, because `saveSoon` clears it when the
    // save ends. What remains here is a number that was never sent, such as a stamp already taken.
    if (!this.pauses.has(key) && !this.isBusy(key)) this.draft(key);
  }

  async addItems(pick: LoyaltyPick): Promise<void> {
    // Remembered for a lost answer: if 4 products were listed and the settings read afterwards
    // have 6, the adding counts as done.
    const before = this.stored()?.punch.items.length ?? 0;
    await this.run(
      'punch-items',
      () => this.api.addPunchItems(pick),
      (added) => {
        // The answer brings only products that were not listed yet, so they are appended without a
        // check for duplicates and the whole list is sorted again.
        this.changeCard(({ items }) => ({
          items: [...items, ...added].sort((a, b) => compare(a.name, b.name)),
        }));
        this.sayAdded('ITEMS_ADDED', added.length);
      },
      ({ punch }) => punch.items.length > before,
    );
  }

  async removeItem(id: string): Promise<void> {
    await this.run(
      `punch-item:${id}`,
      () => this.api.removePunchItem(id),
      () => {
        this.changeCard(({ items }) => ({ items: items.filter(({ _id }) => _id !== id) }));
        this.say('ITEM_REMOVED');
      },
      ({ punch }) => !punch.items.some(({ _id }) => _id === id),
    );
  }

  /** The id of the new gift; '' when there is none. */
  async addCampaign(): Promise<string> {
    // Filled in by the callback, which has finished before `run` resolves.
    let id = '';
    const before = this.stored()?.punch.campaigns.length ?? 0;
    await this.run(
      'campaign-add',
      () => this.api.addCampaign(),
      (added) => {
        this.changeCard(({ campaigns }) => ({ campaigns: inOrder([...campaigns, added]) }));
        this.say('CAMPAIGN_ADDED');
        id = added._id;
      },
      ({ punch }) => punch.campaigns.length > before,
    );
    return id;
  }

  async removeCampaign(id: string): Promise<void> {
    const key = giftKey(id);
    await this.run(
      key,
      () => this.api.removeCampaign(id),
      () => {
        // A pause that ends while the removal is under way finds the key busy and starts over, so
        // it is still here to be cancelled. Otherwise a stamp would be sent for a gift that is
        // gone.
        this.forget(key);
        this.draft(key);
        this.changeCard(({ campaigns }) => ({ campaigns: campaigns.filter(({ _id }) => _id !== id) }));
        this.say('CAMPAIGN_REMOVED');
      },
      () => !this.campaign(id),
    );
  }

  async addGifts(id: string, pick: LoyaltyPick): Promise<void> {
    const before = this.campaign(id)?.gifts.length ?? 0;
    await this.run(
      `gifts:${id}`,
      () => this.api.addGifts(id, pick),
      (added) => {
        this.changeCampaign(id, ({ gifts }) => ({
          gifts: [...gifts, ...added].sort((a, b) => compare(a.item_name, b.item_name)),
        }));
        this.sayAdded('GIFTS_ADDED', added.length);
      },
      () => (this.campaign(id)?.gifts.length ?? 0) > before,
    );
  }

  async removeGift(campaign: string, id: string): Promise<void> {
    await this.run(
      `gift:${id}`,
      () => this.api.removeGift(id),
      () => {
        this.changeCampaign(campaign, ({ gifts }) => ({ gifts: gifts.filter(({ _id }) => _id !== id) }));
        this.say('GIFT_REMOVED');
      },
      () => !this.campaign(campaign)?.gifts.some(({ _id }) => _id === id),
    );
  }

  /**
   * One change of a kind at a time; a second tap meanwhile does nothing. `hasHappened` tells by the programme as it is now
   * whether only the answer got lost.
   */
  private async run<T>(
    key: Change,
    ask: () => Promise<T>,
    done: (answer: T) => void,
    hasHappened: (now: LoyaltySettings) => boolean = () => false,
  ): Promise<boolean> {
    if (this.isBusy(key)) return false;
    // The key is known to be absent here, so this toggle adds it and the one in `finally` takes it
    // out, whether the request worked or not.
    this.running.update((running) => toggled(running, key));
    try {
      // `done` runs only with an answer in hand, so nothing shows as changed before the server has
      // accepted it.
      done(await ask());
      return true;
    } catch (failure) {
      // A refusal is a definite no and needs no second look. Without an answer the change may
      // still have gone through: if switching the card on got lost but the settings now say
      // `active`, the person reads that it was saved.
      const now = failure instanceof NoAnswer ? await this.refresh() : null;
      const isSaved = !!now && hasHappened(now);
      if (isSaved) this.say('SAVED');
      else this.tell(failure);
      return isSaved;
    } finally {
      this.running.update((running) => toggled(running, key));
    }
  }

  /** Null without an answer: the person reads that the connection is bad. */
  private async refresh(): Promise<LoyaltySettings | null> {
    const now = await this.api.getSettings().catch(() => null);
    // Stored before it is returned, because some of the `hasHappened` checks read the programme
    // through `campaign` and would otherwise judge the old state.
    if (now) this.stored.set(now);
    return now;
  }

  private saveSoon(key: Change, value: number, save: () => Promise<void>): void {
    // Each tap cancels the wait of the one before, so three quick taps from 5 to 8 lead to one
    // request with 8.
    this.forget(key);
    const fire = async () => {
      // The number before this one is still on its way.
      if (this.isBusy(key)) return this.saveSoon(key, value, save);
      // Taken out before saving, so a key found here after the save can only come from a newer
      // tap.
      this.pauses.delete(key);
      await save();
      // The draft goes after a failure as well, and the stepper falls back to the stored number.
      // It stays when a newer number waits, or when a wrong one that is not sent has replaced this
      // one.
      if (!this.pauses.has(key) && this.drafts()[key] === value) this.draft(key);
    };
    this.pauses.set(
      key,
      setTimeout(() => void fire(), PAUSE_MS),
    );
  }

  private forget(key: string): void {
    clearTimeout(this.pauses.get(key));
    this.pauses.delete(key);
  }

  private draft(key: string, value?: number): void {
    // Destructuring leaves the key out of the copy. Called without a value, that copy is the
    // result, which is how a draft is dropped.
    this.drafts.update(({ [key]: _, ...others }) =>
      value === undefined ? others : { ...others, [key]: value },
    );
  }

  private campaign(id: string): LoyaltyCampaign | undefined {
    return this.stored()?.punch.campaigns.find(({ _id }) => _id === id);
  }

  private change(edit: (now: LoyaltySettings) => Partial<LoyaltySettings>): void {
    // Null stays null, so an edit before the first load does nothing.
    this.stored.update((now) => now && { ...now, ...edit(now) });
  }

  private changeCard(edit: (now: LoyaltyPunch) => Partial<LoyaltyPunch>): void {
    this.change(({ punch }) => ({ punch: { ...punch, ...edit(punch) } }));
  }

  private changeCampaign(id: string, edit: (now: LoyaltyCampaign) => Partial<LoyaltyCampaign>): void {
    // Sorted again after the edit because a new count can move the gift: 3 changed to 8 puts it
    // behind one at 5.
    this.changeCard(({ campaigns }) => ({
      campaigns: inOrder(campaigns.map((one) => (one._id === id ? { ...one, ...edit(one) } : one))),
    }));
  }

  private say(key: string): void {
    this.toasts.success(this.translations.text(`SETTINGS.LOYALTY.TOASTS.${key}`));
  }

  private sayAdded(key: string, count: number): void {
    // Zero is no failure: everything picked was already listed, so it gets a neutral note.
    if (count) this.toasts.success(this.translations.text(`SETTINGS.LOYALTY.TOASTS.${key}`, { count }));
    else this.toasts.info(this.translations.text('SETTINGS.LOYALTY.TOASTS.NOTHING_ADDED'));
  }

  private tell(failure: unknown): void {
    const code = failure instanceof Refusal ? loyaltyErrorCode(failure) : '';
    const key = `SETTINGS.LOYALTY.ERRORS.${code}`;
    const isOffline = failure instanceof NoAnswer && !failure.isServerTrouble;
    // A code without a text of its own falls back to the general message, as does trouble on the
    // server's side. Only a missing connection gets the network text.
    const known = code && this.translations.has(key) ? key : 'SETTINGS.LOYALTY.ERRORS.GENERIC';
    this.toasts.error(this.translations.text(isOffline ? 'ERRORS.NETWORK' : known));
  }
}
