import { Type } from '@angular/core';
import { HandCheck } from '../by-hand/hand-check';
import { PavoDebtCheck } from '../debts/pavo-debt-check';
import { PavoDebtLinkCheck } from '../debts/pavo-debt-link-check';
import { IngenicoCheck } from '../ingenico/ingenico-check';
import { PavoCancelCheck } from '../pavo/pavo-cancel-check';
import { PavoLinkCheck } from '../pavo/pavo-link-check';
import { PavoLocalCheck } from '../pavo/pavo-local-check';
import { StoredPaymentKind, StoredPaymentRequests } from './stored-payment';

/** Whom to ask about a stored sale, and how the server is told: root services that know nobody who starts a sale. */
export const PENDING_KINDS: Record<StoredPaymentKind, Type<StoredPaymentRequests>> = {
  pavo: PavoLocalCheck,
  pavoLink: PavoLinkCheck,
  pavoCancel: PavoCancelCheck,
  pavoDebt: PavoDebtCheck,
  pavoDebtLink: PavoDebtLinkCheck,
  ingenico: IngenicoCheck,
  hand: HandCheck,
};
