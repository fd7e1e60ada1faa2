/** One line of the record of who did what to a desk. */
export interface DeskEvent {
  /** Given by the server, under one of two names. */
  _id?: string;
  id?: string;
  rest_id: string;
  action: string;
  user: string;
  desk_id?: string;
  adisyon_number?: number;
  adisyon_order_number?: number;
  /** The order number once more, as the server's own lists write it. */
  adisyon_id?: string;
  /** ISO 8601; without it the server takes the time of arrival. */
  date?: string;
  data?: unknown;
}

/** What the writer of an event knows of it. */
export interface DeskEventDetails {
  user?: string | null;
  deskId?: string | null;
  adisyonNumber?: unknown;
  adisyonOrderNumber?: unknown;
  date?: Date | string | number | null;
  data?: unknown;
}

export interface AdisyonNumbers {
  adisyonNumber?: number;
  adisyonOrderNumber?: number;
}

/** Nothing without a business, an actor and an action: such a line would tell nobody anything. */
export function deskEvent(
  restId: string,
  action: string,
  user: string,
  details: DeskEventDetails,
): DeskEvent | null {
  if (!restId || !action.trim() || !user) return null;
  const deskId = String(details.deskId ?? '').trim();
  const number = countOf(details.adisyonNumber);
  const order = countOf(details.adisyonOrderNumber);
  return {
    rest_id: restId,
    action: action.trim(),
    user,
    ...(deskId && { desk_id: deskId }),
    ...(number !== undefined && { adisyon_number: number }),
    ...(order !== undefined && { adisyon_order_number: order, adisyon_id: String(order) }),
    ...(details.date != null && { date: isoDate(details.date) }),
    ...(details.data != null && { data: details.data }),
  };
}

/** The numbers of a desk's check, or of an event about it, as far as they are known. */
export function adisyonNumbers(record: unknown): AdisyonNumbers {
  const desk = (record ?? {}) as Record<string, unknown>;
  const check = (desk['adisyon'] ?? {}) as Record<string, unknown>;
  const number = firstCount(desk['adisyon_number'], check['number']);
  const order = firstCount(desk['adisyon_order_number'], desk['adisyon_id'], check['order_number']);
  return {
    ...(number !== undefined && { adisyonNumber: number }),
    ...(order !== undefined && { adisyonOrderNumber: order }),
  };
}

const firstCount = (...values: unknown[]): number | undefined =>
  countOf(values.find((value) => value !== null && value !== undefined && value !== ''));

/** A number or a numeric text; null and '' are the server's way to write 0. */
function countOf(value: unknown): number | undefined {
  if (value !== null && typeof value !== 'number' && typeof value !== 'string') return undefined;
  const number = Number(value);
  return Number.isFinite(number) ? number : undefined;
}

function isoDate(value: Date | string | number): string {
  const date = new Date(value);
  return (isNaN(date.getTime()) ? new Date() : date).toISOString();
}
