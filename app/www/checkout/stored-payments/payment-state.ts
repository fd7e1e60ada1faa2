import type { HandedOver } from './handed-over';

/** Where a payment stands that does not stand in the books yet: one word for its money, one for the check that it pays. */
export interface PaymentState {
  readonly money: MoneyState;
  readonly check: CheckState;
  /** Why people have to deal with it. */
  readonly why?: HandedOver;
  /** What has come again and again since something else happened. */
  readonly again?: { readonly event: PaymentEvent; readonly times: number };
}

export type MoneyState =
  /** A device asks a guest for it. */
  | 'asked'
  /** The same, though nobody wants it any more: somebody has cancelled it, or takes another payment. */
  | 'unwanted'
  /** It is there, and the server has not been told. */
  | 'taken'
  /** The server was told, and may have written it down: an answer can get lost. */
  | 'sent'
  /** People have to deal with it, and a message says so until they have. */
  | 'told';

export type CheckState =
  | 'open'
  /** Its guests sit at another table now, with the whole check. */
  | 'moved'
  /** Somebody else has ended it: the table is free for the next guests. */
  | 'over';

export type PaymentEvent =
  /** The device's word. With "recorded" the server has booked the money by itself, on the table that it was asked for. */
  | 'taken'
  | 'recorded'
  | 'not taken'
  | 'not found'
  | 'not known'
  /** Somebody has tapped "Cancel", or takes another payment. */
  | 'given up'
  /** The server hears of the money from now on. */
  | 'sent'
  /** What came of that, by its answer or by what the books show. */
  | 'booked'
  | 'refused'
  | 'no answer'
  | 'missing'
  /** Recording it would take along what was ordered since. */
  | 'crowded'
  /** Nobody stands by who could say that it shall be recorded. */
  | 'unattended'
  /** What a look at the table has shown. */
  | 'moved'
  | 'over';

/** How a payment ends: it stands in the books, nobody has paid, or people know what is open. */
export type PaymentEnd = 'booked' | 'not taken' | 'told';

/** The money is there, and the books may have it already. */
export const isTaken = (next?: PaymentState | PaymentEnd): boolean =>
  typeof next === 'object' && (next.money === 'taken' || next.money === 'sent');

/** What those can do who are asked about a payment. */
export interface Abilities {
  /** The server books the money by itself, on whatever stands at the table by then. */
  readonly onlyFrees?: boolean;
  /** Once the receipt is printed the device says nothing of it any more. */
  readonly forgets?: boolean;
  /** `abort` stops this very payment. A command that names none might stop another till's. */
  readonly abortsByName?: boolean;
  /** No device: whoever has the money in hand can give it back, or take it again. */
  readonly isByHand?: boolean;
}

/** How often in a row something comes before it means more. */
const MOST: Partial<Record<PaymentEvent, number>> = {
  // The device may not have heard of it the first time.
  'not found': 2,
  refused: 5,
  // Six hours. A till that is switched off asks nothing, and forgets nothing.
  'not known': 720,
  'no answer': 720,
};

/** What a payment comes to when something happens, with a person before it or without. */
export function after(
  state: PaymentState,
  event: PaymentEvent,
  can: Abilities = {},
): PaymentState | PaymentEnd {
  const times = state.again?.event === event ? state.again.times + 1 : 1;
  const isEnough = times >= (MOST[event] ?? 1);
  const counted = { ...state, again: { event, times } };
  const is = (money: MoneyState): PaymentState => ({ money, check: state.check });
  const tell = (why: HandedOver, check = state.check): PaymentState => ({ money: 'told', check, why });
  const isThere = state.money === 'taken' || state.money === 'sent';

  if (event === 'booked') return 'booked';
  if (event === 'crowded') return tell('TAKEN_NOT_CLOSED');
  if (can.isByHand && (event === 'missing' || event === 'refused')) return 'not taken';
  if (can.isByHand && event === 'over') return 'told';
  if (event === 'over' && (isThere || state.money === 'told')) return tell('ADISYON_CHANGED', 'over');
  // What is left to do for the server is to free the table at which these guests no longer sit.
  if (event === 'moved' && can.onlyFrees && (isThere || state.money === 'told'))
    return tell('PAID_BEFORE_MOVE', 'moved');
  if (event === 'over' || event === 'moved') return { ...state, check: event, again: undefined };

  if (isThere)
    switch (event) {
      case 'sent':
        return { ...state, money: 'sent' };
      case 'missing':
        return is('taken');
      case 'unattended':
        return tell('TAKEN_MANUAL');
      case 'refused':
      case 'no answer':
        return isEnough ? tell('SAVE_FAILED') : counted;
      default:
        return state;
    }

  switch (event) {
    case 'taken':
      if (state.check === 'over') return tell('ADISYON_CHANGED');
      return state.check === 'moved' && can.onlyFrees ? tell('PAID_BEFORE_MOVE') : is('taken');
    case 'recorded':
      if (state.check === 'open') return 'booked';
      return tell(state.check === 'over' ? 'PAID_FOR_OTHERS' : 'PAID_BEFORE_MOVE');
    case 'not taken':
      return 'not taken';
    case 'not found':
      return isEnough ? 'not taken' : counted;
    case 'not known':
      // What people know already stays as it is, until somebody knows better.
      if (state.money === 'told') return state;
      if (state.check === 'over' && can.forgets) return tell('STILL_ASKED');
      return isEnough ? tell('NOT_VERIFIED') : counted;
    case 'given up':
      return state.money === 'told' ? state : is('unwanted');
    default:
      return state;
  }
}

/** What is to be done for a payment, also by whoever inherits it. */
export type Todo = 'ask' | 'withdraw' | 'record' | 'wait for people';

export function todoFor({ money, check }: PaymentState, { onlyFrees, abortsByName }: Abilities = {}): Todo {
  if (money === 'told') return 'wait for people';
  if (money === 'taken' || money === 'sent') return 'record';
  const isForNothing = money === 'unwanted' || check === 'over' || (check === 'moved' && onlyFrees);
  return isForNothing && abortsByName ? 'withdraw' : 'ask';
}
