/*
 * Pins the wording shown for a failed device payment and the codes that get special handling. The
 * bank's refusal wins over the table's text, which wins over the device's own description.
 */
import { expect, it } from 'vitest';
import {
  describeDeviceFailure,
  isDeviceBusyCode,
  isFoodPaymentMethod,
  isPaperOutCode,
} from './fiscal-errors';
import { bankRefusalText } from './open-receipt';

const refused = (...messages: object[]) => ({
  stPayment: messages.map((stPaymentErrMessage) => ({ stBankPayment: { stPaymentErrMessage } })),
});

// 32 is in the table, so an empty description does no harm; 77 is not, so the device's words
// count, and nothing but blanks and NULs yields no text even with a code. The closing full stop
// goes only where a number follows.
it.each([
  [32, '', 'Kağıt Bitti (hata kodu: 32)'],
  [77, 'Pil zayıf.', 'Pil zayıf (hata kodu: 77)'],
  [77, ' \0', ''],
  [0, '\0Olmadı.\0\0', 'Olmadı.'],
])('says why a device failed: %i, "%s"', (errcode, err_desc, text) =>
  expect(describeDeviceFailure({ errcode, err_desc })).toBe(text),
);

it('says what the bank said before anything else', () => {
  const receipt = refused({ ErrorCode: '51', ErrorMsg: 'Yetersiz bakiye' });
  expect(describeDeviceFailure({ errcode: 2060 }, receipt)).toBe('51 - Yetersiz bakiye (hata kodu: 2060)');
});

// '00' alone is no refusal, but with a message it is kept.
it.each([
  [{}, ''],
  [{ stPayment: [{ payment: 'CASH' }, null] }, ''],
  [refused({ ErrorCode: '\x0005\0', ErrorMsg: ' Red\rTekrar deneyin' }), '05 - Red'],
  [refused({ ErrorCode: '00' }), ''],
  [refused({ ErrorCode: '00', ErrorMsg: 'Red' }), '00 - Red'],
  [refused({ ErrorCode: '', AppErrorCode: 7, AppErrorMsg: 'Kart yok' }), '7 - Kart yok'],
  [refused({ ErrorCode: 1 }, { ErrorMsg: 'Red' }), '1 | Red'],
])('reads what the bank said to refused cards: %j', (receipt, text) =>
  expect(bankRefusalText(receipt)).toBe(text),
);

it('knows the codes that have ways of their own, and with what a meal is paid', () => {
  // Codes may come as strings.
  expect([isPaperOutCode('5732'), isDeviceBusyCode(61503), isDeviceBusyCode(16)]).toEqual([
    true,
    true,
    false,
  ]);
  expect([2, 33, 0, 16, 99].map(isFoodPaymentMethod)).toEqual([true, true, false, false, false]);
});
