import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord, listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { PaysMap, sumOf } from '../payment';

type Indexes = Readonly<Record<string, string>>;

/** The payment methods that a terminal can take. */
export const PAVO_PAY_INDEXES: ReadonlySet<number> = new Set([
  ...[0, 1, 2, 3, 4, 5, 11, 12, 14, 16],
  ...[22, 24, 26, 36, 37, 38, 43, 45, 48, 57],
]);

/** The firms behind payments from outside the terminal. */
const GMP_BRAND_PAY_INDEX: Indexes = {
  6: '4',
  7: '12',
  8: '3',
  9: '2',
  10: '5',
  11: '38',
  12: '24',
  200: '11',
  201: '22',
  202: '26',
  203: '27',
  204: '14',
};

const GMP_MEDIATOR_PAY_INDEX: Indexes = {
  2: '1',
  3: '24',
  4: '4',
  13: '12',
  27: '7',
  28: '16',
  29: '99',
  30: '2',
  31: '1',
};

const GMP_PAYMENT_TYPE_PAY_INDEX: Indexes = {
  1: '0',
  2: '1',
  3: '20',
  6: '1',
  9: '16',
  11: '1',
  14: '99',
  18: '19',
  20: '20',
  21: '20',
  22: '20',
};

const CARD = '1';
const TAKEN = 2;

/** What a sale has taken, by payment method; null when that is nothing. */
export function gmpPaysFromSaleData(data: ServerRecord | null): PaysMap | null {
  const pays: Record<string, number> = {};
  for (const payment of listOf(data?.['AddedPayments']).map(recordOf)) {
    if (!payment || numberOf(payment['StatusId']) !== TAKEN) continue;
    const [index, amount] = takenBy(payment);
    pays[index] = roundMoney((pays[index] ?? 0) + (numberOf(amount) ?? 0));
  }
  return sumOf(pays) > 0 ? pays : null;
}

/** The same for a sale of `due`: what a guest got back on cash is not in the till. */
export function withoutChange(pays: PaysMap, due: number): PaysMap {
  const { 0: cash = 0 } = pays;
  const change = roundMoney(sumOf(pays) - due);
  return cash && change > 0 ? { ...pays, 0: Math.max(0, roundMoney(cash - change)) } : pays;
}

function takenBy(payment: ServerRecord): [index: string, amount: unknown] {
  const cash = recordOf(payment['CashPayment']);
  if (cash) return ['0', cash['GivenAmount']];
  const external = payment['IsExternal'] === true ? recordOf(payment['ExternalPayment']) : null;
  const ids = [payment['PaymentTypeId'], payment['PaymentMediatorId'], external?.['PaymentProviderBrandId']];
  const [type, mediator, brand] = ids.map((id) => textOf(id));
  return [gmpPayIndex(type, mediator, brand), payment['ConvertedTotal']];
}

/** The method of one payment, as the terminal numbers it: the firm says most, the type least. */
export function gmpPayIndex(typeId: string, mediatorId: string, brandId: string): string {
  return (
    GMP_BRAND_PAY_INDEX[brandId] ??
    GMP_MEDIATOR_PAY_INDEX[mediatorId] ??
    GMP_PAYMENT_TYPE_PAY_INDEX[typeId] ??
    CARD
  );
}
