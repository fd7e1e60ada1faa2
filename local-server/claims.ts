import type { BusinessCall } from './calls.ts';
import type { LocalServer } from './server.ts';

/** Which till works for all, and since when. */
export interface Claim {
  readonly till: string;
  readonly at: number;
}

/** A till that is awake says something at least this often. */
const SILENCE_MS = 40_000;
/** What left the till together with its claim tells nothing of what came after. */
const TOGETHER_MS = 5_000;

/** The first till that asks may do it, and the next one when that fell asleep before it could. */
export function claim(call: BusinessCall, action: unknown): { claimed: boolean } {
  const { server, business, token } = call;
  const work = workOf(call.body['notification_id'], action);
  const claimed = !isClaimed(server, business.claims.get(work));
  if (claimed) business.claims.set(work, { till: server.tokens.signInOf(token), at: Date.now() });
  return { claimed };
}

/** A till that wakes up late gives back only what is still its own. */
export function release({ server, business, body, token }: BusinessCall, action: unknown): object {
  const work = workOf(body['notification_id'], action);
  if (business.claims.get(work)?.till === server.tokens.signInOf(token)) business.claims.delete(work);
  return {};
}

export const workOf = (id: unknown, action: unknown): string => `${id} ${action}`;

export function isClaimed({ state }: LocalServer, claim: Claim | undefined): boolean {
  if (!claim) return false;
  const isSilent = (state.heardAt.get(claim.till) ?? 0) - claim.at < TOGETHER_MS;
  return !isSilent || Date.now() - claim.at < SILENCE_MS;
}
