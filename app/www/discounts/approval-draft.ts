import { DiscountIntent } from '../checks/discount';
import { countOf, isDivider } from '../checks/line-flags';
import { LineRecord } from '../checks/line-record';
import { textOf } from '../core/records/server-record';

/** A line deleted, a treat, a discount, a check on account, a card's money given back. */
export type ApprovalType = 'iptal' | 'ikram' | 'iskonto' | 'cari' | 'pavo_iptal';

/** What a manager is asked. */
export interface ApprovalDraft {
  type: ApprovalType;
  items: readonly ApprovalItem[];
  /** The items are the whole check: whoever asks knows them. */
  isWholeCheck?: boolean;
  reason: string;
  /** Where it is not about the open table. */
  deskName?: string;
  discount?: DiscountIntent;
  /** Whose account is charged. */
  customerName?: string;
}

export interface ApprovalItem {
  name: string;
  count: number;
}

/** Lines as a manager reads them. */
export const approvalItems = (lines: readonly LineRecord[]): ApprovalItem[] =>
  lines
    .filter((line) => !line['canceled'] && !line['deleted'] && !isDivider(line))
    .map((line) => ({ name: textOf(line['name']) || 'Urun', count: countOf(line) }));

const exemptionNames = { diplomatik: 'DISCOUNT_DIPLOMATIK', tevkifat: 'DISCOUNT_TEVKIFAT' };
const typeNames = {
  iptal: 'CANCEL',
  ikram: 'COMPLIMENTARY',
  iskonto: 'DISCOUNT',
  cari: 'CARI',
  pavo_iptal: 'PAVO_CANCEL',
};

/** The key of what the draft asks for, in a word. */
export function approvalTitle({ type, discount }: ApprovalDraft): string {
  const exemption = exemptionOf(discount);
  return `ORDERS_V2.APPROVAL_TYPES.${exemption ? exemptionNames[exemption] : typeNames[type]}`;
}

export const exemptionOf = (discount?: DiscountIntent) =>
  discount && discount.category !== 'normal' ? discount.category : null;
