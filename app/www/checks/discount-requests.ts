import { Exemption, DiscountIntent, givenIn } from './discount';

/** What every request about a discount needs to know. */
export interface DiscountContext {
  /** Whoever gives the discount; '' for nobody. */
  staff: string;
  /** What the check comes to with it. */
  total: number;
}

/** The body that puts a discount on a check. */
export const discountApplyPayload = (desk_id: string, intent: DiscountIntent, context: DiscountContext) => ({
  desk_id,
  ...discountFields(intent, context),
  save_prods: false,
});

/** The discount as it travels with new lines. */
export const persistedDeskDiscount = (intent: DiscountIntent, context: DiscountContext) => ({
  type: typeOf(intent),
  amount: intent.value,
  why: intent.reason ?? undefined,
  urun_ikram_servis_ekle: false,
  ...discountFields(intent, context),
});

/** The exemption as it travels, alone and with new lines. */
export const persistedDiplomatikDiscount = ({ type, reason }: Exemption, staff: string) => ({
  user: staff,
  discount_type: type,
  reason: reason || undefined,
  neden: reason || undefined,
});

/** The discount as the business's log tells it. */
export const discountToLog = ({ type, value, amount, reason }: DiscountIntent, staff: string) => ({
  ...(type === 'percentage' ? { type: 'percent', amount: value, yuzde: value } : { type: 'amount', amount }),
  user: { name: staff },
  why: reason ?? undefined,
});

/** Every generation of the server looks for the same facts under other names. */
function discountFields(intent: DiscountIntent, { staff, total }: DiscountContext) {
  const { type, value, fixedTotal } = intent;
  const reason = intent.reason ?? undefined;
  return {
    user: { name: staff },
    discount_type: typeOf(intent),
    valueType: typeOf(intent),
    discount: value,
    value,
    yuzde: type === 'percentage' ? value : undefined,
    t: (type === 'amount' && fixedTotal) || total,
    given: givenIn(intent) || undefined,
    reason,
    neden: reason,
  };
}

const typeOf = ({ type }: DiscountIntent): string => (type === 'percentage' ? 'percent' : 'amount');
