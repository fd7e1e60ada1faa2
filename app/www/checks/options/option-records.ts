import { recordId } from '../../core/records/record-id';
import { ServerRecord, listOf, recordOf, textOf } from '../../core/records/server-record';
import { LineRecord } from '../line-record';

/*
 * What can be chosen with a product, as menus and lines carry it. Either may leave out any field, and fields that are
 * not named here travel along.
 */

/** An extra, such as more cheese. */
export interface ProductIlave {
  name?: string;
  group?: string;
  /** 0 as long as its group makes it free. */
  price?: number;
  /** Chosen now. */
  checked?: boolean;
  /** Was chosen when the line was saved. */
  is_selected?: boolean;
  [field: string]: unknown;
}

/** An answer to a question. */
export interface SorguType {
  name?: string;
  price?: number;
  checked?: boolean;
  [field: string]: unknown;
}

/** A question that comes with the product. Without a `min` it has one answer, its `value`; else its types are checked. */
export interface ProductSorgu {
  name?: string;
  min?: number;
  max?: number;
  types?: SorguType[];
  value?: unknown;
  [field: string]: unknown;
}

/** A portion. Its price takes the place of the product's; a "Percentage" is a share of it. */
export interface ProductAlternate {
  name?: string;
  price?: number;
  type?: string;
  [field: string]: unknown;
}

/** An ingredient: left out ("cikar"), kept ("kalsin" or nothing), or replaced by the record in its place. */
export interface ReceteItem {
  name?: string;
  selected?: unknown;
  /** False for what the dish can't do without. */
  replaceable?: boolean;
  [field: string]: unknown;
}

export const receteOf = (product: LineRecord): ReceteItem[] =>
  listOf(recordOf(product['recete'])?.['recete']).filter((row): row is ReceteItem => !!recordOf(row));

/** What stands in for an ingredient. */
export const substituteOf = ({ selected }: ReceteItem): ServerRecord | null => recordOf(selected);

/** A deep copy; what is no list gives an empty one. */
export const cloneList = <T>(value: unknown): T[] => structuredClone(listOf(value)) as T[];

/** A name as it is compared: without regard to case, and to the dot that only Turkish tells apart. */
export const nameKey = (value: unknown): string =>
  textOf(recordOf(value)?.['name'] ?? value)
    .toLocaleLowerCase('tr')
    .replaceAll('ı', 'i');

/** Two records of one choice: by their ids, or by name when one of them has no id. */
export function isSameChoice(a: unknown, b: unknown): boolean {
  const [id, other] = [recordId(a), recordId(b)];
  return id && other ? id === other : !!nameKey(a) && nameKey(a) === nameKey(b);
}

/** Some lines name a choice by its id or its name alone. */
export function findMatchingType<T>(choices: readonly T[], wanted: unknown): T | undefined {
  if (recordOf(wanted)) return choices.find((choice) => isSameChoice(choice, wanted));
  const text = textOf(wanted);
  if (!text) return undefined;
  return (
    choices.find((choice) => recordId(choice) === text) ??
    choices.find((choice) => nameKey(choice) === nameKey(text))
  );
}
