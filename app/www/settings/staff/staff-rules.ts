import { holdsItself } from '../../core/permissions/permission.service';
import { Permission } from '../../core/permissions/permissions';
import { sameRecord } from '../../core/records/same-record';
import { Personnel } from '../../core/session/session-records';
import { pinMatches } from '../../core/session/stored-pins';
import { firstInitials } from '../account/owner';

/** What stands in the way of a record. */
export interface MemberProblem {
  field: 'email' | 'pass';
  /** The key of what the person reads. */
  text: string;
}

/** `others` are the members beside this one; `before` is the record that it takes the place of. */
export function problemWith(
  { email, pass }: Personnel,
  others: readonly Personnel[],
  before: Personnel | null,
): MemberProblem | null {
  const pin = String(pass ?? '').trim();
  if (!email) return { field: 'email', text: 'SETTINGS.PERSONNEL.MODAL.EMAIL_REQUIRED' };
  if (!pin) return { field: 'pass', text: 'SETTINGS.PERSONNEL.MODAL.PIN_REQUIRED' };
  const isNewName = email !== before?.email.trim();
  if (isNewName && others.some((other) => isSameName(other.email, email)))
    return { field: 'email', text: 'SETTINGS.ORDER_RECEIPT_PAGE.DUPLICATE_NAME' };
  if (others.some((other) => hasPin(other, pin)))
    return { field: 'pass', text: 'SETTINGS.PERSONNEL.MODAL.PIN_DUPLICATE' };
  return null;
}

/** Without somebody who has them all, nobody could ever give a right to anybody again: the staff page asks for each. */
export const NEEDED_TO_GIVE_RIGHTS: readonly Permission[] = ['ayarlara_gir', 'calisan_ekle'];

/** Whether nobody could give rights any more beside `others` with `after` in the place of `before`. */
export function isLastToGiveRights(
  others: readonly Personnel[],
  before: Personnel | null | undefined,
  after?: Personnel,
): boolean {
  const givesRights = (member?: Personnel | null) =>
    !!member && NEEDED_TO_GIVE_RIGHTS.every((right) => holdsItself(member, right));
  return givesRights(before) && ![...others, after].some(givesRights);
}

/** The server sends the PIN itself; what this device keeps can only be compared with one. */
function hasPin(member: Personnel, pin: string): boolean {
  const known = String(member.pass ?? '').trim();
  return known ? known === pin : pinMatches(member, pin);
}

/** Whoever is at the till is found by this, so two names that differ in their capitals are one. */
export const isSameName = (a = '', b = ''): boolean =>
  !!a.trim() && a.trim().toLowerCase() === b.trim().toLowerCase();

/** Whether a record says all that was sent; the server may add to it. */
export const holds = (record: Personnel, sent: Personnel): boolean =>
  Object.entries(sent).every(([field, value]) => sameRecord(record[field], value));

/** Two letters that stand for a member, whose name may be an address. */
export const memberInitials = (name: string, language: string): string =>
  firstInitials(name.replace(/[@._-]+/g, ' '), language) || '?';
