import { Type } from '@angular/core';
import { IngenicoCheck } from '../ingenico/ingenico-check.service';
import { PavoLinkCheck } from '../pavo/pavo-link-check.service';
import { PavoLocalCheck } from '../pavo/pavo-local-check.service';
import { DeviceSaleKind, DeviceSaleRequests } from './device-sale';

/**
 * Whom to ask about a stored sale, and how the server is told: root services that know nobody who starts a sale. Debts and
 * cancelled receipts on a terminal are kinds of their own.
 */
export const PENDING_KINDS: Record<DeviceSaleKind, Type<DeviceSaleRequests>> = {
  pavo: PavoLocalCheck,
  pavoLink: PavoLinkCheck,
  ingenico: IngenicoCheck,
};
