import { Injectable } from '@angular/core';
import { StoredPaymentRequests, DeviceWord } from '../stored-payments/stored-payment';

/** No device knows of money that a person has taken: whether it was recorded can only be seen in the books. */
@Injectable({ providedIn: 'root' })
export class HandCheck implements StoredPaymentRequests {
  readonly isByHand = true;

  async ask(): Promise<DeviceWord> {
    return { is: 'not known' };
  }

  /** Sent once: whoever sends it again may close the next guests' check. */
  record(): Promise<never> {
    return Promise.reject(new Error('Money that was taken by hand is never recorded again by itself'));
  }
}
