import { PaymentGroup, PaymentMethod } from '../../checks/payment-methods';

/** Methods of one kind. Most tiles hold one; all meal cards share theirs. */
export interface MethodTile {
  group: PaymentGroup;
  methods: readonly PaymentMethod[];
}

const GROUPS: readonly PaymentGroup[] = ['cash', 'card', 'meal', 'online', 'bank', 'other'];

export const methodTiles = (methods: readonly PaymentMethod[]): MethodTile[] =>
  GROUPS.map((group) => ({ group, methods: methods.filter((method) => method.group === group) })).filter(
    (tile) => tile.methods.length > 0,
  );

/** Which of its methods was chosen, or what there is to choose from. */
export function tileHint(labels: readonly string[], chosen: string | undefined): string {
  if (labels.length < 2) return '';
  return chosen ?? labels.slice(0, 3).join(', ') + (labels.length > 3 ? '…' : '');
}
