import { textOf } from '../core/records/server-record';
import { Customer } from '../customer-book/customer';

/** The key of our word for customers on account, whom the server calls "Cari" in any language; for others the server's. */
export function kindLabel({ customerType, customerTypeLabel }: Customer): string {
  if (customerType === 'cariUser') return 'CUSTOMER_DETAIL_DYNAMIC.CARI.TYPE_CARI';
  const label = textOf(customerTypeLabel);
  return label && label !== 'callerUser' ? label : 'CUSTOMERS.TYPE_CALLER';
}
