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
  number: number;
  order_number: number;
  discount: { type: string; amount: number; t?: number | null; why?: string } | null;
  kuver: number;
}

export interface Line extends Fields {
  /** The product. */
  _id: string;
  /** The line. */
  unique_id: string;
  name: string;
  count: number;
  price: number;
}
