import { Injectable } from '@angular/core';
import { OnlineOrder } from '../../checks/platforms/online-order';

/** What is printed for the orders of platforms. */
@Injectable({ providedIn: 'root' })
export class OrderTickets {
  /** The guest's receipt, once more. Answers whether it went to the printer. */
  printReceipt(_order: OnlineOrder): Promise<boolean> {
    return Promise.resolve(false);
  }
}
