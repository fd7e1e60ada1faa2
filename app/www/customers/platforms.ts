import { isSet } from '../core/records/server-record';
import { Customer } from '../customer-book/customer';

/** Where customers order from, as a filter offers them. Their names are the same in every language. */
export const platforms = [
  { key: 'getir', label: 'Getir' },
  { key: 'deliveryhero', label: 'Yemeksepeti' },
  { key: 'trendyol', label: 'Trendyol' },
  { key: 'migrosyemek', label: 'MigrosYemek' },
  { key: 'wix', label: 'Wix' },
  { key: 'fuudy', label: 'Fuudy' },
  { key: 'oplatform', label: 'Online Platform' },
] as const;

/** Whoever came by several is called after the first of these. */
const byWeight = ['migrosyemek', 'getir', 'deliveryhero', 'trendyol', 'wix', 'oplatform', 'fuudy'];

export function platformOf(customer: Customer): string {
  const key = byWeight.find((name) => isSet(customer[name]));
  return platforms.find((platform) => platform.key === key)?.label ?? '-';
}
