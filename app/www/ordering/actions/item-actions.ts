import { BasketItem } from '../../basket/basket-item';
import { Desk } from '../../checks/desk';
import { hasAny, isGift, isItemIkram } from '../../checks/line-flags';
import { isLockedPlatformItem, isPlatformOrderDesk, orderOn } from '../../checks/platforms/platform-desk';
import { Permission } from '../../core/permissions/permissions';
import { isSet } from '../../core/records/server-record';

/** What people do with a line, as the server calls it. */
export type ItemAction =
  'mars' | 'bekle' | 'onden' | 'reorder' | 'ikram' | 'extras_edit' | 'note_add' | 'price_change' | 'sil';

/** Its message is the key of what the person reads. */
export class ActionFailure extends Error {}

/** The person knows already, and what is to be done. */
export class AlreadyTold extends Error {}

/** What the person may do, and what the business and the menu allow. */
export interface ActionFacts {
  can(right: Permission): boolean;
  /** The line has something to choose, now or on the menu. */
  hasOptions: boolean;
  /** Other lines of the check came with it. */
  isMother: boolean;
  /** This line may get another price now; on the house, its product may on the menu. */
  allowsPrice: boolean;
}

/** In the order in which they are shown. */
export function offeredActions(line: BasketItem, desk: Desk, facts: ActionFacts): ItemAction[] {
  const { can } = facts;
  // Nobody can say yet where it is.
  if (line.is_under_way) return [];
  const isSaved = !line.new;
  const isCharge = isChargeLine(line);
  const isLocked = isLockedPlatformItem(desk, line);
  // A guest has ordered by phone, and was promised the price.
  const isPromised = isPlatformOrderDesk(desk) ? isLocked : isSet(desk['is_online']) || isSet(desk['online']);
  const isKitchens = isSaved && !isCharge && !isPromised;
  // A copy would cost nothing, or come without its dishes.
  const isTied = facts.isMother || isGift(line) || isPartOfMenu(line);
  // Its money is in the books.
  const isOpen = !isPaid(line);
  const offers: Record<ItemAction, boolean> = {
    mars: isKitchens && can('mars'),
    bekle: isKitchens && can('bekle'),
    onden: !isSaved && !isCharge && can('onden'),
    reorder: isSaved && !isTied && can('siparis_girme') && (!isItemIkram(line) || can('urun_ikram')),
    ikram: isKitchens && isOpen && !isItemIkram(line) && can('urun_ikram'),
    extras_edit: isOpen && !isCharge && !isLocked && facts.hasOptions && can('ilaveler'),
    note_add: true,
    price_change: isOpen && !isCharge && !isPromised && facts.allowsPrice && can('siparis_price_change'),
    sil: isDeletable(line, desk) && can('urun_silme'),
  };
  return (Object.keys(offers) as ItemAction[]).filter((action) => offers[action]);
}

export const isDeletable = (line: BasketItem, desk: Desk): boolean =>
  !line.is_under_way &&
  !isPaid(line) &&
  !isChargeLine(line) &&
  !isSet(line['is_meal_item']) &&
  (!isLockedPlatformItem(desk, line) || !!orderOn(desk)?.isCancelled);

const isPaid = ({ is_paid, paid }: BasketItem): boolean => !!(is_paid || paid);

const isPartOfMenu = hasAny('is_children', 'is_meal_item', 'parent');

/** Service charges, discounts and tips stand on a check as lines too. */
const isChargeLine = hasAny(
  'isServisUcreti',
  'is_servis_ucreti',
  'isIskonto',
  'is_iskonto',
  'isBahsis',
  'is_bahsis',
);
