/*
 * Translates between the app's orders and the requests of one delivery platform. It supplies the
 * addresses, the readers and the request bodies that its base class PlatformAdapter asks for.
 * Branches are known by a pair of ids taken from the settings, and orders by a notification id
 * together with a token. It also checks the platform's answer after a restaurant is opened or
 * closed, and throws a Refusal when the two disagree.
 */
import { Injectable } from '@angular/core';
import { readDeliveryHeroOrder, readDeliveryHeroRest } from '../../../checks/platforms/deliveryhero-order';
import { CancelReason, OnlineOrder, PlatformRestaurant } from '../../../checks/platforms/online-order';
import { PlatformContext, platformOrderIn } from '../../../checks/platforms/order-record';
import { PLATFORMS } from '../../../checks/platforms/platforms';
import { ServerRecord, textOf } from '../../../core/records/server-record';
import { environment } from '../../../core/requests/environment';
import { Refusal } from '../../../core/requests/server-calls';
import { serverNow } from '../../../core/session/server-clock';
import { OrderAdvance, PlatformAdapter } from './platform-adapter';

/**
 * Keyed by the steps of OrderAdvance, which advanceBody uses as the index. A rejection is no such
 * step and has its word in rejectBody.
 */
const STATUS_WORDS = {
  accept: 'order_accepted',
  prepare: 'prepared',
  dispatch: 'picked_up',
  complete: 'delivered',
};

/** The platform wants to hear that the kitchen begins in a moment, not that it has begun. */
const ACCEPTED_IN_MS = 60_000;

@Injectable({ providedIn: 'root' })
export class DeliveryHeroAdapter extends PlatformAdapter {
  readonly platform = 'deliveryhero';

  protected readonly urls = {
    orders: environment.deliveryhero_get_orders_url,
    accept: environment.deliveryhero_accept_order_url,
    prepare: environment.deliveryhero_order_prepared_url,
    dispatch: environment.deliveryhero_order_pick_up_url,
    complete: environment.deliveryhero_order_delivered_url,
    reject: environment.deliveryhero_order_rejected_url,
    openDesk: environment.deliveryhero_open_desk_url,
    rests: environment.deliveryhero_get_rests_url,
    reasons: environment.deliveryhero_cancel_options_url,
    setRestStatus: environment.deliveryhero_set_rest_status_url,
  };

  /**
   * The id is what rejectBody sends, the text is for people. Texts may repeat, as for NO_COURIER
   * and NO_PICKER, so only the id tells two reasons apart.
   */
  override readonly usualReasons: readonly CancelReason[] = [
    { id: 'ADDRESS_INCOMPLETE_MISSTATED', text: 'Adres hatası' },
    { id: 'BAD_WEATHER', text: 'Kötü Hava Koşulları' },
    { id: 'BLACKLISTED', text: 'Müşteri Kara Listede' },
    { id: 'CARD_READER_NOT_AVAILABLE', text: 'Pos cihazı arızalı' },
    { id: 'CLOSED', text: 'Şube Kapalı' },
    { id: 'CONTENT_WRONG_MISLEADING', text: 'Girilen içerik hatalı' },
    { id: 'FOOD_QUALITY_SPILLAGE', text: 'Yemek Döküldü' },
    { id: 'FRAUD_PRANK', text: 'Sahte/Dolandırıcılık/Spam' },
    { id: 'ITEM_UNAVAILABLE', text: 'Ürün eksik' },
    { id: 'LATE_DELIVERY', text: 'Geç teslimat' },
    { id: 'MENU_ACCOUNT_SETTINGS', text: 'Menü Değişikliği' },
    { id: 'MOV_NOT_REACHED', text: 'MOV bulunamadı' },
    { id: 'NO_COURIER', text: 'Kurye yok' },
    { id: 'NO_PICKER', text: 'Kurye yok' },
    { id: 'NO_RESPONSE', text: 'Cevap alınamadı' },
    { id: 'OUTSIDE_DELIVERY_AREA', text: 'Bölge dışı' },
    { id: 'TECHNICAL_PROBLEM', text: 'Teknik problem' },
    { id: 'TEST_ORDER', text: 'Test Siparişi' },
    { id: 'TOO_BUSY', text: 'Şube çok yoğun' },
    { id: 'UNABLE_TO_FIND', text: 'Müşteri Bulunamadı' },
    { id: 'UNABLE_TO_PAY', text: 'Ödeme yapılamadı' },
    { id: 'UNPROFESSIONAL_BEHAVIOUR', text: 'Profesyonel olmayan davranış' },
    { id: 'WILL_NOT_WORK_WITH', text: 'Bununla Çalışılmayacak' },
    { id: 'WRONG_ORDER_ITEMS_DELIVERED', text: 'Yanlış sipariş içeriği teslim edildi' },
  ];

