import { CARD, CASH, methodCalled } from '../../checks/payment-methods';
import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord, listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { PaysMap, sumOf } from '../payment';

const TAKEN = 2;

/**
 * What a sale has taken, by payment method; null when that is nothing. What the terminal has no name for was taken as `asked`,
 * where that was one method alone.
 */
export function gmpPaysFromSaleData(data: ServerRecord | null, asked: PaysMap = {}): PaysMap | null {
  const methods = Object.keys(asked);
  const nameless = methods.length === 1 ? methods[0] : String(CARD.index);
  const pays: Record<string, number> = {};
  for (const payment of listOf(data?.['AddedPayments']).map(recordOf)) {
    if (!payment || numberOf(payment['StatusId']) !== TAKEN) continue;
    const [index = nameless, amount] = takenBy(payment);
    pays[index] = roundMoney((pays[index] ?? 0) + (numberOf(amount) ?? 0));
  }
  return sumOf(pays) > 0 ? pays : null;
}

/** The same for a sale of `due`: what a guest got back on cash is not in the till. */
export function withoutChange(pays: PaysMap, due: number): PaysMap {
  const { [CASH.index]: cash = 0 } = pays;
  const change = roundMoney(sumOf(pays) - due);
  return cash && change > 0 ? { ...pays, [CASH.index]: Math.max(0, roundMoney(cash - change)) } : pays;
}

function takenBy(payment: ServerRecord): [index: string | undefined, amount: unknown] {
  const cash = recordOf(payment['CashPayment']);
  if (cash) return [String(CASH.index), cash['GivenAmount']];
  const external = payment['IsExternal'] === true ? recordOf(payment['ExternalPayment']) : null;
  const ids = [payment['PaymentTypeId'], payment['PaymentMediatorId'], external?.['PaymentProviderBrandId']];
  const [type, mediator, brand] = ids.map((id) => textOf(id));
  return [gmpPayIndex(type, mediator, brand), payment['ConvertedTotal']];
}

/** The number of the method of one payment: the firm says most, the type least. Undefined where none of them says anything. */
export function gmpPayIndex(typeId: string, mediatorId: string, brandId: string): string | undefined {
  const method =
    methodCalled('pavoBrand', brandId) ??
    methodCalled('pavoMediator', mediatorId) ??
    methodCalled('pavoType', typeId);
  return method && String(method.index);
}
