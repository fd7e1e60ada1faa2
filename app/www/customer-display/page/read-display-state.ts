/*
 * Rebuilds a display state field by field from whatever was sent, so that the page gets only the
 * fields named here. Parts that are missing, such as the totals or the bank's code, are left out
 * as a whole, while an amount that cannot be read inside a part that is there becomes 0. On a
 * paired display both the pushes and the answers of the server come through here.
 */
import { ServerRecord, isSet, listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { readCustomerDisplayMedia } from '../../core/settings/customer-display-media';
import { isHexColor, normalizeDisplayStyle } from '../../core/settings/customer-display-style';
import {
  CustomerDisplayLoyaltyPrompt,
  CustomerDisplayState,
  DisplayOrder,
  IDLE_DISPLAY,
} from '../customer-display-state';

/** A till may be older or newer than the page of its display. Nothing at all means that nobody is there. */
export function readDisplayState(value: unknown): CustomerDisplayState {
  const state = recordOf(value);
  if (!state) return IDLE_DISPLAY;
  // Only a real true counts, not 1 or "true". The order is read only then, so lines that are still
  // sent with an inactive state never reach the page.
  const active = state['active'] === true;
  const [thanks, bankQr, loyalty] = [state['thanks'], state['bankQr'], state['loyalty']].map(recordOf);
  const accent = recordOf(state['colors'])?.['accent'];
  // Spreading false or undefined adds no key, so a part that was not sent is absent and not empty.
  // For "at" this matters: without it, or with 0, the paired display does not wait for its till to
  // fall silent.
  return {
    active,
    ...(active && readOrder(state)),
    ...(thanks && { thanks: { total: amount(thanks['total']), method: textOf(thanks['method']) } }),
    ...(bankQr && { bankQr: { imageUrl: textOf(bankQr['imageUrl']), amount: amount(bankQr['amount']) } }),
    ...(loyalty && { loyalty: readPrompt(loyalty) }),
    ...(recordOf(state['media']) && { media: readCustomerDisplayMedia(state['media']) }),
    ...(isHexColor(accent) && { colors: { accent } }),
    ...(isSet(state['style']) && { style: normalizeDisplayStyle(state['style']) }),
    ...(typeof state['motion'] === 'boolean' && { motion: state['motion'] }),
    ...(isSet(state['at']) && { at: amount(state['at']) }),
    logoUrl: textOf(state['logoUrl']),
    restName: textOf(state['restName']),
    currencySymbol: textOf(state['currencySymbol']) || '₺',
  };
}

/**
 * Desk and totals may be absent, but items and notes are set in every case, so an active state has
 * both.
 */
function readOrder(state: ServerRecord): Partial<DisplayOrder> {
  const [desk, totals] = [state['desk'], state['totals']].map(recordOf);
  return {
    ...(desk && { desk: { name: textOf(desk['name']), checkNo: textOf(desk['checkNo']) } }),
    items: listOf(state['items']).map((each) => {
      // An entry that is no record is not dropped: it becomes a line without a name, with a count
      // of 1 and amounts of 0. A count that is missing or 0 becomes 1 too.
      const line = recordOf(each) ?? {};
      return {
        name: textOf(line['name']),
        count: amount(line['count']) || 1,
        unitPrice: amount(line['unitPrice']),
        lineTotal: amount(line['lineTotal']),
        note: textOf(line['note']),
        imageUrl: textOf(line['imageUrl']),
      };
    }),
    notes: listOf(state['notes']).map((each) => {
      const note = recordOf(each);
      return { title: textOf(note?.['title']), text: textOf(note?.['text']) };
    }),
    ...(totals && {
      totals: {
        subtotal: amount(totals['subtotal']),
        kdv: amount(totals['kdv']),
        discount: amount(totals['discount']),
        paid: amount(totals['paid']),
        net: amount(totals['net']),
      },
    }),
  };
}

/**
 * Any kind but "result" is taken for "input". The four labels are there even if none were sent,
 * but stamps only if they were.
 */
function readPrompt(prompt: ServerRecord): CustomerDisplayLoyaltyPrompt {
  const [labels, stamps] = [prompt['labels'], prompt['stamps']].map(recordOf);
  const label = (name: string) => textOf(labels?.[name]);
  return {
    id: textOf(prompt['id']),
    kind: prompt['kind'] === 'result' ? 'result' : 'input',
    title: textOf(prompt['title']),
    text: textOf(prompt['text']),
    badge: textOf(prompt['badge']),
    ticker: listOf(prompt['ticker']).map(textOf),
    dial: textOf(prompt['dial']),
    mask: textOf(prompt['mask']),
    idleMs: amount(prompt['idleMs']),
    labels: {
      confirm: label('confirm'),
      skip: label('skip'),
      clear: label('clear'),
      privacy: label('privacy'),
    },
    ...(stamps && { stamps: { filled: amount(stamps['filled']), total: amount(stamps['total']) } }),
  };
}

/**
 * An amount that cannot be read looks the same as a real 0 from here on.
 */
const amount = (value: unknown): number => numberOf(value) ?? 0;
