/** The server's records as they travel. They are open: pages send and read fields that the server only keeps. */
export type Fields = Record<string, unknown>;

export interface Staff extends Fields {
  /** The name that identifies the member. */
  email: string;
  name?: string;
  /** The PIN. */
  pass?: string;
}

export interface Rest extends Fields {
  _id: string;
  name: string;
  logo: string[];
  settings: Fields;
  personels: Staff[];
}

export interface Product extends Fields {
  _id: string;
  name: string;
  price: number;
  /** VAT in percent, contained in the price. */
  kdv: number;
  category: string;
  printer: string;
}

export interface Menu extends Fields {
  _id: string;
  name: string;
  sub_categories: { _id: string; name: string; products: Product[] }[];
}

export interface Saloon extends Fields {
  _id: string;
  name: string;
  /** Empty for a room; else the online platform whose orders it holds. */
  type: string;
  desks: Desk[];
}

export const DeskStatus = { free: 0, held: 1, ordered: 2, printed: 3 } as const;

export interface Desk extends Fields {
  _id: string;
  name: string;
  status: number;
  room_id: string;
  temp: boolean;
  locked_by: string | null;
  adisyon?: Check;
}

/** The open check of a desk. */
export interface Check extends Fields {
  items: Line[];
  /** Like lines are shown as one. */
  merged: boolean;
  merged_items: Line[];
  number: number;
  order_number: number;
  discount: Discount | null;
  /** What a delivery platform has taken off its order, as long as that stands on its own table. */
  platform_discount?: number;
  diplomatik_discounted: boolean;
  diplomatik_discount: Exemption | null;
  kuver: number;
  /** What guests paid from their own phones. */
  online_pays: { amount: number }[];
  /** What is still owed. */
  total_price: number;
}

export interface Discount extends Fields {
  type: string;
  /** Money, or percent. */
  amount: number;
  /** The total that an amount leaves. */
  t?: number | null;
  /** What was given as an amount; missing where somebody named the new total. */
  given?: number;
  why?: string;
}

/** From VAT: all of it for diplomats, half of it where tax is withheld. */
export interface Exemption extends Fields {
  type: 'diplomatik' | 'tevkifat';
}

export interface Line extends Fields {
  /** The product. */
  _id: string;
  /** The line. */
  unique_id: string;
  name: string;
  count: number;
  /** Of one unit. */
  price: number;
  /** Of one unit before any change on the check. */
  price_orj?: number;
  /** Of one unit with its VAT, while an exemption lowers `price`. */
  taxed_price?: number;
  kdv?: number;
  /** The kind of product: alcohol stays taxed for diplomats. */
  tip?: string;
  total_price?: number;
  god_price?: number;
  ikram?: boolean;
  is_paid?: boolean;
  canceled?: boolean;
  /** A divider, no product. */
  cizgi?: boolean;
  not_discount?: boolean;
}

/** Money that was booked. */
export interface Receipt extends Fields {
  _id: string;
  /** Of the check. */
  number: number;
  kind: 'all' | 'partial' | 'online';
  /** What had to be paid for it; below 0 where guests have paid too much by phone. */
  due: number;
  /** What was. */
  total_price: number;
  /** Payment method to amount. */
  pays: Record<string, number>;
  items: Line[];
}

export interface Customer extends Fields {
  _id: string;
  /** Pays on account, or is known by telephone. */
  customerType: 'cariUser' | 'callerUser';
  /** What was booked on the account and is not paid yet. */
  total_debt: number;
  total_orders: number;
  /** What was paid. */
  total_spend: number;
}
