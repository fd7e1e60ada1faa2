import { createHash, randomBytes } from 'node:crypto';

/** The id of a record that is there from the start: the same names give the same id after every reset. */
export function idOf(...names: (string | number)[]): string {
  return createHash('sha256').update(names.join('/')).digest('hex').slice(0, 24);
}

/** The id of a record made while the server runs. */
export function newId(): string {
  return randomBytes(12).toString('hex');
}
