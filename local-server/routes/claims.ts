import type { BusinessCall, Routes } from '../calls.ts';
import { claim, release } from '../claims.ts';

const printing = Object.fromEntries(
  ['deliveryhero', 'trendyol', 'reztoran'].flatMap((family) => [
    [`POST /${family}/print/claim`, (call: BusinessCall) => claim(call, `${family} print`)],
    [`POST /${family}/print/release`, (call: BusinessCall) => release(call, `${family} print`)],
  ]),
);

/** Several tills want to do the same thing by themselves; the first that asks may. */
export const claims: Routes<BusinessCall> = {
  'POST /online-orders/action/claim': (call) => claim(call, call.body['action']),
  'POST /online-orders/action/release': (call) => release(call, call.body['action']),
  'POST /reports/gunsonu_mark_printed': (call) => claim(ofDay(call), 'print'),
  'POST /reports/gunsonu_release_printed': (call) => release(ofDay(call), 'print'),
  ...printing,
};

/** The claim of an ended day names it in a field of its own. */
const ofDay = (call: BusinessCall): BusinessCall => ({
  ...call,
  body: { notification_id: call.body['gunluk_id'] },
});
