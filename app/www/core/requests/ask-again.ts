import { NoAnswer } from './server-calls';

/** Asks once more when nobody answered: for what may happen twice without harm. */
export async function askAgain<T>(ask: () => Promise<T>): Promise<T> {
  try {
    return await ask();
  } catch (error) {
    if (!(error instanceof NoAnswer)) throw error;
    return ask();
  }
}
