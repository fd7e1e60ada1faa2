/*
 * Makes a hundred ids, expects no repeat, and holds each to the lower-case version 4 UUID form.
 */
import { expect, it } from 'vitest';
import { newId } from './new-id';

it('makes ids of the usual form, each another one', () => {
  const ids = Array.from({ length: 100 }, newId);
  expect(new Set(ids)).toHaveLength(100);
  for (const id of ids)
    expect(id).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/);
});
