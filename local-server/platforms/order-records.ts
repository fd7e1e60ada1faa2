/*
 * Translates one PlatformOrder into the shapes in which others read it. orderRecord lays the
 * common fields down and spreads over them what `told` builds for the order's platform; feedItem
 * gives a short summary that is alike for all platforms. Both get their status text from word, and
 * the platform shapes share the helpers for notes, choices and amounts. Nothing here changes the
 * order, so a record is a snapshot and has to be built anew after a change.
 */
import { cents } from '../checks.ts';
import type { Fields, Line } from '../records.ts';
import type { PlatformOrder } from './platform-order.ts';
import type { Platform } from './platforms.ts';

/** The order as the server tells it to the tills: its own fields, and the platform's order as that sent it. */
export function orderRecord(order: PlatformOrder, restId: string): Fields {
  const { id, platform, status, isReady, createdAt, acceptedAt } = order;
  // Turns 'T09:30:00.000Z' after the day into ' 09:30:00'. The pattern expects the fraction of a
  // second that toISOString writes; an empty time stays empty.
  const asUtc = (time: string) => time.replace('T', ' ').replace(/\.\d+Z$/, '');
  // `told` is spread last, so a field of the platform wins over a common one of the same name. For
  // reztoran `adisyon` is left undefined, and its portions carry the dishes and printers instead.
  return {
    _id: id,
    notification_id: id,
    rest_id: restId,
    durum: status,
    hazir: isReady,
    utc_created_at: asUtc(createdAt),
    utc__created_at: asUtc(createdAt),
    utc_onay_at: asUtc(acceptedAt),
    okundu: order.isRead,
    desk_id: order.deskId || null,
    online_canceled_because: order.cancelReason,
    payment_method_index: order.method,
    adisyon: platform === 'reztoran' ? undefined : checkOf(order),
    ...told[platform](order),
  };
}

/** The order as it stands among everything that has arrived. */
export const feedItem = (order: PlatformOrder): Fields => ({
  id: order.id,
  kind: 'order',
  platform: order.platform,
  code: order.number,
  desk: order.guest,
  desk_id: order.deskId,
  created_at: order.createdAt,
  note: order.note,
  amount: cents(order.total - order.discount),
  item_count: order.lines.length,
  paid: order.status === 3,
  state: word(['cancelled', 'pending', 'preparing', 'preparing', 'onway', 'delivered'], order),
  read: order.isRead,
});

/** What the server knows of the dishes: above all the printer of their tickets. */
function checkOf({ lines, total, discount }: PlatformOrder): Fields {
  // The tax of 10 percent is contained in the price, hence 110: a total of 250 less a discount of
  // 30 leaves 220, of which 20 is tax.
  const total_kdv = cents(((total - discount) * 10) / 110);
  // Both prices are those before the discount; only the tax takes it into account.
  const sum = { god_price: total, total_price: total, total_kdv };
  // The line's own note, which may sum up all choices, gives way to the guest's words alone.
  return { items: lines.map((line) => ({ ...line, note: noteOf(line) })), ...sum };
}

/**
 * The rounding is needed because 19.99 * 100 comes out a little below 1999 in floating point.
 */
const kurus = (amount: number) => Math.round(amount * 100);
/**
 * A line without a customer note gives an empty text, not 'undefined'.
 */
const noteOf = ({ customer_note }: Line) => String(customer_note ?? '');

/** What the guest has chosen of a dish. Platforms tell it, the server's own check does not. */
function choicesOf(line: Line): { name: string }[] {
  // A dish without extras or questions lacks the field, and counts as having none.
  const rows = (field: string) => (line[field] ?? []) as Fields[];
  const recipe = (line['recete'] as { recete?: Fields[] } | undefined)?.recete ?? [];
  // Gathers the portion, the checked extras, the answers and what is left out, in this order. A
  // question with a `value` has that one answer; otherwise its checked types count. A recipe row
  // marked 'cikar' becomes its name with 'yok' behind it. The last step drops a missing portion
  // and keeps nothing but the names.
  return [
    line['alternate'],
    ...rows('ilaveler').filter(({ checked }) => checked),
    ...rows('sorgus').flatMap(({ value, types }) =>
      value ? [value] : (types as Fields[]).filter(({ checked }) => checked),
    ),
    ...recipe.filter(({ selected }) => selected === 'cikar').map(({ name }) => ({ name: `${name} yok` })),
  ].flatMap((choice) => (choice ? [{ name: String((choice as Fields)['name']) }] : []));
}

