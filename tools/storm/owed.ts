import type { Page } from '@playwright/test';
import type { Fields } from '../../local-server/records.ts';

/** A payment of which a till has written down that it is not settled yet. */
export interface OpenSale {
  orderNo: string;
  deskName: string;
  /** By it the maker's server knows the sale. */
  reference: string;
}

/** What the windows of one browser still have to do, as they have written it down there. */
export interface Owed {
  sales: OpenSale[];
  /** The lines of which a kitchen has to hear. */
  dishes: { desk: string; name: string }[];
  /** What a campus took, and no check has yet. */
  meals: string[];
  /** Everything, as it is written. */
  all: string[];
}

const KEYS =
  /^(kavro_duty_(?!claim)|kavro_device_sale_|kavro_unheard_order_|kavro_desks_|kampo_indirim_bekleyen)/;
const SALES = /_(sale|payment|tsm)_/;

export async function owedBy(page: Page): Promise<Owed> {
  const stored = await page.evaluate(() => Object.entries(localStorage) as [string, string][]);
  const notes = stored.filter(([key]) => KEYS.test(key));
  const records = notes.flatMap(([key, note]) =>
    recordsIn(JSON.parse(note)).map((record) => ({ key, record })),
  );
  return {
    sales: records
      .filter(({ key }) => SALES.test(key))
      .map(({ record: { id, orderNo = id, deskName, details } }) => ({
        orderNo: String(orderNo),
        deskName: String(deskName),
        reference: String((details as Fields | undefined)?.['payment_reference'] ?? id ?? orderNo),
      })),
    dishes: records.flatMap(({ record: { desk_name, items } }) =>
      ((items ?? []) as Fields[]).map(({ name }) => ({ desk: String(desk_name), name: String(name) })),
    ),
    meals: records.flatMap(({ record }) => (record['request_id'] ? [String(record['request_id'])] : [])),
    all: notes.map(([key, note]) => `${key} ${note}`),
  };
}

/** Under some keys stands a list, or a record of records. */
function recordsIn(note: unknown): Fields[] {
  const values = Object.values(note as Fields) as Fields[];
  const isOfRecords = values.length > 0 && values.every((value) => !!value && typeof value === 'object');
  return isOfRecords ? values : [note as Fields];
}

export const openSales = async (page: Page): Promise<OpenSale[]> => (await owedBy(page)).sales;
