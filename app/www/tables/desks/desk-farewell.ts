import { Adisyon } from '../../checks/adisyon';
import { isActive } from '../../checks/adisyon-item';
import { visibleAdisyonNotes } from '../../checks/adisyon-note';
import { Desk, DeskStatus } from '../../checks/desk';
import { getMergedUniqueIds } from '../../checks/line-flags';
import { isOnlineOrderDesk } from '../../checks/platforms/platform-desk';

/** How a visit ended: a record that was not read since would make a paid table look taken. */
export type Leaving = 'back' | 'ordered' | 'printed' | 'paid';

export interface Farewell {
  how: Leaving;
  /** The status that the desk had before its visit. */
  before: number;
  /** The lines that its printed check names; missing where nobody knows of any. */
  onPaper?: readonly string[];
  /** The desk is neither emptied nor removed, perhaps because it was already. */
  isStatusOnly?: boolean;
}

/**
 * What a till that has left a desk still has to do about it, by the server's own record: remove it, empty it or write a
 * status. Null when the record is as it should be. Guests order from their phones, and other tills send, move and pay
 * meanwhile, so only the record says whether the desk is free.
 */
export function farewellStep(now: Desk, farewell: Farewell): 'remove' | 'clear' | number | null {
  const status = statusAfter(now, farewell);
  if (status !== DeskStatus.free) return status === now.status ? null : status;
  const mayEmpty = !farewell.isStatusOnly;
  if (mayEmpty && isRemovable(now, farewell)) return 'remove';
  if (!hasTraces(now)) return null;
  // The orders of platforms are emptied by the platform's own steps.
  if (mayEmpty && farewell.how === 'back' && !now.adisyon.merged && !isOnlineOrderDesk(now)) return 'clear';
  return now.status === DeskStatus.free ? null : DeskStatus.free;
}

/** The status that a desk gets when it is left. */
export function statusAfter(now: Desk, { how, before, onPaper }: Farewell): number {
  // The lines of an order may still be on their way.
  const isWaitedFor = how === 'ordered' || (how === 'back' && isReserved(now));
  if (!holdsLines(now)) return isWaitedFor ? DeskStatus.ordered : DeskStatus.free;
  // Whoever brings the bill has to print it anew.
  if (onPaper && lineIds(now.adisyon, isActive).some((id) => !onPaper.includes(id)))
    return DeskStatus.ordered;
  if (how === 'printed') return DeskStatus.printed;
  if (now.status === DeskStatus.held)
    return how === 'back' ? Math.max(before, DeskStatus.ordered) : DeskStatus.ordered;
  // A desk that nobody holds any more has the status that others gave it.
  return now.status || DeskStatus.ordered;
}

/** Before the first order the staff have written down for whom it is: the note would go with the check. */
export const isReserved = (desk: Desk): boolean =>
  !desk.adisyon.items.length &&
  !owesUnseen(desk.adisyon) &&
  !isOnlineOrderDesk(desk) &&
  visibleAdisyonNotes(desk.adisyon.notes).some(({ type }) => type === 'manual');

export const holdsLines = ({ adisyon }: Desk): boolean =>
  owesUnseen(adisyon) || linesOf(adisyon).some(isActive);

/** A line that stands for several has the ids of all. One without any is known to nobody. */
export const lineIds = (check: Adisyon, isWanted: typeof isActive = () => true): string[] =>
  linesOf(check)
    .filter(isWanted)
    .flatMap((line) => (getMergedUniqueIds(line).length ? getMergedUniqueIds(line) : line.unique_id))
    .filter(Boolean);

const linesOf = ({ items, merged, merged_items }: Adisyon) => [...items, ...(merged ? merged_items : [])];

/** A desk made for the moment goes when nothing stands on it. */
export const isEmptyTemp = ({ temp, adisyon }: Desk): boolean =>
  temp &&
  !owesUnseen(adisyon) &&
  [...adisyon.items, ...adisyon.merged_items].every((item) => item.canceled || item.deleted);

/** The lines of a check that came without them are known by their sum. */
const owesUnseen = ({ is_summary, total_price }: Adisyon): boolean => is_summary && total_price > 0;

/** After the payment, paid lines keep no desk. */
const isRemovable = (desk: Desk, { how }: Farewell): boolean =>
  how === 'paid' ? desk.temp : isEmptyTemp(desk);

function hasTraces({ status, adisyon }: Desk): boolean {
  const { items, kuver, total_price, discount } = adisyon;
  return status !== DeskStatus.free || items.length > 0 || kuver > 0 || total_price > 0 || !!discount;
}
