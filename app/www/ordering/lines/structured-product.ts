import { cloneIlaveler, deselectedIlaveler, groupCheckedIlaveler } from '../../checks/options/ilaveler';
import { ServerRecord } from '../../core/records/server-record';

/** A configured product as a line of its own: its extras belong to it, and are no lines beside it. */
export function toStructuredBasketProduct(configured: ServerRecord): ServerRecord {
  return {
    ...configured,
    ilaveler: cloneIlaveler(configured['ilaveler']),
    eklenenler: groupCheckedIlaveler(configured['ilaveler']),
    deleteitems: deselectedIlaveler(configured['ilaveler']),
    is_mother_item: false,
    is_ilave: false,
    parent: undefined,
  };
}
