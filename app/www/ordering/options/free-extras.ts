import { ProductIlave } from '../../checks/options/option-records';
import { amountOf, numberOf, textOf } from '../../core/records/server-record';

/** How many extras of a group one may take, has to take, and gets for nothing. */
export interface IlaveLimits {
  min: number;
  max: number;
  free: number;
}

/** Where extras without a group stand. */
export const NO_GROUP = 'extra_items';

export const ilaveGroupOf = (extra: ProductIlave): string => textOf(extra.group) || NO_GROUP;

/** Each extra may carry the limits of its group, or only some of them. */
export function getIlaveGroupLimits(group: readonly ProductIlave[]): IlaveLimits {
  const largest = (field: string) => Math.max(0, ...group.map((extra) => amountOf(extra[field])));
  return { min: largest('min'), max: largest('max'), free: largest('free') };
}

/** A maximum below the minimum is none. */
export const isLimited = ({ min, max }: Pick<IlaveLimits, 'min' | 'max'>): boolean => max > 0 && max >= min;

export function isIlaveGroupMaxReached(group: readonly ProductIlave[]): boolean {
  const limits = getIlaveGroupLimits(group);
  return isLimited(limits) && group.filter(({ checked }) => checked).length >= limits.max;
}

/** What was chosen first is free first; what came chosen with the line counts as chosen before. */
export function applyFreeExtras(extras: readonly ProductIlave[]): ProductIlave[] {
  const groups = [...Map.groupBy(extras, ilaveGroupOf).values()];
  const free = new Set(groups.flatMap(freeOnes));
  return extras.map((extra) => (free.has(extra) ? makeFree(extra) : makePaid(extra)));
}

function freeOnes(group: readonly ProductIlave[]): ProductIlave[] {
  const wasFree = (extra: ProductIlave) => Number(!!extra['is_free']);
  return group
    .filter(({ checked }) => checked)
    .sort((a, b) => choiceNumber(a) - choiceNumber(b) || wasFree(b) - wasFree(a))
    .slice(0, getIlaveGroupLimits(group).free);
}

/** Choosing an extra anew puts it behind the others. */
export const markIlaveSelectionOrder = (
  extra: ProductIlave,
  extras: readonly ProductIlave[],
): ProductIlave => ({
  ...extra,
  _sel_seq: extra.checked ? Math.max(0, ...extras.map(choiceNumber)) + 1 : undefined,
});

const choiceNumber = (extra: ProductIlave): number => amountOf(extra['_sel_seq']);

function makeFree(extra: ProductIlave): ProductIlave {
  return extra['is_free']
    ? extra
    : { ...extra, _old_price: numberOf(extra.price) ?? 0, price: 0, is_free: true };
}

function makePaid(extra: ProductIlave): ProductIlave {
  const { is_free, _old_price, ...paid } = extra;
  return is_free ? { ...paid, price: numberOf(_old_price) ?? extra.price } : extra;
}
