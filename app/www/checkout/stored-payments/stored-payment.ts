import type { CheckIdentity } from '../../checks/check-identity';
import { Duty } from '../../core/duties/duty-shelf';
import { ServerRecord } from '../../core/records/server-record';
import type { CheckReading } from '../books/check-reading';
import type { KampoPerson } from '../campus/kampo-records';
import { PaysMap } from '../payment';
import type { SalePermit } from '../sale/sale-guard';
import type { DeviceToast } from './device-toast';
import type { Abilities, PaymentState } from './payment-state';
import type { SoldLine } from './sold-units';

/** A payment, most often on a device, that does not stand in the books yet, as it is stored on this device. */
export interface StoredPayment extends Duty {
  readonly state: PaymentState;
  /** Its id. By it the device knows the sale, where it knows any. */
  orderNo: string;
  /** Its row in `pending-kinds.ts`. */
  kind: StoredPaymentKind;
  /** The table, or the debt that is paid (`isOfDebt`). '' for what belongs to neither: its `details` say what it is about. */
  deskId: string;
  deskName: string;
  /** The desk was made for this check, and goes with it. */
  isTemp: boolean;
  /** As it stands in the settings. */
  terminal: ServerRecord;
  payAmount: number;
  /** The split that was asked for; the device may take another one. */
  originalPays: PaysMap;
  /** What guests had given for it before, by the ids of their shares: they end with its booking. */
  shares?: readonly string[];
  /** The customer whose account gets the money; null for a plain sale. */
  cariUserId: string | null;
  /** Some lines were sold, not the whole check. */
  partial: boolean;
  /** The check that was paid: guests who come later have another one. Null where it had no number. */
  check: CheckIdentity | null;
  /** The same as the server wants to be told. */
  adisyon: { number: unknown; tsm_no: unknown; closed_at?: unknown };
  /** What guests had paid of the check by phone already. */
  paidByPhone?: number;
  /** What guests may pay of the check by phone, all in all, before anything is paid twice. */
  mostByPhone?: number;
  /** The whole check right before: what came later is nothing that this money was for. Earlier versions have stored none. */
  reading?: CheckReading;
  /** What was sold: the key of each line, once for each of its units. */
  lines: readonly string[];
  /** Of a part: the open lines of the check at that time. By its products it is known among the payments. */
  items?: readonly SoldLine[];
  /** What was taken off these lines alone. */
  discount?: number;
  /** What the road needs to ask about the sale or to record it: a link's reference, covers that stay, an invoice. */
  details: ServerRecord;
  /** Whose campus balance pays a part of it. */
  kampo_kisi?: KampoPerson;
  /** Who took it: somebody else may be at the till when it is recorded. */
  staff?: string;
  createdAt: number;
  /** The device has the money; this is what the server is told about it. */
  confirmPayload?: Confirmation;
  /** A part of it that stands on the device's receipt, while the rest is still to be paid. */
  charged?: number;
  /** Since then the server may have written it down: an answer can get lost. */
  sentAt?: number;
  /** The payments of the check right before that: a part is known by its new entry. */
  paidBefore?: readonly string[];
  /** What there was to pay when it was recorded: another till may have given a discount or taken money since. */
  owed?: number;
  /** It was recorded with the names of its lines: what was ordered since stays open at the table. */
  isRestOpen?: boolean;
  /** The kitchen has started, and the drawer was open. */
  isKitchenTold?: boolean;
}

/** Nothing can be recorded on the table any more. */
export const isOverSale = ({ state }: StoredPayment): boolean => state.check === 'over';

/** The till goes on asking, and people know nothing better. */
export const isOpenSale = ({ state }: StoredPayment): boolean =>
  state.money !== 'told' && state.check !== 'over';

export type StoredPaymentKind =
  'pavo' | 'pavoLink' | 'pavoCancel' | 'pavoDebt' | 'pavoDebtLink' | 'ingenico' | 'hand';

/** A customer pays for a check that was closed before: `deskId` is its own id, and no table has to do with it. */
export const isOfDebt = ({ kind }: Pick<StoredPayment, 'kind'>): boolean =>
  kind === 'pavoDebt' || kind === 'pavoDebtLink';

/** `pays` is what the device took. The lines are added right before it leaves, when it is known what else is open. */
export type Confirmation = ServerRecord & { readonly pays: PaysMap };

/** Whoever has the money in hand asks no device for it. */
export const isOfDevice = ({ kind }: Pick<StoredPayment, 'kind'>): boolean => kind !== 'hand';

export type DeviceWord =
  | { is: 'taken'; confirmPayload: Confirmation; isRecorded?: boolean }
  /** The device says so itself: an error, or silence, is "not known". */
  | { is: 'not taken' }
  /** The device knows no such sale. It may not have heard of it yet: only the second time in a row nothing was taken. */
  | { is: 'not found' }
  /** With a `question` only people can tell: a yes to it says that the device has taken nothing and asks for nothing. */
  | { is: 'not known'; isOngoing?: boolean; question?: string };

/**
 * What can be asked about a stored sale, also after a reload. It knows the device and the server's requests, and nobody
 * who starts a sale.
 */
export interface StoredPaymentRequests extends Abilities {
  /** What people are told while nobody knows, where asking the device again does not help. */
  inDoubt?(sale: StoredPayment): string | undefined;
  /** Never fails. */
  ask(sale: StoredPayment): Promise<DeviceWord>;
  /**
   * The same where people can tell more than the device: one stands at the till who wants to take a new payment. Null when
   * that has to wait.
   */
  settle?(sale: StoredPayment, permit: SalePermit, toast: DeviceToast): Promise<DeviceWord | null>;
  /** Has the server write down what was taken; with `selectedIds` these lines alone. Fails as every request does. */
  record(sale: StoredPayment, selectedIds: readonly string[] | null): Promise<unknown>;
  /** Whether a debt is still open, by the server's own record. */
  isOwed?(sale: StoredPayment): Promise<boolean>;
  /** Stops the sale that the device has just called ongoing; false when the device has not said that it did. */
  abort?(sale: StoredPayment): Promise<boolean>;
}
