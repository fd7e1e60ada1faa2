/*
 * Edits the loyalty settings kept in the business: the welcome discount, the stamp card with the
 * products that count for it, and the campaigns that give gifts at a number of stamps. The card's
 * count is the upper limit for every campaign, so it has to be set first and cannot later drop
 * below one of them. Input is checked before anything is written, and a refusal leaves the
 * settings as they were.
 */
import type { Business } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { newId } from '../ids.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';

/** What the owner changes of the stamp card, its gifts and the discount for new guests. */
export const loyaltyProgramme: Routes<BusinessCall> = {
  'POST /loyalty/welcome/active': ({ business, body }) => {
    business.loyalty.welcome.active = body['active'] === true;
    return {};
  },

  'POST /loyalty/welcome/save': ({ business, body }) => {
    // Whatever is not price counts as percent, and this choice sets the limit below: 100 for a
    // percentage, 100,000 for a price.
    const discount_type = body['discount_type'] === 'price' ? 'price' : 'percent';
    const amount = wholeNumber(body['amount'], discount_type === 'price' ? 100_000 : 100);
    if (!amount) throw refusal('INVALID_WELCOME_AMOUNT');
    // Saving leaves active alone; switching the discount on is a call of its own.
    Object.assign(business.loyalty.welcome, { saved: true, amount, discount_type });
    return {};
  },

  'POST /loyalty/punch/active': ({ business, body }) => {
    business.loyalty.punch.active = body['active'] === true;
    return {};
  },

  'POST /loyalty/punch/count': ({ business: { loyalty }, body }) => {
    const count = wholeNumber(body['count'], 999);
    if (!count) throw refusal('INVALID_PUNCH_COUNT');
    // With a campaign at 10 stamps the card can go down to 10, but not to 8.
    if (loyalty.punch.campaigns.some((one) => one.count > count)) throw refusal('PUNCH_COUNT_BELOW_CAMPAIGN');
    loyalty.punch.count = count;
    return { count };
  },

  'POST /loyalty/punch/items/add': ({ business, body }) => {
    const { items } = business.loyalty.punch;
    // Products already on the card are skipped, so adding a whole category twice adds nothing the
    // second time and answers with an empty list.
    const added = productsOf(business, body).filter(({ _id }) => !items.some((item) => item._id === _id));
    items.push(...added);
    return { items: added };
  },

  'POST /loyalty/punch/items/remove': ({ business: { loyalty }, body }) => {
    loyalty.punch.items = loyalty.punch.items.filter(({ _id }) => _id !== body['item_id']);
    return {};
  },

  'POST /loyalty/campaign/add': ({ business }) => {
    // A count of 0 means not set yet. Several new campaigns can share it, because the check for
    // duplicates only ever sees counts from 1 up.
    const campaign = { _id: newId(), count: 0, gifts: [] };
    business.loyalty.punch.campaigns.push(campaign);
    return campaign;
  },

  'POST /loyalty/campaign/count': ({ business, body }) => {
    const { punch } = business.loyalty;
    const campaign = campaignOf(business, body);
    const count = wholeNumber(body['count'], punch.count);
    // Comes before the check of count: with a card at 0 every number is too high, and the caller
    // would be told the wrong reason.
    if (!punch.count) throw refusal('PUNCH_COUNT_REQUIRED');
    if (!count) throw refusal('CAMPAIGN_COUNT_EXCEEDS_PUNCH');
    // The campaign itself is left out, so saving its present count again is no duplicate.
    if (punch.campaigns.some((other) => other !== campaign && other.count === count))
      throw refusal('DUPLICATE_CAMPAIGN_COUNT');
    campaign.count = count;
    return { count };
  },

  'POST /loyalty/campaign/remove': ({ business: { loyalty }, body }) => {
    const id = body['campaign_id'];
    loyalty.punch.campaigns = loyalty.punch.campaigns.filter(({ _id }) => _id !== id);
    // Nobody could say any more what these prizes are.
    for (const member of loyalty.members)
      member.prizes = member.prizes.filter(({ campaign }) => campaign !== id);
    return {};
  },

  'POST /loyalty/gift/add': ({ business, body }) => {
    const { gifts } = campaignOf(business, body);
    // A gift has an id of its own beside that of its product. Removing goes by the gift's id,
    // while the check for duplicates goes by the product's and covers this campaign only.
    const added = productsOf(business, body)
      .filter(({ _id }) => !gifts.some(({ item_id }) => item_id === _id))
      .map(({ _id, name }) => ({ _id: newId(), item_id: _id, item_name: name }));
    gifts.push(...added);
    return { gifts: added };
  },

  'POST /loyalty/gift/remove': ({ business, body }) => {
    // The call does not name the campaign, so all are searched; an unknown id changes nothing.
    for (const campaign of business.loyalty.punch.campaigns)
      campaign.gifts = campaign.gifts.filter(({ _id }) => _id !== body['gift_id']);
    return {};
  },
};

/**
 * The code is sent both as the message and in the data.
 */
const refusal = (code: string) => new Refusal(code, { code }, 400);

/** From 1 to the most; 0 for anything else. */
const wholeNumber = (value: unknown, most: number): number =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= most ? Number(value) : 0;

function campaignOf({ loyalty }: Business, body: Fields) {
  const campaign = loyalty.punch.campaigns.find(({ _id }) => _id === body['campaign_id']);
  if (!campaign) throw new Refusal('campaign not found');
  return campaign;
}

/** A product, or all of a category or of a menu, each once. */
function productsOf({ menus }: Business, { source, id }: Fields): { _id: string; name: string }[] {
  // Keyed by product id, so one that stands in several categories or menus comes out once, with
  // the name found last.
  const found = new Map<string, string>();
  // The source says which id is compared: with category, every product in the category of that id
  // matches. If nothing matches, the list is empty and no refusal follows.
  for (const menu of menus)
    for (const category of menu.sub_categories)
      for (const { _id, name } of category.products)
        if (id === { item: _id, category: category._id, menu: menu._id }[String(source)])
          found.set(_id, String(name));
  return [...found].map(([_id, name]) => ({ _id, name }));
}
