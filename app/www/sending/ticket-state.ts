import type { TicketWord } from './what-still-holds';

/**
 * How a ticket lives. It is written down before the server is asked, and ends once all its printers have it, or nobody needs it:
 *
 *     asked ──yes──┬──────────────► printing ──► over
 *       │          ├─ unpaid ─money─►│  ▲
 *       no answer  ├─ gathering ────►│  └─ somebody says "print"
 *       ▼          │                 └─ no paper ─► unprinted
 *     lost ──yes───┘ (a check shows it after all)
 *
 * A page that ends in between leaves it to the next one. What is old by then goes to "unprinted": only people know whether the
 * kitchen still wants it.
 */
export interface TicketState {
  readonly stage: TicketStage;
  /** What it tells the kitchen. */
  readonly word: TicketWord;
  /** What follows once the server has said yes. */
  readonly then: 'print' | 'wait for money' | 'ask';
  /** The kitchen has the dish, and lacks only the word to begin or to wait. */
  readonly isDishKnown?: boolean;
}

export type TicketStage =
  /** The server has not said yet whether it has the lines or the change. */
  | 'asked'
  /** The same, and people were told that it never arrived. */
  | 'lost'
  /** The kitchen begins with the money. */
  | 'unpaid'
  /** A note, to which somebody may still add words. */
  | 'gathering'
  /** On its way to the printers. */
  | 'printing'
  /** It did not come out, and a person says whether the kitchen still needs it. */
  | 'unprinted';

export type TicketEvent =
  /** The server has the lines, or has made the change. */
  | 'arrived'
  | 'missing'
  /** The money is there, somebody wants the kitchen to know, or a note is complete. */
  | 'wanted'
  | 'not printed'
  /** The page that looked after it has ended, a moment ago or long before. */
  | 'left behind'
  | 'left long ago';

export function after(state: TicketState, event: TicketEvent): TicketState {
  const { stage, word, then } = state;
  const to = (next: TicketStage): TicketState => ({ ...state, stage: next });
  switch (event) {
    case 'arrived':
      if (then === 'wait for money') return to('unpaid');
      if (then === 'ask') return to('unprinted');
      return to(word === 'note' ? 'gathering' : 'printing');
    case 'missing':
      return to('lost');
    case 'wanted':
      return isUnanswered(state) ? state : to('printing');
    case 'not printed':
      return to('unprinted');
    case 'left behind':
      return stage === 'gathering' ? to('printing') : state;
    case 'left long ago':
      if (isUnanswered(state)) return { ...state, then: then === 'print' ? 'ask' : then };
      return stage === 'unpaid' ? state : to('unprinted');
  }
}

export const isUnanswered = ({ stage }: Pick<TicketState, 'stage'>): boolean =>
  stage === 'asked' || stage === 'lost';

/** It says what a kitchen shall make. */
export const isToMake = (word: TicketWord): boolean =>
  word === 'cook' || word === 'again' || word === 'serve';

/** People are asked whether the kitchen shall make what it has not heard of, and read a notice of all else. */
export const isNewDish = ({ word, isDishKnown }: Pick<TicketState, 'word' | 'isDishKnown'>): boolean =>
  isToMake(word) && !isDishKnown;

/** A dish waits: no kitchen begins with it before the money is there, or somebody says so. */
export const isDishWaiting = (ticket: TicketState): boolean =>
  isNewDish(ticket) && (ticket.stage === 'unpaid' || ticket.stage === 'unprinted');