/**
 * Expects six words in a fixed order: cancelled, new, accepted, ready, on the way, delivered. A
 * negative status picks the first, and 0 to 3 pick positions 1, 2, 4 and 5. Readiness counts only
 * in status 1, where it moves the word from position 2 to 3; an order on its way stays at 4, ready
 * or not.
 */
const word = (words: string[], { status, isReady }: PlatformOrder): string =>
  words[status < 0 ? 0 : status === 1 && isReady ? 3 : [1, 2, 4, 5][status]!]!;

/**
 * One builder for each platform. The Record type makes the compiler ask for an entry when a
 * platform is added.
 */
const told: Record<Platform, (order: PlatformOrder) => Fields> = {
  deliveryhero: (order) => {
    // The first word is the first name and all the others form the last name; a guest with a
    // single word gets an empty last name.
    const [firstName, ...rest] = order.guest.split(' ');
    const words = ['Rejected', 'New', 'Accepted', 'Prepared', 'OnDelivery', 'Delivered'];
    // Quantities and prices of the products are text here, while the sums under `price` stay
    // numbers. An order that isn't scheduled is expected 45 minutes after it was created, and a
    // pickup time is there only when the platform's courier comes.
    return {
      _status: word(words, order),
      deliveryhero: {
        _id: `dh-${order.number}`,
        code: order.number,
        token: `token-${order.number}`,
        chain_id: 'ys-lale',
        remote_id: order.remoteId,
        _expiryDate: order.expiresAt,
        customer: { id: order.number, firstName, lastName: rest.join(' '), mobilePhone: order.phone },
        comments: { customerComment: order.note, vendorComment: '' },
        preOrder: order.scheduledAt !== '',
        expeditionType: 'delivery',
        delivery: {
          expectedDeliveryTime:
            order.scheduledAt || new Date(Date.parse(order.createdAt) + 45 * 60_000).toISOString(),
          riderPickupTime: order.isPlatformCourier ? order.createdAt : null,
          address: {
            district: 'Beyoğlu',
            deliveryMainArea: 'Galata',
            street: 'Serdar-ı Ekrem Cad.',
            number: '24',
            floor: '3',
            flatNumber: '7',
            deliveryInstructions: 'Zil çalışmıyor, lütfen arayın',
          },
        },
        payment: {
          status: order.isPaid ? 'paid' : 'pending',
          type: order.isPaid ? 'Online Ödeme' : 'Kapıda Nakit',
        },
        price: {
          totalNet: order.total,
          discountAmountTotal: order.discount,
          deliveryFee: order.deliveryFee,
          collectFromCustomer: order.toCollect,
          vatPercent: 10,
        },
        products: order.lines.map((line) => ({
          id: line.unique_id,
          name: line.name,
          quantity: String(line.count),
          unitPrice: String(line.price),
          paidPrice: String(line.total_price),
          comment: noteOf(line),
          selectedToppings: choicesOf(line),
        })),
      },
    };
  },

  trendyol: (order) => {
    const [firstName, ...rest] = order.guest.split(' ');
    const words = ['UnSupplied', 'Created', 'Picking', 'Invoiced', 'Shipped', 'Delivered'];
    // Its lines have no quantity: the number of `items` tells it, so a count of 2 gives two
    // entries and 1.5 is rounded up to two as well. The coupon is there only when the discount
    // isn't 0. An odd order number makes the app 'TrendyolGo', an even one 'Galaxy'.
    return {
      _status: word(words, order),
      trendyol: {
        id: `ty-${order.number}`,
        orderCode: order.number,
        packageStatus: word(words, order),
        packageCreationDate: Date.parse(order.createdAt),
        storeId: order.remoteId,
        deliveryType: order.isPlatformCourier ? 'GO' : 'STORE',
        userInformation: { appName: Number(order.number) % 2 ? 'TrendyolGo' : 'Galaxy' },
        customer: { id: order.number, firstName, lastName: rest.join(' ') },
        address: {
          pinCode: order.number.slice(-4),
          phone: order.phone,
          neighborhood: 'Şahkulu',
          district: 'Beyoğlu',
          city: 'İstanbul',
          address1: 'Serdar-ı Ekrem Cad. 24',
          floor: '3',
          doorNumber: '7',
        },
        customerNote: order.note,
        payment: order.isPaid
          ? { paymentType: 'PAY_WITH_CARD' }
          : { paymentType: 'PAY_WITH_ON_DELIVERY', onDelivery: { paymentType: 'CASH' } },
        totalPrice: order.total,
        ...(order.discount && { coupon: { totalSellerAmount: order.discount } }),
        lines: order.lines.map((line) => ({
          productId: line._id,
          name: line.name,
          unitSellingPrice: line.price,
          modifierProducts: choicesOf(line),
          items: Array.from({ length: Math.ceil(line.count) }, (_, i) => ({
            packageItemId: `${line.unique_id}-${i}`,
          })),
        })),
      },
    };
  },

  // The guest's name stays whole in `firstname`. The id is a number, so the order number has to
  // consist of digits.
  fuudy: (order) => ({
    _status: word(['cancelled', 'new', 'accepted', 'accepted', 'on-the-way', 'completed'], order),
    fuudy: {
      id: Number(order.number),
      customer: { id: order.number, firstname: order.guest, lastname: '', gsm: order.phone },
      restaurant_id: order.remoteId,
      note: order.note,
      address: {
        neighborhood_name: 'Şahkulu',
        district_name: 'Beyoğlu',
        city_name: 'İstanbul',
        address: 'Serdar-ı Ekrem Cad. 24',
        apartment_no: '7',
      },
      courier_type: order.isPlatformCourier ? 'fuudy' : 'restaurant',
      payment_method: order.isPaid ? 'Fuudy Online Ödeme' : 'Kapıda Nakit',
      total_price: order.total,
      foods: order.lines.map((line) => ({
        food_id: line._id,
        name: line.name,
        quantity: line.count,
        price: line.price,
        desc: noteOf(line),
        options: choicesOf(line),
      })),
    },
  }),

  migrosyemek: (order) => {
    const words = ['REJECTED', 'NEW', 'APPROVED', 'PREPARED', 'IN DELIVERY', 'COMPLETED'];
    // Amounts go out as whole hundredths, so 12.5 is told as 1250. The price of a product is that
    // of the whole line and not of one piece, which is why `total_price` has to be set on each
    // line beforehand.
    return {
      _status: word(words, order),
      migrosyemek: {
        id: Number(order.number),
        status: word(words, order),
        storeId: order.remoteId,
        customerFullName: order.guest,
        phoneNumber: order.phone,
        customerNote: order.note,
        address: 'Serdar-ı Ekrem Cad. 24/7, Beyoğlu',
        addressDirection: 'Kulenin arkası',
        deliveryProvider: order.isPlatformCourier ? 'MIGROS' : 'RESTAURANT',
        paymentTypeDescription: order.isPaid ? 'Online Ödeme' : 'Kapıda Nakit',
        totalPrice: kurus(order.total),
        restaurantDiscountedPrice: kurus(order.total - order.discount),
        products: order.lines.map((line) => ({
          productId: line._id,
          name: line.name,
          amount: line.count,
          price: kurus(line.total_price!),
          customerNote: noteOf(line),
          options: choicesOf(line),
        })),
      },
    };
  },

  // Adds nothing: such an order is told by the common fields and its `adisyon` alone, and has no
  // `_status`.
  getir: () => ({}),

  // A line with a count of 3 becomes three portions, each with the unit price, the printer and the
  // way of payment. Its `not` at the top is the note on the order, the one in a portion that on
  // the dish.
  reztoran: (order) => ({
    id: order.number,
    _status: word(['İptal', 'Bekliyor', 'Onaylandı', 'Hazır', 'Yolda', 'Teslim edildi'], order),
    created_at: order.createdAt,
    musteri: { id: order.number, isim: order.guest, telefon: order.phone },
    not: order.note,
    ileri_tarih_siparisi: order.scheduledAt,
    adres: 'Serdar-ı Ekrem Cad. 24<br/>Beyoğlu<br>İstanbul',
    reztoran_odeme: {
      toplam: order.total,
      kapida_alinacak: order.toCollect,
      tamami_online: order.isPaid,
      metin: order.isPaid ? 'Online Kredi Kartı' : 'Kapıda Nakit',
    },
    // Each portion stands for itself.
    porsiyon: order.lines.flatMap((line) =>
      Array.from({ length: Math.ceil(line.count) }, () => ({
        urun: { id: line._id, urun_adi: line.name },
        fiyat: line.price,
        printer: line['printer'],
        not: noteOf(line),
        opsiyonlar: choicesOf(line),
        odeme_sekli: order.isPaid ? 'Online Kredi Kartı' : 'Kapıda Nakit',
      })),
    ),
  }),
};
