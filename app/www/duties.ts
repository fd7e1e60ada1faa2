import { DutyKind } from './core/duties/duties';
import { ServerRecord } from './core/records/server-record';

/** What this device may still owe when a page ends, and who carries it out then: the service that keeps such duties. */
export const duties = {
  /** A table that a window has open, and the status that it gets when it is left. */
  desk: {
    load: async (injector) =>
      injector.get((await import('./tables/desks/desk-lock.service')).DeskLockService),
    earlier: {
      prefix: 'kavro_desks_',
      read: async (...stored) => (await import('./tables/desks/desk-duties')).readEarlierDesks(...stored),
    },
  },
  /** What the kitchen has not heard of. */
  ticket: {
    load: async (injector) => injector.get((await import('./sending/order-sending')).OrderSending),
    earlier: { prefix: 'kavro_unheard_order_', read: (order) => [order] },
  },
  /** What only one till of the business does for an order from outside. */
  claim: {
    load: async (injector) =>
      injector.get((await import('./online-orders/automations/till-claims')).TillClaims),
    earlier: {
      prefix: 'kavro_claim_',
      read: (claim, step) => {
        const [notificationId, action] = step.split(' ');
        return [{ ...claim, id: step, notificationId, action }];
      },
    },
  },
  /** What this till has printed for the order of a platform, which may be cancelled while no page is open here. */
  cooked: {
    load: async (injector) =>
      injector.get((await import('./online-orders/automations/cancellations')).Cancellations),
  },
  /** What a kitchen has not heard of an order that was cancelled. */
  cancelled: {
    load: async (injector) =>
      injector.get((await import('./online-orders/automations/cancelled-tickets')).CancelledTickets),
  },
  /** An order that a device without printers has accepted, until some till has printed it. */
  unprinted: {
    load: async (injector) =>
      injector.get((await import('./online-orders/automations/unprinted-orders')).UnprintedOrders),
  },
  /** A payment that does not stand in the books yet, or of which nobody knows it. */
  payment: {
    load: async (injector) =>
      injector.get((await import('./checkout/stored-payments/pending-payments')).PendingPayments),
    earlier: {
      prefix: 'kavro_device_sale_',
      read: async (sale) =>
        (await import('./checkout/stored-payments/earlier-payments')).readEarlierSale(sale),
    },
  },
  /** What guests have ordered and paid by phone while their check was being paid. */
  meanwhile: {
    load: async (injector) =>
      injector.get((await import('./checkout/books/guests-meanwhile')).GuestsMeanwhile),
  },
  /** A payment at a card terminal that closes its table by itself. */
  tsm: {
    load: async (injector) => injector.get((await import('./checkout/tsm/tsm-payments')).TsmPayments),
    earlier: {
      prefix: 'secondary-socket:tsm-payment-pending:',
      read: (payment, id) => [{ ...payment, id }],
    },
  },
  /** What guests have given in the payment window, and what comes to the books once all have paid. */
  shares: {
    load: async (injector) =>
      injector.get((await import('./checkout/payment-modal/collected-shares')).CollectedShares),
  },
  /** What a campus was asked to take for a check. */
  campus: {
    load: async (injector) =>
      injector.get((await import('./checkout/campus/kampo-leftovers')).KampoLeftovers),
    earlier: {
      prefix: 'kampo_indirim_bekleyen',
      read: async (stored) =>
        (await import('./checkout/campus/kampo-operations')).readEarlierOperations(stored),
    },
  },
  /** What a campus gives back of a closed check. */
  refund: {
    load: async (injector) => injector.get((await import('./checkout/campus/kampo-refunds')).KampoRefunds),
  },
  /** The fiscal receipt of an order that nobody pays at the till. */
  receipt: {
    load: async (injector) => injector.get((await import('./checkout/pavo/auto-receipts')).AutoReceipts),
    isPatient: true,
    earlier: { prefix: 'kavro_auto_receipt_', read: underOrderNo },
  },
} satisfies Readonly<Record<string, DutyKind>>;

type Names = Record<keyof typeof duties, true>;

// A kind without a row here would be lost with its page: nobody can keep any.
declare module './core/duties/duties' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type
  interface DutyNames extends Names {}
}

function underOrderNo({ orderNo, ...record }: ServerRecord): ServerRecord[] {
  return [{ ...record, id: orderNo }];
}
