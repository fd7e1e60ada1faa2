/*
 * Turns each change to the loyalty programme into one request and the answer into typed values.
 * Reading goes through `getSettings`; the changes share `post`, which adds the restaurant's id and
 * runs a reader over the answer. It keeps no state: the caller puts the results into its own copy
 * and handles rejections.
 */
import { Injectable, inject } from '@angular/core';
import { amountOf, recordOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import {
  DiscountType,
  LoyaltyCampaign,
  LoyaltyGift,
  LoyaltyPick,
  LoyaltyPunchItem,
  LoyaltySettings,
  readCampaign,
  readGifts,
  readItems,
  readLoyaltySettings,
} from './programme';

/** Changes the loyalty programme on the server. Whoever asks tells the person about failures. */
@Injectable({ providedIn: 'root' })
export class ProgrammeApi {
  private readonly calls = inject(ServerCalls);

  /**
   * Being async, it turns anything thrown while the request is prepared into a rejection too, so a
   * caller's `catch` on the promise sees it.
   */
  async getSettings(): Promise<LoyaltySettings> {
    const params = { rest_id: this.calls.restId() };
    return this.calls.get(`${environment.loyalty_url}/settings`, params, readLoyaltySettings, silently);
  }

  setWelcomeActive(active: boolean): Promise<unknown> {
    return this.post('/welcome/active', { active });
  }

  saveWelcome(amount: number, discount_type: DiscountType): Promise<unknown> {
    return this.post('/welcome/save', { amount, discount_type });
  }

  setPunchActive(active: boolean): Promise<unknown> {
    return this.post('/punch/active', { active });
  }

  /** The answer is the count that is stored now. */
  setPunchCount(count: number): Promise<number> {
    return this.post('/punch/count', { count }, readCount);
  }

  /** The answer has those that were not listed yet. */
  addPunchItems({ source, id }: LoyaltyPick): Promise<LoyaltyPunchItem[]> {
    // One pick can stand for a category or a menu, so the answer may hold several products, or
    // none. They sit under `items`, while a new campaign is the answer itself.
    return this.post('/punch/items/add', { source, id }, (data) => readItems(recordOf(data)?.['items']));
  }

  removePunchItem(item_id: string): Promise<unknown> {
    return this.post('/punch/items/remove', { item_id });
  }

  /**
   * Sends nothing but the restaurant's id. The campaign that comes back carries the id needed to
   * open and edit it.
   */
  addCampaign(): Promise<LoyaltyCampaign> {
    return this.post('/campaign/add', {}, readCampaign);
  }

  setCampaignCount(campaign_id: string, count: number): Promise<number> {
    return this.post('/campaign/count', { campaign_id, count }, readCount);
  }

  removeCampaign(campaign_id: string): Promise<unknown> {
    return this.post('/campaign/remove', { campaign_id });
  }

  addGifts(campaign_id: string, { source, id }: LoyaltyPick): Promise<LoyaltyGift[]> {
    const fields = { campaign_id, source, id };
    return this.post('/gift/add', fields, (data) => readGifts(recordOf(data)?.['gifts']));
  }

  removeGift(gift_id: string): Promise<unknown> {
    return this.post('/gift/remove', { gift_id });
  }

  /**
   * Without a reader the answer stays `unknown`, so a caller can't use its fields by accident.
   * With one, the result has the reader's type.
   */
  private post(path: string, fields: object): Promise<unknown>;
  private post<T>(path: string, fields: object, read: (data: unknown) => T): Promise<T>;
  private async post(
    path: string,
    fields: object,
    read = (data: unknown): unknown => data,
  ): Promise<unknown> {
    // Read for each request, so the id is the one that holds at that moment. The fields are spread
    // after it and would win if one were also called `rest_id`.
    const body = { rest_id: this.calls.restId(), ...fields };
    return this.calls.post(environment.loyalty_url + path, body, read, { ownToast: true });
  }
}

/**
 * Takes the count from the answer and not from the request, so the page shows what the server
 * stored even if that differs from what was sent.
 */
const readCount = (data: unknown): number => amountOf(recordOf(data)?.['count']);
