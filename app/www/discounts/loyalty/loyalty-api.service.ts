import { Injectable, inject } from '@angular/core';
import { recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { LoyaltyCustomer, LoyaltyPrize, readLoyaltyCustomer, readLoyaltyPrizes } from './loyalty-customer';
import { LoyaltyOffer, readLoyaltyOffer } from './loyalty-settings';

/** The business's loyalty programme: it knows the guests, counts their stamps and gives their discounts. */
@Injectable({ providedIn: 'root' })
export class LoyaltyApiService {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);

  /** The guest of a desk; null for nobody. */
  getDeskCustomer(desk_id: string, { silent = false } = {}): Promise<LoyaltyCustomer | null> {
    return this.get('/desk/customer', desk_id, readCustomer, silent);
  }

  getDeskPrizes(desk_id: string): Promise<LoyaltyPrize[]> {
    return this.get('/desk/prizes', desk_id, (data) => readLoyaltyPrizes(recordOf(data)?.['prizes']));
  }

  getSettings(): Promise<LoyaltyOffer> {
    const params = { rest_id: this.calls.restId() };
    return this.calls.get(`${environment.loyalty_url}/settings`, params, readLoyaltyOffer, silently);
  }

  /** Finds the guest by telephone, or writes a new one down. The staff never see a hidden number. */
  attachDeskCustomer(
    desk_id: string,
    tel: string,
    { isHidden = false } = {},
  ): Promise<LoyaltyCustomer | null> {
    const user = { name: this.storage.getPersonnel()?.email || 'Sadakat' };
    return this.post('/desk/customer', { desk_id, tel, name: '', user, hide_tel: isHidden });
  }

  /** The answer holds the names alone. */
  updateDeskCustomerName(
    desk_id: string,
    first_name: string,
    last_name: string,
  ): Promise<LoyaltyCustomer | null> {
    return this.post('/desk/customer/name', { desk_id, first_name, last_name });
  }

  async detachDeskCustomer(desk_id: string): Promise<void> {
    await this.post('/desk/customer/remove', { desk_id });
  }

  private get<T>(path: string, desk_id: string, read: (data: unknown) => T, silent = false): Promise<T> {
    const params = { rest_id: this.calls.restId(), desk_id };
    return this.calls.get(environment.loyalty_url + path, params, read, { silent, ownToast: true });
  }

  private post(path: string, fields: object): Promise<LoyaltyCustomer | null> {
    const body = { rest_id: this.calls.restId(), ...fields };
    return this.calls.post(environment.loyalty_url + path, body, readCustomer, { ownToast: true });
  }
}

const readCustomer = (data: unknown): LoyaltyCustomer | null =>
  readLoyaltyCustomer(recordOf(data)?.['customer']);

/** The code by which the programme says why not; '' for none. */
export const loyaltyErrorCode = (failure: { data: unknown }): string =>
  textOf(recordOf(failure.data)?.['code']);
