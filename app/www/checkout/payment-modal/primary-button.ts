/** What is being paid. */
export const WHATS = ['all', 'split', 'items', 'amount', 'cari'] as const;
export type What = (typeof WHATS)[number];
/** Here several payments come to the check together. */
export const SHARED: readonly What[] = ['split', 'amount'];

/** Where the person is; "main" shows what belongs to `what`. */
export type Step = 'main' | 'method' | 'brands' | 'cash' | 'bank';

/** What the one filled button does next. */
export type PrimaryKind = 'received' | 'cari' | 'next' | 'complete' | 'choose' | 'add' | 'pay';

export interface DraftFacts {
  what: What;
  step: Step;
  hasMethod: boolean;
  /** What was owed from the start, and what of it the payments added so far come to. */
  owed: number;
  added: number;
  /** What the next payment takes. */
  amount: number;
  hasCustomer: boolean;
}

export function primaryKind({ what, step, hasMethod, owed, added }: DraftFacts): PrimaryKind {
  if (step === 'bank') return 'received';
  if (what === 'cari') return 'cari';
  if (what === 'items' && step === 'main') return 'next';
  const isShared = SHARED.includes(what);
  if (isShared && added > 0 && added > owed - 0.005) return 'complete';
  if (!hasMethod) return 'choose';
  return isShared ? 'add' : 'pay';
}

export function isPrimaryReady(facts: DraftFacts): boolean {
  const { what, owed, added, amount, hasCustomer } = facts;
  switch (primaryKind(facts)) {
    case 'choose':
      return false;
    case 'cari':
      return hasCustomer;
    case 'add':
      return amount > 0 && amount < owed - added + 0.005;
    // Somebody else may have paid a part of it since.
    case 'complete':
      return added < owed + 0.005;
    // A check on which nothing is left to pay still has to be closed.
    default:
      return what === 'all' || amount > 0;
  }
}
