/** A record as it travels: numbers, texts and flags come in whatever form the server's age gave them. */
export type ServerRecord = Readonly<Record<string, unknown>>;

/** Fields of a record to be changed: those that its type names, so that a misspelt one does not compile. */
export type Changes<T> = { [Field in keyof T as string extends Field ? never : Field]?: T[Field] };

export function recordOf(value: unknown): ServerRecord | null {
  return value && typeof value === 'object' && !Array.isArray(value) ? (value as ServerRecord) : null;
}

export const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

/** The records of a list; whatever else stands in it is left out. */
export const recordsOf = (value: unknown): ServerRecord[] =>
  listOf(value)
    .map(recordOf)
    .filter((record) => record !== null);

/** Trimmed; what is no text or number gives ''. */
export const textOf = (value: unknown): string =>
  value === undefined || typeof value === 'object' ? '' : String(value).trim();

/** What is missing, no number or below zero counts as nothing. */
export function amountOf(value: unknown): number {
  const amount = Number(value ?? 0);
  return Number.isFinite(amount) && amount > 0 ? amount : 0;
}

/** A number, or a text that holds one; null for everything else. */
export function numberOf(value: unknown): number | null {
  if (typeof value === 'string' ? !value.trim() : typeof value !== 'number') return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}

export const isSet = (value: unknown): boolean => !!value && value !== '0' && value !== 'false';

/** The value of the first of these fields that the record has: older records use other names. */
export function firstPresent<T extends ServerRecord>(record: T, ...names: (keyof T)[]): unknown {
  return names.map((name) => record[name]).find((value) => value !== null && value !== undefined);
}
