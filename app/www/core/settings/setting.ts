import { isSet, textOf } from '../records/server-record';
import { RestSettings } from '../session/session-records';
import { readChoice, readEither, readFlag, readWholeNumber, readWordedFlag } from './setting-values';

/** A decision of the business: under which key it is stored, and what the stored settings say. */
export interface Setting<V> {
  readonly key: string;
  readonly of: (settings: RestSettings | undefined) => V;
}

/** `read` gives the usual value for `undefined`: the business never chose. */
export function setting<V>(key: string, read: (stored: unknown) => V): Setting<V> {
  return { key, of: (settings) => read(settings?.[key]) };
}

/** On for true, 1 and "1" alone. */
export const flag = (key: string, usual = false): Setting<boolean> =>
  setting(key, (stored) => readFlag(stored, usual));

/** Off only when it says so: some devices have written these in words. */
export const anySet = (key: string, usual = false): Setting<boolean> =>
  setting(key, (stored) => isSet(stored ?? usual));

/** On for "true" too, but not for "1". */
export const worded = (key: string): Setting<boolean> => setting(key, readWordedFlag);

/** Only a plain true turns it on. */
export const onlyTrue = (key: string): Setting<boolean> => setting(key, (stored) => stored === true);

/** Only a plain false turns it off. */
export const unlessFalse = (key: string): Setting<boolean> => setting(key, (stored) => stored !== false);

/** Exactly one of the choices; the usual one is the first, unless said otherwise. */
export const choice = <T extends string>(
  key: string,
  choices: readonly T[],
  usual: T = choices[0],
): Setting<T> => setting(key, (stored) => readChoice(stored, choices, usual));

/** One of two, however it is written. */
export const either = <T extends string>(key: string, usual: T, rare: T): Setting<T> =>
  setting(key, (stored) => readEither(stored, rare, usual));

export const text = (key: string): Setting<string> => setting(key, textOf);

export interface Count extends Setting<number> {
  readonly least: number;
  readonly most: number;
}

/** A whole number; the usual one is the least. */
export const count = (key: string, least: number, most: number): Count => ({
  ...setting(key, (stored) => readWholeNumber(stored, least, most, least)),
  least,
  most,
});
