import { recordOf, textOf } from './server-record';

/** An id as text: the server sends texts, numbers, records with an id, and its database's own `{ $oid }`. */
export function normalizeId(value: unknown): string {
  const record = recordOf(value);
  if (!record) return value ? textOf(value) : '';
  const id = [record['$oid'], record['_id'], record['id']].find((each) => each && typeof each === 'string');
  return textOf(id);
}

/** The id of a record itself; '' for one without. */
export function recordId(value: unknown): string {
  const record = recordOf(value);
  return normalizeId(record?.['_id']) || normalizeId(record?.['id']);
}
