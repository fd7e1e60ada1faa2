import { BasketItem } from '../../basket/basket-item';
import { LineRecord } from '../../checks/line-record';
import { cloneIlaveler, deselectedIlaveler, groupCheckedIlaveler } from '../../checks/options/ilaveler';

/** A configured product as a line of its own: its extras belong to it, and are no lines beside it. */
export function toStructuredBasketProduct(configured: LineRecord): Partial<BasketItem> {
  return {
    ...(configured as Partial<BasketItem>),
    ilaveler: cloneIlaveler(configured['ilaveler']),
    eklenenler: groupCheckedIlaveler(configured['ilaveler']),
    deleteitems: deselectedIlaveler(configured['ilaveler']),
    is_mother_item: false,
    is_ilave: false,
    parent: undefined,
  };
}
