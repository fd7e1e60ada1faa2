import { textOf } from '../core/records/server-record';
import { Customer } from '../customer-book/customer';

/** What the server calls the kind of a customer; where it has no word for people, the key of ours. */
export function kindLabel({ customerType, customerTypeLabel }: Customer): string {
  const label = textOf(customerTypeLabel);
  if (label && !['cariUser', 'callerUser'].includes(label)) return label;
  return customerType === 'cariUser' ? 'CUSTOMER_DETAIL_DYNAMIC.CARI.TYPE_CARI' : 'CUSTOMERS.TYPE_CALLER';
}
