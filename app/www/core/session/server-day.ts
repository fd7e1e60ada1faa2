import { serverNow } from './token-times';

const DAY_MS = 86_400_000;

/**
 * The day that is so many days away, by the server's clock. The business may be in another day than the server or this
 * device: whoever asks for today's records asks for the days beside it too.
 */
export const serverDay = (away: number): string =>
  new Date(serverNow() * 1000 + away * DAY_MS).toISOString().slice(0, 10);
