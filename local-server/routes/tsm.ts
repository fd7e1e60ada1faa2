import type { BusinessCall, Routes } from '../calls.ts';

/** What card terminals have taken by themselves. */
export const tsm: Routes<BusinessCall> = {
  'GET /tsm_payment/get': ({ server, query }) => server.devices.tsm.receiptOf(query['tsm_payment_id']),
};
