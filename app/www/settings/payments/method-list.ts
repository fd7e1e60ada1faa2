import { PaymentGroup, PaymentMethod } from '../../checks/payment-methods';
import { foldTurkish } from '../../core/formats/fold-turkish';

/** In the order in which they are offered for a quick button. */
export const GROUPS: readonly PaymentGroup[] = ['cash', 'card', 'bank', 'meal', 'online', 'other'];
/** Of one method each, which needs no heading. */
export const SINGLE_GROUPS = GROUPS.slice(0, 3);
export const CARD_GROUPS = GROUPS.slice(3);

export const GROUP_NAMES: Readonly<Record<PaymentGroup, string>> = {
  cash: 'SETTINGS.PAYMENTS.GROUP_CASH',
  card: 'SETTINGS.PAYMENTS.GROUP_CARD',
  bank: 'SETTINGS.PAYMENTS.GROUP_BANK',
  meal: 'SETTINGS.PAYMENTS.GROUP_MEAL',
  online: 'SETTINGS.PAYMENTS.GROUP_ONLINE',
  other: 'SETTINGS.PAYMENTS.GROUP_OTHER',
};

export interface MethodGroup {
  group: PaymentGroup;
  methods: readonly PaymentMethod[];
}

/** Groups without a method are left out. */
export const grouped = (methods: readonly PaymentMethod[], groups = GROUPS): MethodGroup[] =>
  groups
    .map((group) => ({ group, methods: methods.filter((method) => method.group === group) }))
    .filter(({ methods }) => methods.length);

/** The first three, and a sign that there are more. */
export const namesInShort = (names: readonly string[]): string =>
  names.slice(0, 3).join(', ') + (names.length > 3 ? '…' : '');

/** A method is found by each of its names: that of the person's language, its own, and that of the reports. */
export const findMethods = (
  methods: readonly PaymentMethod[],
  term: string,
  nameOf: (method: PaymentMethod) => string,
): readonly PaymentMethod[] =>
  methods.filter((method) =>
    [nameOf(method), method.label, method.key].some((name) => foldTurkish(name).includes(foldTurkish(term))),
  );
