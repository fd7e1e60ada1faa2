import { Type } from '@angular/core';
import { PavoDebtCheck } from '../debts/pavo-debt-check.service';
import { PavoDebtLinkCheck } from '../debts/pavo-debt-link-check.service';
import { IngenicoCheck } from '../ingenico/ingenico-check.service';
import { PavoCancelCheck } from '../pavo/pavo-cancel-check.service';
import { PavoLinkCheck } from '../pavo/pavo-link-check.service';
import { PavoLocalCheck } from '../pavo/pavo-local-check.service';
import { DeviceSaleKind, DeviceSaleRequests } from './device-sale';

/** Whom to ask about a stored sale, and how the server is told: root services that know nobody who starts a sale. */
export const PENDING_KINDS: Record<DeviceSaleKind, Type<DeviceSaleRequests>> = {
  pavo: PavoLocalCheck,
  pavoLink: PavoLinkCheck,
  pavoCancel: PavoCancelCheck,
  pavoDebt: PavoDebtCheck,
  pavoDebtLink: PavoDebtLinkCheck,
  ingenico: IngenicoCheck,
};