  /**
   * Entries that lack either id are dropped, because query() sends both.
   */
  contexts(): readonly PlatformContext[] {
    return this.branchesIn(this.settings()['deliveryhero_rests'], (entry) => ({
      remoteId: textOf(entry['remote_id']),
      chainId: textOf(entry['chain_id']),
    })).filter(({ remoteId, chainId }) => remoteId && chainId);
  }

  protected override query({ remoteId, chainId }: PlatformContext): Record<string, string> {
    return { remote_id: remoteId, chain_id: chainId };
  }

  protected readonly readOrder = readDeliveryHeroOrder;
  protected override readonly readRest = readDeliveryHeroRest;

  /**
   * Each step sends the reference and its status word; a condition that is false spreads to
   * nothing. Accepting adds remoteOrderId and acceptanceTime, preparing only acceptanceTime, while
   * dispatch and complete add neither. Accepted at 12:00:00 UTC, an order carries 12:01:00.
   */
  protected advanceBody(order: OnlineOrder, step: OrderAdvance): object {
    const acceptanceTime = new Date(serverNow() + ACCEPTED_IN_MS).toISOString();
    return {
      ...reference(order),
      status: STATUS_WORDS[step],
      ...(step === 'accept' && { remoteOrderId: order.notificationId }),
      ...((step === 'accept' || step === 'prepare') && { acceptanceTime }),
    };
  }

  protected rejectBody(order: OnlineOrder, { id }: CancelReason): object {
    return { ...reference(order), status: 'order_rejected', reason: id };
  }

  /**
   * Sends the platform's own record of the order, taken out of raw, and not the fields the app has
   * read from it.
   */
  protected deskBody({ raw }: OnlineOrder): object {
    return { deliveryhero_order: platformOrderIn(raw, 'deliveryhero') };
  }

  /**
   * The reason and the minutes go along only when the restaurant is not being opened. Minutes are
   * compared with undefined, so a 0 is still sent; left out, closingMinutes is missing from the
   * body altogether.
   */
  protected override restBody({ chainId }: PlatformRestaurant, state: string, minutes?: number): object {
    const closing = { closedReason: 'CLOSED', ...(minutes !== undefined && { closingMinutes: minutes }) };
    return { chain_id: chainId, platformKey: 'YS_TR', ...(state !== 'OPEN' && closing) };
  }

  protected override checkRestStatus(wanted: string, answer: ServerRecord): void {
    const state = textOf(answer['availabilityState']).toUpperCase();
    // An answer without a state, or with UNKNOWN, proves nothing and passes. Otherwise only open
    // or not open is compared, so any other word counts as closed. Wanted OPEN and answered
    // "closed" throws REST_NOT_OPENED; wanted closed and answered "open" throws REST_NOT_CLOSED.
    if (!state || state === 'UNKNOWN' || (state === 'OPEN') === (wanted === 'OPEN')) return;
    const key = wanted === 'OPEN' ? 'REST_NOT_OPENED' : 'REST_NOT_CLOSED';
    throw new Refusal({ message: this.say(key, PLATFORMS.deliveryhero.label) });
  }
}

/**
 * The two fields by which advanceBody and rejectBody name the order. They are spread first, so a
 * later field of the same name would replace them.
 */
const reference = ({ notificationId, ref }: OnlineOrder): object => ({
  notification_id: notificationId,
  orderToken: ref.token,
});
