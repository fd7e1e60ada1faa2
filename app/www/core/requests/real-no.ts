import { Refusal, SessionOver } from './server-failures';
import { httpStatus } from './session-verdict';

/** The server has refused what was asked. Whoever was signed out meanwhile was not refused anything. */
export const isRealNo = (error: unknown): error is Refusal =>
  error instanceof Refusal && !(error instanceof SessionOver) && httpStatus(error) !== 401;

/** The same where older servers know no such request, and say so with an error's status: only an answer in words counts. */
export const isAnsweredNo = (error: unknown): error is Refusal =>
  isRealNo(error) && !error.cause && error.isInWords;

/** Or where a proxy's "404 page not found" would pass for a word about what was asked. */
export const isNoInWords = (error: unknown): error is Refusal => isRealNo(error) && error.isInWords;
